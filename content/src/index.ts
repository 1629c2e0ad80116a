import { readFileSync } from "node:fs";
import { parse } from "yaml";
import { madeData, madeFiles, stateOf, versionOf } from "./built.ts";
import { kinds, type ContentOf, type Kind } from "./kinds.ts";
import type { Cut } from "./language.ts";
import { contentFolder } from "./manuscript.ts";

export { optionsFrom, optionWord, type OptionWord } from "./options.ts";
export { readCardBooks, readCards, readGameCategories, readMonsters, readNearMeanings } from "./manuscript.ts";
export { phraseWays } from "./phraseWays.ts";
export { articleCategories, buildArticles } from "./articles.ts";
export type { ArticleCategory, ArticleText } from "./articles.ts";
export type { ContentOf, Kind } from "./kinds.ts";
export { filmsFolder } from "./programmes.ts";
export type * from "./types.ts";

/** Where the covers of the books lie, as COVER.svg. */
export const coversFolder = `${contentFolder}covers/`;

/** The covers of the articles, and the pictures of their categories. */
export const articleCoversFolder = `${contentFolder}articles/covers/`;
export const articleCategoriesFolder = `${contentFolder}articles/categories/`;

/** Where the faces lie among which learners choose. */
export const avatarsFolder = `${contentFolder}avatars/`;

/** The same for monsters and for the medals of who has beaten them. */
export const monstersFolder = `${contentFolder}monsters/`;
export const medalsFolder = `${contentFolder}medals/`;

/** Where the pictures lie that texts name, as PICTURE.svg. */
export async function picturesFolder() {
  const state = stateOf(["pictures/", "src/pictures.ts"]);
  return `${await madeFiles("pictures", state, async (draft) => (await import("./pictures.ts")).writePictures(draft))}/`;
}

/** One for each day, with its Chinese. */
export function dailySentences() {
  daily ??= (parse(readFileSync(`${contentFolder}daily.yaml`, "utf8")) as { days: DailyText[] }).days;
  return daily;
}
type DailyText = { text: [english: string, chinese: string]; note: string; picture: string };
let daily: DailyText[] | undefined;

/** Builds a kind of content anew when one of its texts or rules has changed. Its version changes when the result does. */
export async function prepareContent<K extends Kind>(kind: K) {
  const { files, build } = kinds[kind];
  const { version } = await (prepared ??= prepareLanguage());
  return madeData(kind, stateOf(files, version), async () => (await build(await openLanguage())) as ContentOf<K>);
}

/** The version of a kind that needn't be built anew. */
export function versionBuilt(kind: Kind) {
  const language = versionOf("language", stateOf(languageFiles));
  return language && versionOf(kind, stateOf(kinds[kind].files, language));
}

/** All of one kind, at most a second's reading. */
export const loadContent = async <K extends Kind>(kind: K) => (await prepareContent(kind)).read();

/** Cuts any sentence into tokens, also a learner's own. Whoever hasn't called it before waits a moment for the dictionary. */
export const tagSentence = async (sentence: string) => (await prepareTagger())(sentence);
export const prepareTagger = () => (tagger ??= openLanguage());
let tagger: Promise<Cut> | undefined;

const languageFiles = [
  ...["dictionary.tsv", "forms.tsv", "grammar.txt", "phonetics.tsv", "phrases.txt", "spoken.tsv", "words/"],
  "src/language.ts",
];
/** Its version changes when any sentence might be cut another way. The tools of the build are loaded only when they are needed. */
const prepareLanguage = () =>
  madeData("language", stateOf(languageFiles), async () => (await import("./language.ts")).learnLanguage());
let prepared: ReturnType<typeof prepareLanguage> | undefined;

/** A build asks for it once for each kind; afterwards the server has better uses for the memory. */
async function openLanguage() {
  const open = opened?.deref();
  if (open) return open;
  const { read } = await (prepared ??= prepareLanguage());
  const cut = (await import("./language.ts")).openLanguage(read());
  opened = new WeakRef(cut);
  return cut;
}
let opened: WeakRef<Cut> | undefined;

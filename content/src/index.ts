import { createHash } from "node:crypto";
import { existsSync, mkdirSync, readFileSync, readdirSync, renameSync, rmSync, statSync, writeFileSync } from "node:fs";
import { setTimeout } from "node:timers/promises";
import { parse } from "yaml";
import { contentFolder, readCardBooks, readCards, readGameCategories, readManuscript } from "./manuscript.ts";
import type { TaggerModel } from "./tagger.ts";
import type { Content, Token } from "./types.ts";

export { optionsFrom, optionWord, type OptionWord } from "./options.ts";
export { readCardBooks, readCards, readGameCategories, readMonsters } from "./manuscript.ts";
export { articleCategories, buildArticles } from "./articles.ts";
export type { ArticleCategory, ArticleText } from "./articles.ts";
export type * from "./types.ts";

const built = `${contentFolder}built/`;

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

/** Where the pictures of the words lie once the content is loaded, as PICTURE.svg. */
export const picturesFolder = () => `${built}${contentVersion()}/pictures/`;

/** One for each day, with its Chinese. */
export function dailySentences() {
  daily ??= (parse(readFileSync(`${contentFolder}daily.yaml`, "utf8")) as { days: DailyText[] }).days;
  return daily;
}
type DailyText = { text: [english: string, chinese: string]; note: string; picture: string };
let daily: DailyText[] | undefined;

/** Builds the content anew when a text of the manuscript or a rule of the build has changed, and gives its version. */
export async function prepareContent() {
  const folder = built + contentVersion();
  await makeOnce(folder, () => build(folder));
  return contentVersion();
}

/** The whole content, a second's reading. */
export async function loadContent(): Promise<Content> {
  const version = await prepareContent();
  return JSON.parse(readFileSync(`${built}${version}/content.json`, "utf8")) as Content;
}

/** Cuts a sentence that isn't in the content, such as a learner's own, into tokens; captions only where they are sure. */
export async function tagSentence(sentence: string): Promise<Token[]> {
  return (await prepareTagger())(sentence);
}

const learned = () => `${built}${contentVersion()}/tagger.json`;
export const hasTaggerLearned = () => existsSync(learned());

/** Reads what the tagger has learned. For each version of the content the first one to ask waits while it learns. */
export const prepareTagger = () => (tagger ??= openTagger());
let tagger: Promise<(sentence: string) => Token[]> | undefined;

async function openTagger() {
  const [{ words, forms }, { openLexicon }] = [await loadContent(), await import("./sentences.ts")];
  const { taggedSentence, taggerOf } = await import("./build.ts");
  const lexicon = openLexicon(
    words.map(({ word, brief, taught }) => ({ word, brief, mean: taught?.mean })),
    forms,
  );
  const kept = learned();
  // Not part of the build: all sentences of the content are marked by hand.
  await makeOnce(kept, () => {
    writeFileSync(`${kept}.draft`, JSON.stringify(taggerOf(readManuscript(), lexicon)));
    renameSync(`${kept}.draft`, kept);
  });
  const model = JSON.parse(readFileSync(kept, "utf8")) as TaggerModel;
  return (sentence: string) => taggedSentence(sentence, model, lexicon);
}

/** One process makes it, the others wait for it: test runs start many at once. */
async function makeOnce(path: string, make: () => unknown) {
  while (!existsSync(path)) await makeAlone(path, make);
}

async function makeAlone(path: string, make: () => unknown) {
  const lock = `${path}.lock`;
  mkdirSync(built, { recursive: true });
  try {
    mkdirSync(lock);
  } catch {
    await setTimeout(200);
    const { mtimeMs } = statSync(lock, { throwIfNoEntry: false }) ?? { mtimeMs: Date.now() };
    // Whoever held it this long is gone.
    if (Date.now() - mtimeMs > 180_000) rmSync(lock, { recursive: true, force: true });
    return;
  }
  try {
    if (!existsSync(path)) await make();
  } finally {
    rmSync(lock, { recursive: true, force: true });
  }
}

async function build(folder: string) {
  // The tools of the build are loaded only when there is something to build.
  const [{ buildContent }, { writePictures }] = [await import("./build.ts"), await import("./pictures.ts")];
  const content = await buildContent(contentVersion());
  // Renamed when complete, so that a build that was stopped leaves nothing that looks whole.
  const draft = `${folder}.draft`;
  rmSync(draft, { recursive: true, force: true });
  mkdirSync(`${draft}/pictures`, { recursive: true });
  writeFileSync(`${draft}/content.json`, JSON.stringify(content));
  const pictures = [
    ...content.words.flatMap(({ taught }) => taught?.picture || []),
    ...content.sentenceBooks.map(({ cover }) => cover),
    ...readCards().flatMap(({ cards }) => cards.map(({ picture }) => picture)),
    ...readCardBooks().map(({ cover }) => cover),
    ...readGameCategories().flatMap(({ words }) => words.flatMap(({ picture }) => picture || [])),
  ];
  writePictures(new Set(pictures), `${draft}/pictures`);
  renameSync(draft, folder);
}

/** Changes with every input of the build; covers and the sound chart aren't part of it. */
function contentVersion() {
  version ??= hashOf(contentFolder).digest("hex").slice(0, 16);
  return version;
}
let version: string | undefined;

function hashOf(folder: string, hash = createHash("sha256")) {
  for (const entry of readdirSync(folder, { withFileTypes: true }).sort((a, b) => (a.name < b.name ? -1 : 1))) {
    if (entry.isDirectory() && !/^(built|covers|sounds|articles|node_modules)$/.test(entry.name))
      hashOf(`${folder}${entry.name}/`, hash);
    if (entry.isFile() && /\.(yaml|tsv|txt|svg|ts)$/.test(entry.name) && !/\.test\.ts$/.test(entry.name))
      hash.update(readFileSync(folder + entry.name));
  }
  return hash;
}

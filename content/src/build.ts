import { formsOf, kindsOf, type Irregular } from "./forms.ts";
import { readManuscript, type Manuscript, type WordRecord } from "./manuscript.ts";
import { optionWord } from "./options.ts";
import { openPhonetics, type Pronunciation } from "./phonetics/index.ts";
import { agreeing, asTaught, openLexicon, tokensOf, type Lexicon } from "./sentences.ts";
import { knownWord, taughtWord } from "./taught.ts";
import { relationsOf, trainTagger, type TaggerModel } from "./tagger.ts";
import type { Content, ContentWord, Example, Token } from "./types.ts";

/** Everything that can be computed from the manuscript. */
export async function buildContent(version: string): Promise<Content> {
  const manuscript = readManuscript();
  const records = new Map([...manuscript.records.values()].flat().map((record) => [record.word, record]));
  const headwords = new Set([...records.keys(), ...manuscript.dictionary.keys()]);
  const pronounce = openPhonetics(headwords, manuscript);
  const pronunciations = new Map([...headwords].map((word) => [word, pronounce(word)]));
  const irregular = irregularForms(manuscript, records);
  const forms = allForms(manuscript, records, pronunciations, irregular);

  const lexicon = openLexicon(
    [...headwords].map((word) => ({
      word,
      brief: manuscript.dictionary.get(word) ?? [],
      mean: records.get(word)?.mean,
    })),
    forms,
  );
  const marked = new Map(manuscript.grammar.map((tokens) => [tokens.map(([text]) => text).join(""), tokens]));
  let tagger: TaggerModel | undefined;
  const sentenceTokens = (sentence: string) => {
    const relations = marked.get(sentence.replace(/\s/g, ""));
    return relations
      ? tokensOf(sentence, lexicon, relations).map((token) => asTaught(agreeing(token, lexicon)))
      : taggedSentence(sentence, (tagger ??= taggerOf(manuscript, lexicon)), lexicon);
  };

  const books = withTokens(manuscript.books, sentenceTokens);
  const sentenceBooks = scenesWithTokens(manuscript.sentenceBooks, sentenceTokens);
  const stages = new Map(
    books.flatMap((book) =>
      book.units.flatMap((unit) =>
        unit.words.map((word) => [word, manuscript.levels.findIndex(({ name }) => name === book.level)]),
      ),
    ),
  );
  const optionWords = new Map(
    [...records.values()].map((record) => [
      record.word,
      optionWord({ ...record, ...pronunciations.get(record.word)! }, stages.get(record.word)),
    ]),
  );
  const found = {
    ...{ manuscript, irregular, optionWords },
    levelOf: (word: string) => manuscript.levels[stages.get(word) ?? -1]?.name ?? "",
    tokensOf: sentenceTokens,
    sentencesWith: sentencesIn(books, sentenceBooks, [...records.values()], sentenceTokens),
  };
  const words = [...pronunciations].map(([word, said]): ContentWord => {
    const record = records.get(word);
    const brief = manuscript.dictionary.get(word) ?? briefOf(record!);
    const entry = { word, uk: said.uk, us: said.us, brief };
    return record
      ? { ...entry, taught: taughtWord(record, said, found) }
      : { ...entry, known: knownWord(entry, said, found) };
  });
  return { version, words, forms, levels: manuscript.levels, books, sentenceBooks, shared: sharedParts(words) };
}

const mostExamples = 3;

/** Finds the sentences of everything that the app teaches by a word in them, short ones first. */
function sentencesIn(
  books: Content["books"],
  sentenceBooks: Content["sentenceBooks"],
  records: WordRecord[],
  tokens: (sentence: string) => Token[],
) {
  const units = books.flatMap(({ units }) => units);
  const lines = [
    ...records.flatMap(({ examples }) => examples.map(([en, cn]) => [en, cn, tokens(en)] as const)),
    ...sentenceBooks.flatMap((book) => book.units.flatMap(({ scenes }) => scenes.flatMap(({ lines }) => lines))),
    ...units.flatMap(({ passage }) => passage?.paragraphs.flat() ?? []),
    ...units.flatMap(({ lesson }) => lesson?.lines.map(([, en, cn, cut]) => [en, cn, cut] as const) ?? []),
  ];
  const byWord = new Map<string, Example[]>();
  for (const [sentence, meaning, cut] of lines.sort(([, , a], [, , b]) => a.length - b.length)) {
    if (cut.length < 5) continue;
    for (const word of new Set(cut.map(({ lemma }) => lemma))) {
      const known = byWord.get(word) ?? [];
      byWord.set(word, known);
      known.push({ sentence, meaning, tokens: cut });
    }
  }
  return (word: string) => {
    const parts = word.split(" ");
    const holds = ({ tokens: cut }: Example) => ` ${cut.map(({ lemma }) => lemma).join(" ")} `.includes(` ${word} `);
    const found = parts.map((part) => byWord.get(part) ?? []).sort((a, b) => a.length - b.length)[0]!;
    return (parts.length > 1 ? found.filter(holds) : found).slice(0, mostExamples);
  };
}

/** Learns from the sentences that are marked by hand, for ten seconds and more. */
export const taggerOf = ({ grammar }: Pick<Manuscript, "grammar">, lexicon: Lexicon) =>
  trainTagger(
    grammar.map((tokens) => tokensOf(spelled(tokens), lexicon, tokens)),
    lexicon.kindsOf,
  );

/** Tokens of a sentence that nobody has marked by hand. */
export function taggedSentence(sentence: string, tagger: TaggerModel, lexicon: Lexicon): Token[] {
  const tokens = tokensOf(sentence, lexicon);
  const relations = relationsOf(tagger, tokens, lexicon.kindsOf);
  return tokens.map((token, at) => asTaught(agreeing({ ...token, dep: relations[at]! }, lexicon)));
}

/** A marked sentence as it would be typed, near enough for the language model. */
const spelled = (tokens: Manuscript["grammar"][number]) =>
  tokens
    .map(([text]) => text)
    .join(" ")
    .replace(/ (?=n't|'[a-z])/g, "")
    .replace(/(?<=^|[,.!?:] )" /g, '"');

function withTokens(books: Manuscript["books"], tokens: (sentence: string) => Token[]): Content["books"] {
  return books.map((book) => ({
    ...book,
    units: book.units.map(({ passage, lesson, ...unit }) => ({
      ...unit,
      passage: passage && {
        ...passage,
        paragraphs: passage.paragraphs.map((lines) => lines.map(([en, cn]) => [en, cn, tokens(en)])),
      },
      lesson: lesson && { ...lesson, lines: lesson.lines.map(([who, en, cn]) => [who, en, cn, tokens(en)]) },
    })),
  }));
}

const partOfSpeech = (line: string) => line.split(" ")[0]!;
const briefOf = (record: WordRecord) =>
  record.mean.map((line) => ({ pos: partOfSpeech(line), meanings: line.slice(line.indexOf(" ") + 1).split("；") }));

function scenesWithTokens(
  books: Manuscript["sentenceBooks"],
  tokens: (sentence: string) => Token[],
): Content["sentenceBooks"] {
  return books.map((book) => ({
    ...book,
    units: book.units.map(({ name, scenes }) => ({
      name,
      scenes: scenes.map((scene) => ({ ...scene, lines: scene.lines.map(([en, cn]) => [en, cn, tokens(en)]) })),
    })),
  }));
}

function irregularForms({ forms }: Manuscript, records: Map<string, WordRecord>) {
  const irregular = new Map([...records.values()].map((record) => [record.word, { ...record.forms }]));
  for (const { form, word, kind } of forms) irregular.set(word, { [kind]: form, ...irregular.get(word) });
  return irregular;
}

function allForms(
  manuscript: Manuscript,
  records: Map<string, WordRecord>,
  pronunciations: Map<string, Pronunciation>,
  irregular: Map<string, Irregular>,
) {
  const found = [...manuscript.forms];
  const known = new Set(found.map(({ form, word }) => `${form}\t${word}`));
  for (const [word, said] of pronunciations) {
    const parts = [
      ...(manuscript.dictionary.get(word)?.map(({ pos }) => pos) ?? []),
      ...(records.get(word)?.mean.map(partOfSpeech) ?? []),
    ];
    for (const [kind, form] of formsOf(word, kindsOf(parts), said, irregular.get(word) ?? {})) {
      if (form === word || known.has(`${form}\t${word}`)) continue;
      known.add(`${form}\t${word}`);
      found.push({ form, word, kind });
    }
  }
  return found;
}

function sharedParts(words: ContentWord[]): Content["shared"] {
  const shared = new Map<string, Content["shared"][number]>();
  const add = (kind: Content["shared"][number]["kind"], key: string | undefined, word: string) => {
    if (!key) return;
    const entry = shared.get(`${kind} ${key}`) ?? { kind, key, words: [] };
    shared.set(`${kind} ${key}`, entry);
    if (!entry.words.includes(word)) entry.words.push(word);
  };
  for (const { word, taught } of words) {
    for (const { key, sound } of taught?.phonics ?? []) if (sound) add("phonics", key, word);
    for (const sound of taught?.phonemes.uk ?? []) add("phoneme", sound, word);
    for (const kind of ["prefix", "stem", "suffix"] as const) add(kind, taught?.parts?.[kind]?.text, word);
  }
  return [...shared.values()];
}

import { clozeSpecOf } from "@velmo/rules";
import { formLabels, formsOf } from "./forms.ts";
import { readManuscript, type Manuscript, type WordRecord } from "./manuscript.ts";
import { couldBothBeRight, optionsFrom, type OptionWord } from "./options.ts";
import { openPhonetics, type Pronunciation } from "./phonetics/index.ts";
import { tokensOf, type Lexicon } from "./sentences.ts";
import type { Content, ContentWord, TaughtWord } from "./types.ts";

/** Everything that can be computed from the manuscript. */
export async function buildContent(version: string): Promise<Content> {
  const manuscript = readManuscript();
  const records = new Map([...manuscript.records.values()].flat().map((record) => [record.word, record]));
  const headwords = new Set([...records.keys(), ...manuscript.dictionary.keys()]);
  const pronounce = await openPhonetics(headwords, manuscript.phonetics);
  const pronunciations = new Map([...headwords].map((word) => [word, pronounce(word)]));
  const forms = allForms(manuscript, records, pronunciations);
  const lexicon = lexiconOf(manuscript, records, forms);
  const relations = new Map(manuscript.grammar.map((tokens) => [tokens.map(([text]) => text).join(""), tokens]));
  const optionWords = new Map([...records.values()].map((record) => [record.word, optionWord(record, pronunciations.get(record.word))]));

  const words = [...pronunciations].map(([word, said]): ContentWord => {
    const record = records.get(word);
    const taught = record && taughtWord(record, said, manuscript, lexicon, relations, optionWords);
    return { word, uk: said.uk, us: said.us, brief: manuscript.dictionary.get(word) ?? briefOf(record!), ...(taught && { taught }) };
  });
  return { version, words, forms, levels: manuscript.levels, books: manuscript.books, shared: sharedParts(words) };
}

function taughtWord(
  record: WordRecord,
  said: Pronunciation,
  manuscript: Manuscript,
  lexicon: Lexicon,
  relations: Map<string, [string, string][]>,
  optionWords: Map<string, OptionWord>,
): TaughtWord {
  const forms = formsOf(record.word, record.mean.map(partOfSpeech), said.syllables, record.forms ?? {}).map(([kind, form]): [string, string] => [formLabels[kind], form]);
  const examples = record.examples.map(([sentence, meaning]) => ({
    sentence,
    meaning,
    tokens: tokensOf(sentence, lexicon, relations.get(sentence.replace(/\s/g, ""))),
  }));
  const gaps = examples.map((example) => ({
    ...example,
    cloze: clozeSpecOf(example.tokens, example.sentence, record.word, record.word, forms.map((form) => form.join(":"))),
  }));
  const practice = gaps.find((example) => example.cloze.status === "ready") ?? gaps[0]!;
  const part = (name: "prefix" | "stem" | "suffix") => {
    const [text, meaning] = record.parts?.[name] ?? [];
    return text ? { [name]: { text, meaning: meaning ?? "" } } : {};
  };
  return {
    mean: record.mean,
    short: record.short,
    english: record.english,
    memory: record.memory ?? "",
    split: said.split,
    phonics: said.phonics,
    phonemes: said.phonemes,
    examples,
    practice: { ...practice, form: practice.cloze.answer || record.word },
    phrases: record.phrases ?? [],
    synonyms: record.synonyms ?? [],
    antonyms: record.antonyms ?? [],
    family: record.family ?? [],
    parts: record.parts ? { ...part("prefix"), ...part("stem"), ...part("suffix"), ...(record.parts.explain && { explain: record.parts.explain }) } : null,
    forms,
    options: temptingOptions(record, optionWords),
    picture: record.picture ?? "",
    depth: manuscript.depth.get(record.word) ?? null,
  };
}

/** What learners mix up with the word comes first; the rest looks or sounds like it. */
function temptingOptions(record: WordRecord, optionWords: Map<string, OptionWord>) {
  const target = optionWords.get(record.word)!;
  const confused = record.confuse
    .map(([word, meaning]): OptionWord => ({ word, meaning, meanings: [meaning] }))
    .filter((option, at, all) => !couldBothBeRight(target, option) && !all.slice(0, at).some((other) => couldBothBeRight(other, option)));
  const others = [...optionWords.values()].filter((other) => !confused.some((option) => couldBothBeRight(option, other)));
  return [...confused.map(({ word, meaning }) => ({ word, meaning })), ...optionsFrom(target, others, 7 - confused.length)];
}

const partOfSpeech = (line: string) => line.split(" ")[0]!;

function optionWord(record: WordRecord, said?: Pronunciation): OptionWord {
  const near = [...(record.synonyms ?? []), ...(record.family ?? []).map(([word]) => word)];
  return { word: record.word, meaning: record.mean[0]!, meanings: [...record.mean, record.short], sounds: said?.phonemes.uk ?? [], near };
}

const briefOf = (record: WordRecord) => record.mean.map((line) => ({ pos: partOfSpeech(line), meanings: line.slice(line.indexOf(" ") + 1).split("；") }));

function allForms(manuscript: Manuscript, records: Map<string, WordRecord>, pronunciations: Map<string, Pronunciation>) {
  const irregular = new Map<string, NonNullable<WordRecord["forms"]>>();
  for (const { form, word, kind } of manuscript.forms) irregular.set(word, { [kind]: form, ...irregular.get(word) });
  const found = [...manuscript.forms];
  const known = new Set(found.map(({ form, word }) => `${form}\t${word}`));
  for (const [word, said] of pronunciations) {
    const parts = [...(manuscript.dictionary.get(word)?.map(({ pos }) => pos) ?? []), ...(records.get(word)?.mean.map(partOfSpeech) ?? [])];
    for (const [kind, form] of formsOf(word, parts, said.syllables, { ...irregular.get(word), ...records.get(word)?.forms }))
      if (form !== word && !known.has(`${form}\t${word}`)) {
        known.add(`${form}\t${word}`);
        found.push({ form, word, kind });
      }
  }
  return found;
}

const universalTags: Record<string, string[]> = {
  "n.": ["NOUN", "PROPN"],
  "v.": ["VERB", "AUX"],
  "aux.": ["AUX", "VERB"],
  "adj.": ["ADJ"],
  "adv.": ["ADV"],
};

function lexiconOf(manuscript: Manuscript, records: Map<string, WordRecord>, forms: Content["forms"]): Lexicon {
  const bases = new Map(forms.map(({ form, word }) => [form.toLowerCase(), word]));
  return {
    has: (word) => manuscript.dictionary.has(word) || records.has(word),
    taughtAs: (word, pos) => !!records.get(word)?.mean.some((line) => (universalTags[partOfSpeech(line)] ?? [pos]).includes(pos)),
    baseOf: (form) => bases.get(form),
  };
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

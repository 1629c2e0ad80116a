/** What the build makes of the manuscript: plain data, ready to be stored. */
export type Content = {
  /** Changes when any text or any rule of the build does; the server loads the content anew then. */
  version: string;
  words: ContentWord[];
  /** Inflected forms, irregular and regular, of all headwords: "went" of "go". */
  forms: { form: string; word: string; kind: string }[];
  levels: { name: string; categories: string[] }[];
  books: ContentBook[];
};

/** `taught` words stand in a book and have a full record; of the others the dictionary knows `brief` and the phonetics. */
export type ContentWord = {
  word: string;
  uk: string;
  us: string;
  brief: { pos: string; meanings: string[] }[];
  taught?: TaughtWord;
};

export type TaughtWord = {
  mean: string[];
  short: string;
  english: string;
  memory: string;
  /** The spelling and both phonetics, cut into the same syllables. */
  syllables: { spelling: string[]; uk: string[]; us: string[] };
  /** Letters tied to their sounds, in word order; every letter belongs to one part. */
  phonics: { kind: "consonant" | "vowel" | "other"; letters: number[]; sound: string; key: string; startsSyllable: boolean }[];
  /** The phonemes in order, by accent, and the keys under which other words share them. */
  phonemes: { uk: string[]; us: string[]; keys: string[] };
  examples: { sentence: string; meaning: string; tokens: Token[] }[];
  /** The practice sentence and its gap. */
  practice: { sentence: string; meaning: string; tokens: Token[]; gap: Gap | null } | null;
  phrases: [phrase: string, meaning: string][];
  synonyms: string[];
  antonyms: string[];
  family: [word: string, meaning: string][];
  parts: { prefix?: Part; stem?: Part; suffix?: Part; explain?: string } | null;
  /** "过去式", "went" */
  forms: [label: string, form: string][];
  /** Wrong options that tempt, best first; none shares a meaning with the word. */
  options: { word: string; meaning: string }[];
  /** Key of a picture in `pictures/`, "" without one. */
  picture: string;
  /** The longer entry of some ninety words, as the manuscript has it. */
  depth: Depth | null;
};

export type Part = { text: string; meaning: string };
export type Token = { text: string; lemma: string; pos: string; role: string; joined: boolean; word: string };
export type Gap = { spans: { start: number; end: number; answer: string }[]; answer: string };
export type Depth = Record<string, unknown>;

export type ContentBook = {
  id: number;
  name: string;
  level: string;
  category: string;
  about: string;
  cover: string;
  units: {
    name: string;
    words: string[];
    passage: { title: [en: string, cn: string]; paragraphs: [en: string, cn: string][][] } | null;
    lesson: { title: [en: string, cn: string]; people: string[]; lines: [who: string, en: string, cn: string][] } | null;
  }[];
};

import type { WordRecord } from "@velmo/protocol";

/** A text, or a JSON list of texts, as one line of meanings. Anything else has none. */
export function joinMeanings(value: unknown): string {
  if (Array.isArray(value))
    return value
      .filter((entry): entry is string => typeof entry === "string")
      .map((entry) => entry.trim())
      .filter(Boolean)
      .join("；");
  if (typeof value !== "string") return "";
  const text = value.trim();
  try {
    return joinMeanings(JSON.parse(text));
  } catch {
    return /^[[{]/.test(text) ? "" : text;
  }
}

/** The learner's own meaning, or else the dictionary's; of that `short` keeps what stands before the first "；". */
export function meaningLine({ trans, wordExplain }: Pick<WordRecord, "trans" | "wordExplain">, short = false): string {
  const explained = joinMeanings(wordExplain);
  return joinMeanings(trans) || (short ? explained.split("；")[0]! : explained);
}

/** For a small card: without parts of speech and remarks, and only as many meanings as it has room for. */
export function briefMeaning(meaning: string, room = 8): string {
  const all = meaning
    .replace(/（[^）]*）/g, "")
    .split(/；|;/)
    .map((one) => one.replace(/^\s*[a-z]+\.\s*/, "").trim())
    .filter(Boolean);
  const [first = meaning, ...more] = new Set(all); // a noun and its verb may mean the same
  return more.reduce((text, one) => (text.length + one.length < room ? `${text}；${one}` : text), first);
}

/** A word that can be played. */
export type GameWord = WordRecord & { meaning: string };

/** Words without a meaning can't be matched with anything. */
export const playableWords = (records: readonly WordRecord[], short = false): GameWord[] =>
  records
    .map((record) => ({ ...record, meaning: meaningLine(record, short) }))
    .filter(({ id, word, meaning }) => id && word && meaning);

/** The list from this place on, then what stood before it. Beyond its end nothing changes. */
export const turnedTo = <T>(list: readonly T[], start: number): T[] => [...list.slice(start), ...list.slice(0, start)];

/**
 * Two words may mean the same, yet only one of two such cards belongs to each. Those get the beginning and the end of
 * their word, so that nobody has to guess.
 */
export function toldApart(words: readonly { word: string; meaning: string }[]): string[] {
  const clue = (word: string, letters: number) => `${word.slice(0, letters)}…${word.at(-1)}`;
  return words.map(({ word, meaning }) => {
    const others = words.filter((other) => other.word !== word && other.meaning === meaning);
    if (!others.length) return meaning;
    // "bike" and "bicycle" begin and end alike: then as many letters as it takes.
    const differs = [...word].findIndex((_, at) =>
      others.every((other) => clue(other.word, at + 1) !== clue(word, at + 1)),
    );
    return `${meaning}（${clue(word, differs + 1 || word.length)}）`;
  });
}

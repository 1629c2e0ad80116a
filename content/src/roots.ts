import type { WordRecord } from "./manuscript.ts";

/**
 * The root of each word, "cur 2". What is written alike can be two roots: care in "curious", running in "occur". They are
 * one where their meanings have a character in common: each page tells its word's root in its own way.
 */
export function rootsOf(records: Iterable<WordRecord>): Map<string, string> {
  const roots = new Map<string, { meanings: string; words: string[] }[]>();
  for (const { word, parts } of records) {
    const [text, meaning] = parts?.stem ?? [];
    if (!text || !meaning) continue;
    const known = roots.get(text) ?? [];
    const same = known.filter(({ meanings }) => isShared(meanings, meaning));
    roots.set(text, [
      ...known.filter((root) => !same.includes(root)),
      {
        meanings: [...same.map(({ meanings }) => meanings), meaning].join(""),
        words: [...same.flatMap(({ words }) => words), word],
      },
    ]);
  }
  return new Map(
    [...roots].flatMap(([text, known]) =>
      known.flatMap(({ words }, at) => words.map((word): [string, string] => [word, `${text} ${at + 1}`])),
    ),
  );
}

const isShared = (one: string, other: string) => [...one].some((sign) => /[^的；…]/.test(sign) && other.includes(sign));

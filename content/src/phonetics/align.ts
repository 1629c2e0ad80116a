import { closed, graphemes, splitVowels } from "./graphemes.ts";

/** Letters and the sounds they stand for; `from` is the place of the first sound. */
export type Spelled = { letters: number[]; sounds: string[]; from: number };

type Found = { cost: number; part?: Spelled[]; next?: Found } | null;

const longest = 5;
const silent = 2.6;
/** These often stand without a sound, so they are the first to be silent: hour, castle, lamb, answer, Wednesday. */
const shy = new Set([..."hwtbkgde"]);

/** The vowel of "cake" and of "baked", whose e belongs to it. */
const splitsHere = /^[aeiouy][^aeiouy]e([^aeiouy]|$)/;
/** Behind another vowel, e and i speak with that one: sleeve, receive; but guide and quite. */
const bound = /(?<![gq])u$|[aeio]$/;

/** The fewest parts that give every letter its sound; null for what isn't spelled by English rules (ABC, Mr). */
export function alignLetters(word: string, sounds: string[]): Spelled[] | null {
  const letters = word.toLowerCase();
  const known = new Map<number, Found>();
  const speaks = (spoken: string[], from: number) => spoken.every((one, index) => sounds[from + index] === one);

  /** The cheaper of two ways: the one that was found before, and this part with the best way on behind it. */
  function cheaper(found: Found, cost: number, part: Spelled[], nextLetter: number, nextSound: number): Found {
    const next = best(nextLetter, nextSound);
    return next && (!found || cost + next.cost < found.cost) ? { cost: cost + next.cost, part, next } : found;
  }

  function best(at: number, sound: number): Found {
    if (at === letters.length) return sound === sounds.length ? { cost: 0 } : null;
    const key = at * 64 + sound;
    if (known.has(key)) return known.get(key)!;
    let found: Found = null;
    if (/[^a-z]/.test(letters[at]!))
      found = cheaper(found, 0, [{ letters: [at], sounds: [], from: sound }], at + 1, sound);
    for (let size = 1; size <= longest && at + size <= letters.length; size++)
      for (const [table, extra] of [
        [graphemes, 0],
        [closed, 0.3],
      ] as const)
        // An e before r belongs to the r: diff-erent.
        (table === closed && letters[at + size] === "r" ? [] : (table[letters.slice(at, at + size)] ?? [])).forEach(
          (spoken, rank) => {
            // Of two ways with as many parts the one that begins with more letters is meant: n-i-ck-name.
            const cost = 1 + extra + rank * 0.01 - size * 0.002 + (splitsDouble(letters, at + size, spoken) ? 0.1 : 0);
            if (speaks(spoken, sound))
              found = cheaper(
                found,
                cost,
                [{ letters: row(at, size), sounds: spoken, from: sound }],
                at + size,
                sound + spoken.length,
              );
          },
        );
    if (splitsHere.test(letters.slice(at, at + 4)) && !(/[ei]/.test(letters[at]!) && bound.test(letters.slice(0, at))))
      for (const vowel of splitVowels[letters[at]!] ?? []) {
        if (!speaks(vowel, sound)) continue;
        const inner = sound + vowel.length;
        for (const spoken of graphemes[letters[at + 1]!] ?? [])
          if (speaks(spoken, inner))
            found = cheaper(
              found,
              1.9,
              [
                { letters: [at, at + 2], sounds: vowel, from: sound },
                { letters: [at + 1], sounds: spoken, from: inner },
              ],
              at + 3,
              inner + spoken.length,
            );
      }
    found = cheaper(
      found,
      shy.has(letters[at]!) ? silent : silent + 1,
      [{ letters: [at], sounds: [], from: sound }],
      at + 1,
      sound,
    );
    known.set(key, found);
    return found;
  }

  const parts: Spelled[] = [];
  for (let found = best(0, 0); ; found = found.next!) {
    if (!found) return null;
    if (!found.part) return parts;
    parts.push(...found.part);
  }
}

/** Both l of "ball" are one sound, and both r of "arrive" and "correct" as in "carry". */
const splitsDouble = (letters: string, end: number, spoken: string[]) => {
  const pair = letters.slice(end - 1, end + 1);
  return pair === "ll" || (pair === "rr" && spoken.join() === "ə");
};

const row = (from: number, size: number) => Array.from({ length: size }, (_, index) => from + index);

import type { Model } from "./model";

export type Guess = {
  text: string;
  /** This reading's share of the certainty of all readings that were considered, 0 to 1. */
  score: number;
  /** How well the letters alone fit the ink, as a logarithm. */
  shape: number;
};

/** How much the habits of English spelling count against what the letters look like. */
const habitWeight = 0.7;
const beamWidth = 16;

/** A beginning of the word, and how likely it is: with its last letter just seen, or followed by a gap. */
type Beginning = { text: string; habit: number; letter: number; gap: number };

/** What the chances of each step along the line spell, the likeliest reading first. */
export function spell({ letters, habit }: Pick<Model, "letters" | "habit">, steps: readonly Float32Array[]): Guess[] {
  let beam: Beginning[] = [{ text: "", habit: 0, letter: -Infinity, gap: 0 }];
  for (const chances of steps) {
    const next = new Map<string, Beginning>();
    const reach = (text: string, habitOf: () => number) => {
      let found = next.get(text);
      if (!found) next.set(text, (found = { text, habit: habitOf(), letter: -Infinity, gap: -Infinity }));
      return found;
    };
    for (const beginning of beam) {
      const { text } = beginning;
      const whole = logAdd(beginning.letter, beginning.gap);
      const last = text.at(-1);
      const same = reach(text, () => beginning.habit);
      same.gap = logAdd(same.gap, whole + chances[letters.length]!);
      for (let i = 0; i < letters.length; i++) {
        const chance = chances[i]!;
        if (chance < -7) continue;
        const letter = letters[i]!;
        // The same letter again is still the first one, unless a gap came between them.
        if (letter === last) same.letter = logAdd(same.letter, beginning.letter + chance);
        const before = letter === last ? beginning.gap : whole;
        if (before === -Infinity) continue;
        const longer = reach(
          text + letter,
          () => beginning.habit + habitWeight * habit(text, letter) - oddCapital(text, letter),
        );
        longer.letter = logAdd(longer.letter, before + chance);
      }
    }
    beam = [...next.values()].sort((a, b) => worth(b) - worth(a)).slice(0, beamWidth);
  }
  const found = beam
    .filter(({ text }) => text)
    .map((one) => ({
      text: one.text,
      shape: logAdd(one.letter, one.gap),
      worth: worth(one) + habitWeight * habit(one.text, ""),
    }))
    .sort((a, b) => b.worth - a.worth);
  const all = found.reduce((sum, one) => logAdd(sum, one.worth), -Infinity);
  return found.map(({ text, shape, worth: value }) => ({ text, shape, score: Math.exp(value - all) }));
}

const worth = (one: Beginning) => logAdd(one.letter, one.gap) + one.habit;

/** Capitals and small letters look alike, and rarely take turns inside a word. */
function oddCapital(text: string, letter: string) {
  if (/[a-z]$/.test(text) && /[A-Z]/.test(letter)) return 1.5;
  return text.length > 1 && /[A-Z]$/.test(text) && /[a-z]/.test(letter) ? 1 : 0;
}

const logAdd = (a: number, b: number) =>
  a === -Infinity ? b : b === -Infinity ? a : Math.max(a, b) + Math.log1p(Math.exp(-Math.abs(a - b)));

import type { Guess } from "../platform/handwriting/spell";

/** Below this share of the certainty the learner says herself what she wrote. */
const certain = 0.55;
/** So much better another text has to fit the ink, as a logarithm, to be asked about. */
const clearer = 1;
const mostChoices = 3;

/** Nobody spells with an apostrophe's or a hyphen's ink: a dot too faint to read makes no mistake. */
const lettersOf = (text: string) => text.toLowerCase().replace(/[^a-z]/g, "");

/**
 * Which readings she is asked to choose from; one when there is no doubt. A word is never marked wrong for a misreading:
 * when the right one is among the guesses, but not the first, she is asked. A misspelled word stays as she wrote it.
 */
export function choicesOf(guesses: readonly Guess[], expected: string): string[] {
  const asked = lettersOf(expected);
  const read = new Map<string, Guess>();
  for (const { text, score, shape } of guesses) {
    const same = read.get(lettersOf(text));
    if (!same) read.set(lettersOf(text), { text, score, shape });
    else {
      same.score += score;
      same.shape = Math.max(same.shape, shape);
    }
  }
  const found = [...read.keys()];
  const [best] = found;
  if (!best) return [];
  // A part of the word is right as well: who writes it in pieces isn't asked for the rest.
  const isRight = (letters: string) =>
    letters === asked || (letters.length >= best.length && asked.startsWith(letters));
  const right = found.find(isRight);
  // Habit makes "friend" of "freind": when the ink alone speaks for another text, she knows best.
  const { shape } = read.get(best)!;
  const isDrawn = [...read.values()].every((other) => other.shape <= shape + clearer);
  const isClear = right === best ? isDrawn : !right && read.get(best)!.score >= certain;
  const few = isClear ? [best] : found.slice(0, mostChoices);
  if (right && !few.includes(right)) few[few.length - 1] = right;
  return few.map((letters) => asSpelled(read.get(letters)!.text, expected));
}

/** Small and capital letters look alike on a pad: the text takes case and marks of what is expected there. */
function asSpelled(text: string, expected: string) {
  if (!expected) return text;
  if (lettersOf(text) === lettersOf(expected)) return expected;
  const small = text.toLowerCase();
  return /^[A-Z]/.test(expected) ? small.charAt(0).toUpperCase() + small.slice(1) : small;
}

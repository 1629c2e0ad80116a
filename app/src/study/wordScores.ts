import type { PrintedWord } from "@velmo/rules";
import { partsOf } from "./lineWords";
import { spellingOf, type ScoredWordDetail } from "./score";

const reduced = (text: string) => text.toLowerCase().replace(/[^\p{L}\p{N}]/gu, "");
/** What counts as a word when a reading is scored: "forty-two" is two. */
const said = /\p{L}+(?:['’]\p{L}+)*|\d+/gu;

/**
 * The words of a line in pieces, each with its score and the score's place; nothing where the scorer didn't tell it
 * apart. Of two equal words each gets its own.
 */
export function scoredParts(words: readonly Pick<PrintedWord, "text">[], scores: readonly ScoredWordDetail[]) {
  const spelled = scores.map((score) => reduced(spellingOf(score)));
  let next = 0;
  return words.map(({ text }) =>
    partsOf(
      text,
      [...text.matchAll(said)].map(({ 0: run, index }) => {
        const place = spelled.indexOf(reduced(run), next);
        if (place >= 0) next = place + 1;
        return { start: index, end: index + run.length, known: place < 0 ? undefined : { place, ...scores[place]! } };
      }),
    ),
  );
}

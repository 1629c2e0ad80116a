import { spellingOf, type ScoredWordDetail } from "./score";

export type SpokenWord = {
  text: string;
  /** How it was said; nothing when the scorer didn't tell it apart. */
  score?: ScoredWordDetail;
};

/** The marks around a word: `“Well` has one before it, `done.”` two after it. */
export const marksAround = (text: string) => [/^[^a-z\d]*/i, /[^a-z\d]*$/i].map((marks) => marks.exec(text)![0]);

const reduced = (text: string) => text.toLowerCase().replace(/[^a-z0-9]/g, "");

/** Gives each word of a sentence, as it is written, its score. Of two equal words each gets its own. */
export function spokenWords(sentence: string, scores: readonly ScoredWordDetail[]): SpokenWord[] {
  let next = 0;
  return sentence
    .split(/\s+/)
    .filter(Boolean)
    .map((text) => {
      const word = reduced(text);
      const at = word ? scores.findIndex((score, place) => place >= next && reduced(spellingOf(score)) === word) : -1;
      if (at < 0) return { text };
      next = at + 1;
      return { text, score: scores[at] };
    });
}

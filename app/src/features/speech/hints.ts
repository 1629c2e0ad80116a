import { cutMarks, printedWords } from "@velmo/rules";
import { plainText } from "../../study/markup";

/** 0 nothing, 1 the first letter, 2 the first word, 3 everything, read aloud. */
export type HintStep = 0 | 1 | 2 | 3;

const hasLetters = (word: string) => /[A-Za-z]/.test(word);
const wordsOf = (sentence: string) => printedWords(plainText(sentence)).map(cutMarks);

/** What a hint shows of the first English word. */
export function hintText(sentence: string, step: HintStep) {
  const first = wordsOf(sentence).find(([, word]) => hasLetters(word))?.[1] ?? "";
  return step === 1 ? first.slice(0, 1) : step === 2 ? first : "";
}

export type MaskedWord = {
  /** It gives the blank its width; "" for punctuation that stands alone. */
  word: string;
  /** What may be seen of it now. */
  shown: string;
  before: string;
  after: string;
};

/** A sentence to say from memory: a blank for each word, the hint in the first. */
export function maskedWords(sentence: string, hint: string): MaskedWord[] {
  let isFirst = true;
  return wordsOf(sentence).map(([before, word, after]) => {
    const isHinted = isFirst && hasLetters(word);
    if (isHinted) isFirst = false;
    return { word, before, after, shown: isHinted ? hint : "" };
  });
}

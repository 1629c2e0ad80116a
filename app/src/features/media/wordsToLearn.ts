import type { ProgramLine } from "@velmo/protocol";
import { printedWords } from "@velmo/rules";
import type { LineMark } from "../../study/lineWords";

/** The words of a line that she is learning: starred, wrong the last time, or not yet known well. */
export const wordsToLearn = ({ english, tokens }: ProgramLine): LineMark[] =>
  printedWords(english, tokens)
    .filter((word) => word.tokens.some(({ collect, error, type }) => collect || error || type === 1 || type === 3))
    .map(({ start, end }) => ({ start, end, look: "new" }));

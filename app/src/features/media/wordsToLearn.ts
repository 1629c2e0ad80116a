import type { ProgramLine } from "@velmo/protocol";
import { printedWords } from "@velmo/rules";
import type { LineMark } from "../../study/lineWords";
import { marksOf } from "../words";

type Token = ProgramLine["tokens"][number];
/** With what she has marked on any page since the line was read. */
function isLearned({ id, text: word, collect, error, type = 0 }: Token) {
  const marks = marksOf({ id, word, collect: collect ? 1 : 0, studyType: type });
  return error || marks.collect === 1 || marks.studyType === 1 || marks.studyType === 3;
}

/** The words of a line that she is learning: starred, wrong the last time, or not yet known well. */
export const wordsToLearn = ({ english, tokens }: ProgramLine): LineMark[] =>
  printedWords(english, tokens)
    .filter((word) => word.tokens.some(isLearned))
    .map(({ start, end }) => ({ start, end, look: "new" }));

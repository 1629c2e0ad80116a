import { printedWords } from "@velmo/rules";
import type { LineMark, LineToken } from "../../../study/lineWords";
import { isTodays } from "./todaysWords";
import { marksOf } from "./wordStatus";

/** How well she knows it, with what she has said on any page since the line was read. */
const familiarityOf = ({ id = 0, text: word, type = 0 }: LineToken) =>
  marksOf({ id, word, collect: 0, studyType: type }).studyType;
const standsOut = (token: LineToken) => familiarityOf(token) === 1 || isTodays(token.text, token.id);

/** The line of a copybook runs under what she is learning: today's words, and those that she has marked as new to her. */
export const wordMarks = ({ english, tokens = [] }: { english: string; tokens?: readonly LineToken[] }): LineMark[] =>
  printedWords(english, tokens).flatMap(({ start, end, word, tokens: parts }) =>
    isTodays(word) || parts.some(standsOut) ? [{ start, end, look: "new" }] : [],
  );

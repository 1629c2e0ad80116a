import { printedWords } from "@velmo/rules";
import type { LineMark, LineToken } from "../../../study/lineWords";
import { marksOf } from "./wordStatus";

/** How well she knows it, with what she has said on any page since the line was read. */
const familiarityOf = ({ id = 0, text: word, type = 0 }: LineToken) =>
  marksOf({ id, word, collect: 0, studyType: type }).studyType;
const looks: Partial<Record<number, LineMark["look"]>> = { 1: "new", 2: "known" };
const lookOf = (token: LineToken) => looks[familiarityOf(token)] ?? (token.learned && "known");

/** What stands out in a line: words that are new to her, underlined, while those that she has learned step back. */
export const wordMarks = ({ english, tokens = [] }: { english: string; tokens?: readonly LineToken[] }): LineMark[] =>
  printedWords(english, tokens).flatMap(({ start, end, tokens: parts }) => {
    const look = parts.map(lookOf).find(Boolean);
    return look ? [{ start, end, look }] : [];
  });

import type { ProgramLine } from "@velmo/protocol";
import { printedWords } from "@velmo/rules";
import type { LineMark } from "../../study/lineWords";
import { marksOf } from "../words";

/** How well she knows it, with what she has said on any page since the line was read. */
const familiarityOf = ({ id, text: word, type = 0 }: ProgramLine["tokens"][number]) =>
  marksOf({ id, word, collect: 0, studyType: type }).studyType;
const looks: Partial<Record<number, LineMark["look"]>> = { 1: "new", 2: "known" };

/** What stands out in a line: words that are new to her, underlined, while those that she knows well step back. */
export const wordMarks = ({ english, tokens }: ProgramLine): LineMark[] =>
  printedWords(english, tokens).flatMap(({ start, end, tokens: parts }) => {
    const look = parts.map((part) => looks[familiarityOf(part)]).find(Boolean);
    return look ? [{ start, end, look }] : [];
  });

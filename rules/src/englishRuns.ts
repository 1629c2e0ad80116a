import { printedWords } from "./printedWords.ts";

/** A piece of a text in two languages; an English one has its words, each with the blank before it. */
export type TextRun = { run: string; words?: { gap: string; printed: string; word: string }[] };

/** From the first letter of an English word to the last, across marks and blanks; nothing out of /ˈæpl/. */
const english = /((?<![\w\u00c0-\u02ff])[A-Za-z](?:[\w ,.'’;:!?‑-]*[A-Za-z.!?])?)/;

/** Chinese and English as they come: `记住` `take care` `哦`, the English cut into its printed words. */
export const englishRuns = (text: string): TextRun[] =>
  text.split(english).map((run, index) => {
    if (index % 2 === 0) return { run };
    let end = 0;
    const words = printedWords(run).map((word) => {
      const gap = run.slice(end, word.start);
      end = word.end;
      return { gap, printed: run.slice(word.start, end), word: word.word };
    });
    return { run, words };
  });

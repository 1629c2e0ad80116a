import type { BookSentenceToken } from "@velmo/protocol";
import { withPlainMarks, type PrintedWord } from "@velmo/rules";
import type { FocusWord } from "../core/focusWords";

/** What an analysis or a book knows of a word; the less there is, the less can be shown. */
export type LineToken = Pick<BookSentenceToken, "text"> & Partial<BookSentenceToken>;
export type LineWord = PrintedWord<LineToken>;
/** Why a word stands out for this learner, if it does. */
export type StandsOut = (token: LineToken) => FocusWord | undefined;

/** A stretch of a line with a look of its own. Places count UTF-16 units of the English, `end` exclusive. */
export type LineMark = { start: number; end: number; look: "strong" | "key" | "new" | "phrase" };

/** How a stretch of a line is printed, as a book has it. */
export type LinePrint = { start: number; end: number; style: Record<string, string> };

const shortened = /^(?:tis|twas|em|cause|til|bout|round|n|\d\ds)(?![a-z])/i;

/** Quotation marks and apostrophes as a printer sets them. Each stays one character, so places stay true. */
export function curly(text: string) {
  return text.replace(/["']/g, (mark, at: number) => {
    const isOpening =
      /^$|[\s([{“‘"'—–-]/.test(text.slice(0, at).at(-1) ?? "") && /^[^\s,.!?;:)\]}”’]/.test(text.slice(at + 1));
    if (mark === '"') return isOpening ? "“" : "”";
    return isOpening && !shortened.test(text.slice(at + 1)) ? "‘" : "’";
  });
}

/** A piece of a printed word, with the marks beside it and what is known of it. */
export type Part<Known> = { before: string; text: string; after: string; known?: Known };
type Run<Known> = { start: number; end: number; known: Known };

/** Cuts a printed word where its runs lie; every mark keeps to the run before it, the first ones to the first. */
export function partsOf<Known>(text: string, runs: readonly Run<Known>[]): Part<Known>[] {
  if (!runs.length) return [{ before: "", text, after: "" }];
  return runs.map(({ start, end, known }, place) => ({
    before: place ? "" : text.slice(0, start),
    text: text.slice(start, end),
    after: text.slice(end, runs[place + 1]?.start),
    known,
  }));
}

/** The tokens of a word that have letters: "don’t" is "do" and "n’t". */
export function tokenRuns({ text, tokens }: LineWord) {
  const written = withPlainMarks(text);
  const runs: Run<LineToken>[] = [];
  for (const token of tokens) {
    if (!/[\p{L}\p{N}]/u.test(token.text)) continue;
    const start = written.indexOf(withPlainMarks(token.text.trim()), runs.at(-1)?.end ?? 0);
    if (start >= 0) runs.push({ start, end: start + token.text.trim().length, known: token });
  }
  return runs;
}

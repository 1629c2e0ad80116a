import type { Cut } from "./language.ts";
import { readSentenceBooks, type Manuscript } from "./manuscript.ts";
import type { SentenceBook, Token } from "./types.ts";

export const buildSentenceBooks = (cut: Cut) => sentenceBooksWithTokens(readSentenceBooks(), cut);

export function sentenceBooksWithTokens(
  books: Manuscript["sentenceBooks"],
  tokens: (sentence: string) => Token[],
): SentenceBook[] {
  return books.map((book) => ({
    ...book,
    units: book.units.map(({ name, scenes }) => ({
      name,
      scenes: scenes.map((scene) => ({ ...scene, lines: scene.lines.map(([en, cn]) => [en, cn, tokens(en)]) })),
    })),
  }));
}

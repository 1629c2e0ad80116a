import type { Content } from "./index.ts";
import { openLexicon } from "./sentences.ts";

/** The dictionary with the kinds of words that the taught meanings add. */
export const taughtLexicon = ({ words, forms }: Pick<Content, "words" | "forms">) =>
  openLexicon(
    words.map((word) => ({ ...word, mean: word.taught?.mean })),
    forms,
  );

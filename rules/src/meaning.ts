type Meanings = Record<"trans" | "translation" | "tranMemo", readonly string[]> & { wordExplain?: readonly string[] };

/** What a word means to this learner, line by line: her own meaning before the dictionary's, and the short one if she wants that. */
export function meaningOf({ trans, translation, tranMemo, wordExplain = [] }: Meanings, short: boolean) {
  return [trans, short ? translation : [], tranMemo, wordExplain].find((lines) => lines.length) ?? [];
}

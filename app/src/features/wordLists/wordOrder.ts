/** In which order a list stands; the place in this list is the order's number. */
export const wordOrders = ["顺序", "倒序", "乱序"] as const;

/** Mixed once, a list keeps its order when it is read anew: known words stay where they were, new ones come last. */
export function shuffledRanks(keys: readonly string[], known: ReadonlyMap<string, number> = new Map(), random = Math.random): Map<string, number> {
  let next = keys.length;
  return new Map(keys.map((key) => [key, known.get(key) ?? (known.size ? next++ : random())]));
}

export function inOrder<Word>(words: readonly Word[], order: number, rankOf: (word: Word) => number): Word[] {
  if (order === 1) return [...words].reverse();
  if (order !== 2) return [...words];
  return words
    .map((word) => ({ word, rank: rankOf(word) }))
    .sort((a, b) => a.rank - b.rank)
    .map(({ word }) => word);
}

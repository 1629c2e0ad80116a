import { readGameCategories } from "@velmo/content";
import type { CardCategory } from "@velmo/protocol";

let read: ReturnType<typeof readGameCategories> | undefined;

/** The categories with these ids, each once and in this order. */
export function categoriesCalled(ids: readonly string[]): CardCategory[] {
  const categories = (read ??= readGameCategories());
  return [...new Set(ids)]
    .flatMap((asked) => categories.find(({ id }) => id === asked) ?? [])
    .map(({ icon, name, words }) => ({
      icon,
      name,
      words: words.map(({ word, meaning, picture }) => ({
        title: word,
        trans: meaning,
        image: picture && `/pictures/${picture}.svg`,
      })),
    }));
}

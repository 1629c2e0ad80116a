/** In which order a list stands; the place in this list is the order's number. */
export const wordOrders = ["顺序", "倒序", "乱序"] as const;

/** The place of each word in a chosen order, the lowest first. Mixing again gives another mixture. */
export const ranksIn = (order: number, keys: readonly string[], random = Math.random) =>
  new Map(keys.map((key, place) => [key, [place, -place, random()][order]!]));

/** A list that is read anew keeps the order that the learner has chosen: known words stay where they were, new ones come last. */
export function ranksAfter(known: ReadonlyMap<string, number>, keys: readonly string[]) {
  let last = 0;
  for (const rank of known.values()) last = Math.max(last, rank);
  return new Map(keys.map((key) => [key, known.get(key) ?? ++last]));
}

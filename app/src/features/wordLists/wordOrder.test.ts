/*
 * Checks that each order ranks words as promised and survives a changed list.
 */
import { expect, test } from "vitest";
import { ranksAfter, ranksIn } from "./wordOrder";

const inOrder = (ranks: Map<string, number>) =>
  [...ranks]
    .toSorted(([, a], [, b]) => a - b)
    .map(([key]) => key)
    .join("");
const chances = [0.5, 0.1, 0.9];

test.each([
  ["顺序", 0, "abc", "acde"],
  ["倒序", 1, "cba", "cade"],
  ["乱序", 2, "bac", "acde"],
])("%s, also when words go and new ones come", (_, order, before, after) => {
  const chance = [...chances];
  const ranks = ranksIn(order, [..."abc"], () => chance.shift()!);
  expect(inOrder(ranks)).toBe(before);
  // Mixed: a 0.5, b 0.1, c 0.9; b goes, d gets 1.9, e 2.9, hence "acde".
  expect(inOrder(ranksAfter(ranks, [..."dace"]))).toBe(after);
});

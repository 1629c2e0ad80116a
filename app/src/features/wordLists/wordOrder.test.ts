import { expect, test } from "vitest";
import { inOrder, shuffledRanks } from "./wordOrder";

test("a mixed list keeps its order when words come and go", () => {
  const chance = [0.5, 0.1, 0.9];
  const before = shuffledRanks(["a", "b", "c"], undefined, () => chance.shift()!);
  const show = (words: string[], ranks: Map<string, number>) => inOrder(words, 2, (word) => ranks.get(word)!).join("");
  expect(show(["a", "b", "c"], before)).toBe("bac");
  expect(show(["d", "a", "c", "e"], shuffledRanks(["d", "a", "c", "e"], before))).toBe("acde");
});

test("backwards and as the book has it", () => {
  expect(inOrder([1, 2, 3], 1, Number)).toEqual([3, 2, 1]);
  expect(inOrder([2, 1, 3], 0, Number)).toEqual([2, 1, 3]);
});

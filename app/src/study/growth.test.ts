import { expect, test } from "vitest";
import { fullGrown, grownBy, growthOf } from "./growth";

test.each([
  ["a word that she never learned is still a seed", { studyType: 0, known: 0 }, 0],
  ["each time that she knows it, it grows", { studyType: 0, known: 3 }, 3],
  ["after its last review it flowers, and goes on doing so", { studyType: 0, known: 12 }, fullGrown],
  ["what she calls 不熟 has one leaf, however often she knew it", { studyType: 1, known: 6 }, 1],
  ["what she calls 很熟 flowers at once", { studyType: 2, known: 0 }, fullGrown],
])("%s", (_, word, growth) => expect(growthOf(word)).toBe(growth));

test("a flower stays one", () => expect(grownBy(fullGrown)).toBe(fullGrown));

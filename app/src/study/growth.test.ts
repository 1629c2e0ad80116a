import { expect, test } from "vitest";
import { fullGrown, grownBy, growthOf } from "./growth";

test.each([
  ["a word that she never learned is still a seed", { studyType: 0, repetition: 0 }, 0],
  ["each time that she learns it, it grows", { studyType: 0, repetition: 3 }, 3],
  ["a mistake counts as learning, but lets nothing grow", { studyType: 0, repetition: 3, studyFlag: -1 }, 2],
  ["after its last review it flowers, and goes on doing so", { studyType: 0, repetition: 12 }, fullGrown],
  ["what she calls 不熟 has one leaf, however often she learned it", { studyType: 1, repetition: 6 }, 1],
  ["what she calls 很熟 flowers at once", { studyType: 2, repetition: 0 }, fullGrown],
])("%s", (_, word, growth) => expect(growthOf(word)).toBe(growth));

test("a flower stays one", () => expect(grownBy(fullGrown)).toBe(fullGrown));

import { expect, test } from "vitest";
import { damageOf, fewestAnswers } from "./battle.ts";

test("quick answers hit harder and harder", () => expect([1, 2, 3, 4].map(damageOf)).toEqual([1, 2, 6, 8]));

test.each([
  [1, 2],
  [3, 3],
  [4, 3],
  [24, 7],
])("a monster of level %i takes %i answers at least", (level, answers) => expect(fewestAnswers(level)).toBe(answers));

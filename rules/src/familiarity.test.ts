/*
 * Checks that stepOf ranks by place in the list, not by code.
 */
import { expect, test } from "vitest";
import { stepOf } from "./familiarity.ts";

// Code 0 isn't listed and gives -1.
test.each([
  ["较熟 is below 很熟, though 4 is more than 2", 4, 2],
  ["an unmarked word is below every step", 0, 1],
])("%s", (_, lower, higher) => expect(stepOf(lower)).toBeLessThan(stepOf(higher)));

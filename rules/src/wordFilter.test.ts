/*
 * Checks each filter against the same five words, which differ in their mark, repetitions and
 * flag.
 */
import { expect, test } from "vitest";
import { passesFilter, wordFilters } from "./wordFilter.ts";

/**
 * The known word also has repetitions and the flag -1, so it shows that its mark keeps it out of
 * "learned" and "wrong".
 */
const words = {
  fresh: { studyType: 0, repetition: 0, studyFlag: 0 },
  learned: { studyType: 0, repetition: 2, studyFlag: 0 },
  wrong: { studyType: 1, repetition: 1, studyFlag: -1 },
  known: { studyType: 2, repetition: 3, studyFlag: -1 },
  halfKnown: { studyType: 3, repetition: 0, studyFlag: 0 },
};

// Names are expected in the order in which words lists them.
test.each([
  ["all", ["fresh", "learned", "wrong", "known", "halfKnown"]],
  ["notLearned", ["fresh", "halfKnown"]],
  ["learned", ["learned", "wrong"]],
  ["known", ["known"]],
  ["notKnown", ["fresh", "learned", "wrong", "halfKnown"]],
  ["wrong", ["wrong"]],
  ["unfamiliar", ["wrong"]],
  ["halfFamiliar", ["halfKnown"]],
  ["ratherFamiliar", []],
] as const)("%s", (filter, shown) => {
  expect(
    Object.entries(words).flatMap(([name, word]) => (passesFilter(word, wordFilters[filter]) ? [name] : [])),
  ).toEqual(shown);
});

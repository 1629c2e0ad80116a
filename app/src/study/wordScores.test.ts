/*
 * Matches printed sentences with made-up scores through `scoredParts`, and reads the scores back
 * in the order of the line, whatever pieces a word was cut into.
 */
import { printedWords } from "@velmo/rules";
import { expect, test } from "vitest";
import type { ScoredWordDetail } from "./score";
import { scoredParts } from "./wordScores";

/**
 * A word's score is its own place, so an expected 2 means the third scored word, and a wrong match
 * shows as a wrong number.
 */
const scored = (words: string) =>
  words.split(" ").map((spell, place): ScoredWordDetail => ({
    newPhonics: [...spell].map((letter) => ({ spell: letter, phonic: letter, color: "" })),
    start: place,
    end: place + 1,
    score: place,
  }));

test.each([
  ["punctuation doesn't hide a word", "“Wash,” she said.", "wash she said", [0, 1, 2]],
  ["of two equal words each has its own score", "The cat saw the dog.", "the cat saw the dog", [0, 1, 2, 3, 4]],
  ["a word that the scorer left out has none", "I have 3 cats.", "i have cats", [0, 1, undefined, 2]],
  ["a dash has none", "Yes - no", "yes no", [0, 1]],
  ["a word of two is scored twice", "I’m forty-two.", "i'm forty two", [0, 1, 2]],
])("%s", (_, sentence, words, scores) =>
  expect(
    scoredParts(printedWords(sentence), scored(words)).flatMap((parts) => parts.map(({ known }) => known?.score)),
  ).toEqual(scores),
);

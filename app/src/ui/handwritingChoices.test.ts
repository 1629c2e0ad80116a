/*
 * Runs lists of guesses through `choicesOf` and compares the whole result in order. A row that
 * expects one entry stands for a reading taken without a question, several entries for a question,
 * and none for nothing to offer.
 */
import { expect, test } from "vitest";
import { choicesOf } from "./handwritingChoices";

/**
 * `shape` stays 0 unless a row is about the ink alone favouring another text.
 */
const guess = (text: string, score: number, shape = 0) => ({ text, score, shape });

// In the "cat" row the three likeliest are kept and "cat" takes the place of "cit", the last of
// them. In the "friend" row 3 exceeds the best guess's 0 by more than 1, so both are offered.
test.each([
  [
    "a clear reading stands, right or wrong",
    "brushing",
    [guess("brashing", 0.9), guess("brasking", 0.05)],
    ["brashing"],
  ],
  [
    "the right word among the guesses is asked about",
    "brushing",
    [guess("brashing", 0.9), guess("brushing", 0.05)],
    ["brashing", "brushing"],
  ],
  [
    "the right word is offered however far behind it is",
    "cat",
    [guess("cot", 0.4), guess("cut", 0.3), guess("cit", 0.1), guess("cat", 0.05)],
    ["cot", "cut", "cat"],
  ],
  ["an unsure reading is asked about", "cat", [guess("cot", 0.4), guess("cut", 0.3)], ["cot", "cut"]],
  ["the first letters of the word are right too", "breakfast", [guess("break", 0.9), guess("breah", 0.1)], ["break"]],
  [
    "small and capital letters are the same shape",
    "Wash",
    [guess("wash", 0.4), guess("WASH", 0.3), guess("wush", 0.1)],
    ["Wash"],
  ],
  ["an apostrophe too small to be seen is no mistake", "don't", [guess("dont", 0.9)], ["don't"]],
  ["nothing was read", "cat", [], []],
  [
    "a misspelling that habit would put right is asked about",
    "friend",
    [guess("friend", 0.8), guess("freind", 0.15, 3)],
    ["friend", "freind"],
  ],
])("%s", (_, expected, guesses, choices) => expect(choicesOf(guesses, expected)).toEqual(choices));

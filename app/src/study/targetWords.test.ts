/*
 * Checks which entries `cleanTargetWords` keeps: repeats are found after trimming and whatever
 * their case, and an entry with one unfit character is dropped whole, not mended.
 */
import { expect, test } from "vitest";
import { cleanTargetWords } from "./targetWords";

test.each([
  [
    "a word that comes again in capitals stays as it was first",
    ["Apple", { word: " apple " }, "ice-cream"],
    ["Apple", "ice-cream"],
  ],
  [
    "digits, dots and curly apostrophes make no word to talk about",
    ["3d", "e.g.", "rock’n’roll", "rock'n'roll"],
    ["rock'n'roll"],
  ],
  ["sixty letters are a word, sixty-one aren't", ["a".repeat(60), "b".repeat(61)], ["a".repeat(60)]],
])("%s", (_, list, words) => expect(cleanTargetWords(list)).toEqual(words));

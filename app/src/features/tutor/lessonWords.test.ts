import { expect, test } from "vitest";
import { splitWordList, wordsInLesson } from "./lessonWords";

test("words are separated as either keyboard does it", () => {
  expect(splitWordList("a, b，c、d; e；f\n\ng ,")).toEqual(["a", "b", "c", "d", "e", "f", "g"]);
  expect(splitWordList(" ，;\n")).toEqual([]);
});

test.each([
  ["a hyphen ends a word", "well", "A well-known cat.", true],
  ["an apostrophe doesn't", "can", "I can't.", false],
  ["nor does a letter", "art", "It started.", false],
  ["a phrase runs on over the line", "give up", "Never give\n up!", true],
  ["curly marks are the same", "don't", "Don’t go.", true],
  ["signs mean themselves", "a.m", "a cam", false],
])("%s", (_, word, lesson, isThere) => expect(wordsInLesson([word], lesson)).toEqual(isThere ? [word] : []));

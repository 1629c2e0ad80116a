/*
 * Checks how a sentence is cut into printed words, first by their texts, then with their places
 * and tokens.
 */
import { expect, test } from "vitest";
import { printedWords } from "./printedWords.ts";

// A dash parts words only if a letter follows, directly or behind an opening mark, so "1–2" stays
// whole.
test.each([
  ["marks stay with their word", "“Well,” she said.", "“Well,”|she|said."],
  ["so do those that stand alone", "'Well-done (Ben) !' he said.", "'Well-done|(Ben)!'|he|said."],
  ["a dash between blanks keeps them", "- Yes - no", "- Yes -|no"],
  ["a dash without blanks parts two words", "the ants—and “he/she”--said", "the|ants—|and|“he/|she”--|said"],
  ["figures stay whole", "It's 3.5 km, 10:30 or 1–2 o'clock…", "It's|3.5|km,|10:30|or|1–2|o'clock…"],
  ["blanks of a careless hand", "Do n't go , Tom 's here !", "Don't|go,|Tom's|here!"],
  ["marks that come first", "… and ( maybe ) not", "… and|(maybe)|not"],
  ["marks alone", "… !", "…!"],
  ["nothing", "  ", ""],
])("%s", (_, sentence, words) =>
  expect(
    printedWords(sentence)
      .map(({ text }) => text)
      .join("|"),
  ).toBe(words),
);

test("a word knows its place, itself without marks, and what the analysis says of it", () => {
  // "[?]" isn't in the sentence: it is skipped without moving the search on, so "ever" is still
  // found, 12 characters after the comma. The second "we won't" has no tokens left to take.
  const tokens = ["“", "We", "wo", "n't", ",", "[?]", "ever", "."].map((text) => ({ text }));
  const sentence = "  \"We won’t,\n  we won't ever.";
  expect(
    printedWords(sentence, tokens).map(({ word, start, end, tokens: own }) => [
      word,
      sentence.slice(start, end),
      own.map(({ text }) => text).join("+"),
    ]),
  ).toEqual([
    ["We", '"We', "“+We"],
    ["won't", "won’t,", "wo+n't+,"],
    ["we", "we", ""],
    ["won't", "won't", ""],
    ["ever", "ever.", "ever+."],
  ]);
});

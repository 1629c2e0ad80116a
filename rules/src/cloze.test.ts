/*
 * Checks which parts of a sentence become the gap, whether the search finds them or a prepared
 * record names them. Most cases go through gapsIn, which calls findClozeTargets and joins the gap
 * texts with "|", so "" stands for no gap. The later cases alter a record that clozeSpecOf built
 * for the same sentence.
 */
import { expect, test } from "vitest";
import { clozeSpecOf, findClozeTargets } from "./cloze.ts";

/**
 * The texts are read from the returned detail, so a wrong index fails here as well as a wrong
 * span.
 */
const gapsIn = (sentence: string, word: string, options = {}, detail: { text: string; lemma?: string }[] = []) => {
  const result = findClozeTargets(detail, sentence, word, options);
  return result.targetIndexes.map((index) => result.detail[index]!.text).join("|");
};

// Blanks in the word match any run of blanks, so "ice\ncream" fits, while "ice\ncreams" fails
// because a letter follows. For "run" no exact form stands in the sentence; the listed ones give
// "ran" and "runs", and two different answers leave no gap.
test.each([
  ["the word itself", "She likes a big red apple.", "apple", {}, "apple"],
  ["every place where it stands", "A cat is a cat.", "cat", {}, "cat|cat"],
  ["not inside a longer word", "Look in the catalogue.", "cat", {}, ""],
  ["not before a hyphen", "He is a well-known man.", "well", {}, ""],
  ["before a shortened word", "She doesn't like it.", "does", {}, "does"],
  ["before a curly apostrophe", "I’m here.", "I", {}, "I"],
  ["a phrase across a line break", "Two ice\ncreams and one ice\ncream.", "ice cream", {}, "ice\ncream"],
  ["a form that the record lists", "We went home.", "go", { exchange: '["过去式：went"]' }, "went"],
  [
    "no gap for two different forms",
    "He ran and she runs.",
    "run",
    { exchange: ["过去式:ran", "第三人称单数:runs"] },
    "",
  ],
  ["no gap without a letter", "1 + 1 = 2", "1", {}, ""],
])("a gap is found: %s", (_, sentence, word, options, expected) => {
  expect(gapsIn(sentence, word, options)).toBe(expected);
});

test("a token's base form leads to the word", () => {
  expect(gapsIn("The mice slept.", "mouse", {}, [{ text: "mice", lemma: "mouse" }])).toBe("mice");
});

test("around the gap the sentence keeps its words and joins", () => {
  // The gap takes 4 to 8 out of the printed word "doesn't"; the rest, 8 to 11, follows an "s"
  // without a blank, hence its merge.
  expect(findClozeTargets([], "She doesn't like it.", "does", { headword: "do" })).toEqual({
    detail: [
      { text: "She", lemma: "She", merge: false },
      { text: "does", lemma: "do", merge: false },
      { text: "n't", lemma: "n't", merge: true },
      { text: "like", lemma: "like", merge: false },
      { text: "it.", lemma: "it.", merge: false },
    ],
    targetIndexes: [1],
  });
});

const sentence = "The dog saw a dog.";
/**
 * Its spans are 4–7 and 14–17.
 */
const sound = clozeSpecOf([], sentence, "dog", "dog", []);
// A ready record replaces the search: with its first span gone, one "dog" is left. A broken one
// isn't searched again, or these cases would give "dog|dog".
test.each([
  ["a sound record decides alone", { ...sound, spans: sound.spans.slice(1) }, "dog"],
  ["a record of another sentence gives none", { ...sound, text: "The dog saw a dog" }, ""],
  ["spans out of order give none", { ...sound, spans: sound.spans.toReversed() }, ""],
  ["a span that holds something else gives none", { ...sound, spans: [{ start: 0, end: 3, answer: "dog" }] }, ""],
  ["a span beyond the end gives none", { ...sound, spans: [{ start: 14, end: 40, answer: "dog." }] }, ""],
  ["an unavailable record holds", { ...sound, status: "unavailable", spans: [] }, ""],
])("%s", (_, cloze, expected) => {
  expect(gapsIn(sentence, "dog", { cloze })).toBe(expected);
});

// The search runs again only if each place of the word has such an ending behind it.
test("an unavailable record is set aside when the word stands only before n't", () => {
  const text = "It doesn't rain.";
  expect(
    gapsIn(text, "does", { cloze: { version: 1, status: "unavailable", text, spans: [], answer: "", headword: "do" } }),
  ).toBe("does");
});

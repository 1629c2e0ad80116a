/*
 * Checks the order in which a word's stored sentences and the learner's own come out, and that
 * examples filed under a word's id land on that word. The table cases share one stored text and
 * compare sentences only, not meanings.
 */
import { expect, test } from "vitest";
import { attachPersonalExamples } from "../core/calls/personalExamples";
import { orderExampleSentences } from "./examples";

/**
 * The blank second entry is dropped while parsing, so just two of these three turn up in the
 * expected lists.
 */
const stored = JSON.stringify([
  { sentence: "I read a book." },
  { sentence: " " },
  { sentence: "Books help.", meaning: "书有用。" },
]);
const own = { customId: "c1", sentence: "My book is red.", meaning: "我的书是红色的。" };

// In the second case the favourite is found by its `customId` and moved to the front, so it isn't
// listed twice.
test.each([
  [
    "the word's own sentences, then the learner's",
    { custom: [own], preferred: null },
    ["I read a book.", "Books help.", "My book is red."],
  ],
  ["her favourite first", { custom: [own], preferred: own }, ["My book is red.", "I read a book.", "Books help."]],
  [
    "blanks around it don't matter",
    { preferred: { sentence: " Books help. ", meaning: "书有用。 " } },
    ["Books help.", "I read a book."],
  ],
  [
    "one that is in neither list too",
    { preferred: { sentence: "New!", meaning: "" } },
    ["New!", "I read a book.", "Books help."],
  ],
])("%s", (_, personal, expected) =>
  expect(orderExampleSentences(stored, personal).map(({ sentence }) => sentence)).toEqual(expected),
);

test("what can't be read counts as no sentence", () => expect(orderExampleSentences("{")).toEqual([]));

// Word 1 has no entry in the map and must come out without examples.
test("each word of a reply gets the examples written for it", () => {
  const personal = { custom: [own], preferred: null };
  const reply = attachPersonalExamples({ list: [{ id: 1 }, { id: 2 }], personalExamplesByWordId: { 2: personal } });
  expect(reply.list).toEqual([{ id: 1 }, { id: 2, personalExamples: personal }]);
});

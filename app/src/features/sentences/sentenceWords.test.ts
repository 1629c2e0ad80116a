/*
 * Pins down how picked words become a query, how sentences are grouped under page tabs, and how a
 * book is searched.
 */
import { expect, test } from "vitest";
import { pageTabs, searchBookSentences, wordQuery } from "./sentenceWords";

// Places count from 0 and are sorted first: 3 and 2 give "like it", while 1 and 3 skip "like" and
// get the dots.
test.each([
  ["words side by side", [3, 2], "like it"],
  ["words with others between them", [1, 3], "don't ... it"],
  ["nothing picked", [], ""],
])("%s are looked up together", (_, places, query) =>
  expect(wordQuery({ english: "I don’t like it." }, new Set(places))).toBe(query),
);

test("a textbook's pages stand once each, where they begin", () => {
  // The first has no label and gets no tab; "page3" falls together with "Page 3".
  const sentences = [{}, { page: 3 }, { title: "page3" }, { title: "第 4 页" }, { title: "The Slow Turtle", page: 12 }];
  expect(pageTabs(sentences)).toEqual([
    { label: "Page 3", place: 1 },
    { label: "第 4 页", place: 3 },
    { label: "Page 12", place: 4 },
  ]);
});

test("a sentence is found by its English or its Chinese, whatever its markup and blanks", () => {
  const sentences = [
    { enContent: "Wash  your <b>face</b>.", meaning: "洗脸。" },
    { enContent: "Comb your hair.", meaning: "梳头。" },
  ];
  const found = (query: string) => searchBookSentences(sentences, query).map(({ place }) => place);
  expect([found("YOUR face"), found("梳头"), found("your"), found("  ")]).toEqual([[0], [1], [0, 1], []]);
});

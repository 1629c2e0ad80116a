import { expect, test } from "vitest";
import { joinedWords, pageTabs, searchBookSentences, tokensOf, wordQuery } from "./sentenceWords";

const tokens = ["I", "do", "n't", "like", "it", "."].map((text) => ({ text, merge: /^(n't|\.)$/.test(text) }));

test("signs keep to the word before them, and what nobody has taken apart is cut at its blanks", () => {
  const shown = joinedWords(tokens).map((word) => word.map(({ token }) => token.text).join(""));
  expect(shown).toEqual(["I", "don't", "like", "it."]);
  expect(tokensOf({ enContent: " <b>Two</b>  words ", detail: [] }).map(({ text }) => text)).toEqual(["Two", "words"]);
});

test.each([
  ["words side by side", [4, 3], "like it"],
  ["words with others between them", [1, 3], "do ... like"],
  ["nothing picked", [], ""],
])("%s are looked up together", (_, places, query) => expect(wordQuery(tokens, new Set(places))).toBe(query));

test("a textbook's pages stand once each, where they begin", () => {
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

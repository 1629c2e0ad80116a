/*
 * Checks which words of a sentence become gaps at each level. Groups are turned into one readable
 * line, so a row shows asked, printed and merged words together.
 */
import { expect, test } from "vitest";
import { hasGap, sentenceGroups } from "./sentence";

/**
 * When the sentence equals sentenceWord, as in the "ice cream" row, sentenceGroups asks every word
 * and ignores the level.
 */
const ask = (enContent: string, word: string, level?: number, sentenceWord = word) =>
  sentenceGroups(
    { word, shitai: ["过去式:went"], sentence: { enContent, cnContent: "", detail: [], word: sentenceWord } },
    level,
  );
/**
 * Brackets mark an asked group, a plus one that is written against the word before it.
 */
const shown = (groups: ReturnType<typeof ask>) =>
  groups.map((group) => (group.merge ? "+" : "") + (group.isShow ? group.name : `[${group.name}]`)).join(" ");

test.each([
  ["the practised word alone", "She doesn't like it.", "does", 1, "She [does] +n't like it."],
  ["and the first other word", "Yes, she does.", "does", 2, "[Yes,] she [does] +."],
  ["and two", "Yes, she does.", "does", 3, "[Yes,] [she] [does] +."],
  ["everything", "Yes, she does.", "does", 4, "[Yes,] [she] [does] [+.]"],
  ["a word in the form that the sentence uses", "We went home.", "go", 1, "We [went] home."],
  ["a word without a sentence", "ice cream", "ice cream", 1, "[ice] [cream]"],
])("asks for %s", (_, sentence, word, level, groups) =>
  expect(shown(ask(sentence, word, level))).toBe(groups.replace("[+.]", "+[.]")),
);

test("a sentence without the word has no gap, at any level", () =>
  expect(hasGap(ask("It rains.", "sun", 4))).toBe(false));

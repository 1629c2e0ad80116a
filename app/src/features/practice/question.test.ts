/*
 * Checks how raw details become questions that can be asked: which gaps stop them with a message,
 * which are just left empty, how fetched questions are kept, and how one line of meaning is found.
 */
import type { QuestionDetail } from "@velmo/protocol";
import { expect, test } from "vitest";
import { createQuestionDetails, flattenMeaning, getWordMeaning, validateQuestionDetail } from "./question";

/**
 * Each argument becomes the raw `right` of one option, counted from 0: options(false, true) makes
 * option 1 right, with 意思 1 as its meaning.
 */
const options = (...right: unknown[]) =>
  JSON.stringify(right.map((is, id) => ({ id, word: `word ${id}`, trans: `意思 ${id}`, right: is })));
const detail = (fields: object) => ({ wordId: 7, id: 7, word: "cake", ...fields }) as QuestionDetail;
const entry = { wordId: 7, word: "cake" };

// Both true and 1 count as right, so that row has two right options. The "1" row has its right one
// and fails for having fewer than two options.
test.each([
  ["no detail", null, [], "题目详情暂时不可用，请重试"],
  ["another word's detail", detail({ wordId: 8 }), [], "题目详情不匹配，请重试"],
  ["no word", detail({ word: " " }), [], "题目缺少单词，请重试"],
  ["two right options", detail({ compare: options(true, 1, false) }), ["options"], "本题选项数据不完整，请重试"],
  ["one option", detail({ compare: options("1") }), ["options"], "本题选项数据不完整，请重试"],
  ["no sentence", detail({ sentence: "" }), ["sentence"], "本题缺少例句，请重试"],
] as const)("%s can't be asked", (_, given, needs, message) =>
  expect(() => validateQuestionDetail(given, entry, needs)).toThrow(message),
);

test("what can't be read or used is left out", () => {
  // "cake" has letters 0 to 3, so the phonics entry at position 4 is expected to go. Nothing is
  // needed here, so broken options and a missing sentence don't throw.
  const question = validateQuestionDetail(
    detail({ trans: "plain", phonics: '[{"v":0,"position":[0]},{"v":1,"position":[4]}]', compare: "{", splitWord: "" }),
    { ...entry, collect: 1 },
    [],
  );
  expect(question).toMatchObject({
    trans: [],
    phonics: [{ position: [0] }],
    compare: [],
    splitWord: "cake",
    collect: 1,
    sentence: { enContent: "", detail: [] },
  });
});

test("a word is asked for once, the five used last stay, and a failure is forgotten", async () => {
  const asked: number[] = [];
  let broken = false;
  const details = createQuestionDetails((wordId) => {
    asked.push(wordId);
    return broken
      ? Promise.reject(new Error("offline"))
      : Promise.resolve(validateQuestionDetail(detail({ wordId }), { wordId, word: "" }, []));
  });
  await Promise.all([details.get(1), details.get(1)]);
  // Asking for 1 again makes it recent, so 6 pushes out 2 instead: below, 1 needs no new request
  // and 2 does.
  for (const id of [2, 3, 4, 5, 1, 6]) await details.get(id);
  expect(asked).toEqual([1, 2, 3, 4, 5, 6]);
  await details.get(1);
  await details.get(2);
  expect(asked).toEqual([1, 2, 3, 4, 5, 6, 2]);

  broken = true;
  await expect(details.get(9)).rejects.toThrow("offline");
  broken = false;
  await expect(details.get(9)).resolves.toMatchObject({ wordId: 9 });
});

test.each([
  ['["雷","雷声"]', "雷；雷声"],
  ["<b>雷</b>", "雷"],
  ["null", ""],
  ['{"cn":"雷"}', "雷"],
  ["[broken", ""],
])("%s reads as %s", (value, meaning) => expect(flattenMeaning(value)).toBe(meaning));

test("a word without a meaning of its own takes the right option's", () => {
  expect(getWordMeaning({ trans: "[]", compare: options(false, true) })).toBe("意思 1");
});

/*
 * Checks which stages a practice and the learner's switches give, and which star the first answers
 * to the counted stages earn.
 */
import { expect, test } from "vitest";
import { countedStages, firstStudyConfig, planStages, starOf } from "./studyPlan";

const off = { study: false, record: false, pick: false, split: false, spell: false, word: false, sentence: false };
const all = ["学习", "发音", "选义", "拆分", "自拼", "默写", "句默"];

// `firstStudyConfig` has every switch on, so her own plan starts from `off`; 学习 precedes 默写
// whatever the order of the keys.
test.each([
  ["spelling alone", "spellingTest", {}, ["默写"]],
  ["her own plan", "learnAndPractise", { ...off, word: true, study: true }, ["学习", "默写"]],
  ["her own plan with nothing left in it", "learnAndPractise", off, all],
  ["every stage, whatever her plan says", undefined, off, all],
] as const)("%s", (_, practice, config, stages) =>
  expect(planStages(practice, { ...firstStudyConfig, ...config })).toEqual(stages),
);

// Only 选义 and 默写 count here: one right answer is half of two, enough for 3, and a wrong 句默 changes
// nothing.
test.each([
  ["untouched", {}, undefined],
  ["only read aloud", { 发音: true }, undefined],
  ["a single stage wrong", { 选义: false }, 1],
  ["one of two right", { 选义: true, 默写: false }, 2],
  ["all right", { 选义: true, 默写: true }, 3],
  ["all right, learned where nobody can speak", { 选义: true, 默写: true, 句默: false }, 3],
  ["one right, the other left out", { 选义: true }, 3],
  ["one wrong, the other left out", { 选义: false }, 1],
])("the star of a word: %s", (_, answers, star) =>
  expect(starOf(answers, countedStages(["学习", "发音", "选义", "默写", "句默"]))).toBe(star),
);

test("one right exercise of many doesn't make a word known", () => {
  // Four of the seven stages count, so one right answer is below half and two just reach it.
  const counted = countedStages(planStages(undefined, firstStudyConfig));
  expect(starOf({ 选义: true }, counted)).toBeUndefined();
  expect(starOf({ 选义: true, 默写: true }, counted)).toBe(3);
});

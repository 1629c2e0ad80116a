/*
 * Checks how the options of a question are built and what a tap on one of them yields. The options
 * are drawn at random, so the tests either repeat the draw many times or look up where the right
 * option has landed.
 */
import { expect, test } from "vitest";
import { buildChoiceOptions, tapOption, type Choice } from "./choice";

const compare = [
  { id: 1, word: "thunder", trans: "雷", right: true },
  { id: 2, word: "lightning", trans: "闪电", right: false },
  { id: 3, word: "storm", trans: "暴风雨", right: false },
  { id: 4, word: "cloud", trans: "云", right: false },
  { id: 5, word: "rain", trans: "雨", right: false },
];
/**
 * Enough draws for each outcome to turn up. If the right option is equally likely in all four
 * places, 都不对 is the answer in about one question of eight, some 25 of 200.
 */
const runs = Array.from({ length: 200 });

test("every question has one right answer, also when the right meaning gives way to 都不对", () => {
  const questions = runs.map(() => buildChoiceOptions(compare, { count: 4, asks: "meaning" }));
  for (const options of questions) {
    expect(options).toHaveLength(4);
    expect(options.filter((option) => option.isRightAnswer).map((option) => option.word)).toEqual(["thunder"]);
    const readable = options.some((option) => option.showTitle === "雷");
    const none = options.find((option) => option.showTitle === "都不对");
    // 都不对 must be right exactly when 雷 can't be read anywhere. A question without it counts as
    // false here.
    expect(none?.isRightAnswer ?? false).toBe(!readable);
  }
  // Undefined stands for a question in which 都不对 doesn't appear.
  const answers = questions.map((options) => options.find((option) => option.showTitle === "都不对")?.isRightAnswer);
  expect(new Set(answers)).toEqual(new Set([true, false, undefined]));
});

test.each([
  ["three options", { count: 3, asks: "meaning" }, compare],
  ["a question with two options only", { count: 4, asks: "meaning" }, compare.slice(0, 2)],
  ["English options", { count: 4, asks: "word" }, compare],
] as const)("%s never hold 都不对", (_, rules, given) => {
  // The first two cases have no fourth option to replace; the third has one, but asks for words.
  const titles = runs.flatMap(() => buildChoiceOptions(given, rules).map((option) => option.showTitle));
  expect(titles).not.toContain("都不对");
});

test("an option that means the same as the right one isn't offered as a wrong one", () => {
  const twins = [...compare.slice(0, 2), { id: 6, word: "thunderclap", trans: "雷", right: false }];
  // One draw will do, because the twin is dropped before anything is picked at random.
  expect(buildChoiceOptions(twins, { count: 4, asks: "word" }).map((option) => option.word)).not.toContain(
    "thunderclap",
  );
});

test("only the first answer scores; a second tap on an option looks its word up", () => {
  const scores = { right: 3, wrong: 0 };
  let choice: Choice = { answered: false, options: buildChoiceOptions(compare, { count: 3, asks: "word" }) };
  const right = choice.options.findIndex((option) => option.isRightAnswer);
  // Any place but the right one: 1 if the right option is first, otherwise 0.
  const wrong = right === 0 ? 1 : 0;

  const first = tapOption(choice, wrong, scores);
  expect(first).toMatchObject({
    right: false,
    score: 0,
    attempt: { correct: false, answer: choice.options[wrong]!.word, expected: "thunder" },
  });
  choice = first.choice;
  // This goes on from the choice that the first tap returned, where the option is checked.
  const again = tapOption(choice, wrong, scores);
  expect(again).toMatchObject({ lookUp: choice.options[wrong]!.word });
  expect(again).not.toHaveProperty("attempt");
  expect(again).not.toHaveProperty("score");
  // A first tap on another option is still an attempt, but the question has been answered, so it
  // brings no score.
  const later = tapOption(choice, right, scores);
  expect(later).toMatchObject({ right: true, attempt: { correct: true } });
  expect(later).not.toHaveProperty("score");
});

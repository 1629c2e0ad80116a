import { expect, test } from "vitest";
import { normalizeChoiceCount, pickChoiceOptions } from "./choiceOptions.ts";

test.each([
  [2, 2],
  ["3", 3],
  [1, 4],
  [5, 4],
  [2.5, 4],
  [null, 4],
  ["many", 4],
])("%s options asked for: %i shown", (asked, shown) => expect(normalizeChoiceCount(asked)).toBe(shown));

test("a question always holds its right answer once, and no two options that look alike", () => {
  const options = ["apple", "pear", "fig", "fig", "pear", "apple"];
  for (let i = 0; i < 50; i++) {
    const shown = pickChoiceOptions(options, 3, (option) => option === "apple");
    expect([...shown].sort()).toEqual(["apple", "fig", "pear"]);
  }
});

test("options that are records are told apart by what they show", () => {
  const same = { word: "lead", showTitle: "铅", id: 1 };
  const shown = pickChoiceOptions([same, { ...same, id: 2 }, { word: "lead", showTitle: "带领" }], 4);
  expect(shown).toHaveLength(2);
});

/*
 * Pins down which digits are printed for a config, and what choosing a template again leaves
 * alone.
 */
import { expect, test } from "vitest";
import { applyExportTemplate, getExportDetailType, newExportConfig } from "./exportConfig";

// Each change is laid over a new config. There all five fields are on, so "13" shows that template
// 5 drops 2, 4 and 5.
test.each([
  ["everything at first", {}, "12345"],
  ["a review table has words and meanings", { curSetting: 5 }, "13"],
  ["left blank to be filled in", { curSetting: 5, trans: false }, "1"],
  ["cards with only the extras", { curSetting: 4, word: false, phonetic: false, trans: false }, "45"],
])("%s", (_, change, digits) => expect(getExportDetailType({ ...newExportConfig(), ...change })).toBe(digits));

test("the review table keeps the learner's blanks when it is chosen again", () => {
  // Still on template 1 here, so the first call switches to 5 and turns the meanings on; the
  // second finds 5 and returns early.
  const config = { ...newExportConfig(), trans: false };
  applyExportTemplate(config, 5);
  expect(config.trans).toBe(true);
  config.trans = false;
  applyExportTemplate(config, 5);
  expect(config.trans).toBe(false);
});

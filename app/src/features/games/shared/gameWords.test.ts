/*
 * Checks how meanings become one line, how that line is shortened for small cards, where a list of
 * words begins, and how cards with equal meanings are told apart.
 */
import { expect, test } from "vitest";
import { briefMeaning, joinMeanings, meaningLine, toldApart, turnedTo } from "./gameWords";

// "123" is valid JSON but neither a text nor a list, so it gives no meaning.
test.each([
  ["a JSON list", '[" 灯塔 ","","导航灯"]', "灯塔；导航灯"],
  ["plain text", " 灯塔 ", "灯塔"],
  ["a number", "123", ""],
  ["nothing", "null", ""],
  ["broken JSON", '{"灯塔', ""],
  ["an object", '{"n":"灯塔"}', ""],
])("the meaning of %s", (_, value, line) => expect(joinMeanings(value)).toBe(line));

test("the short setting cuts the dictionary's meaning, never the learner's own", () => {
  const record = { trans: "", wordExplain: '["光；灯"]' };
  expect(meaningLine(record, true)).toBe("光");
  expect(meaningLine({ ...record, trans: '["我的；灯"]' }, true)).toBe("我的；灯");
});

// With room for 8, "轻的；明亮的" has 6 characters, and "浅色的" would make 9 even without its separator.
test.each([
  ["n. 鲸；鲸鱼", "鲸；鲸鱼"],
  ["v. 做（和 he、she、it 连用）；aux. （帮 he、she、it 提问、说“不”）", "做"],
  ["adj. 轻的；明亮的；浅色的", "轻的；明亮的"],
  ["（你、我们）", "（你、我们）"],
  ["int. 欢迎；v. 欢迎", "欢迎"],
])("%s on a small tile", (meaning, brief) => expect(briefMeaning(meaning)).toBe(brief));

test("a list begins where the learner was, and one that is too short where it always does", () => {
  expect(turnedTo([1, 2, 3, 4], 2)).toEqual([3, 4, 1, 2]);
  // Nothing stands from place 7 on, so the part before it is the whole list.
  expect(turnedTo([1, 2], 7)).toEqual([1, 2]);
});

test("of two cards that say the same, each says whose it is", () => {
  const [big, tea, large] = [
    { word: "big", meaning: "大的" },
    { word: "tea", meaning: "茶" },
    { word: "large", meaning: "大的" },
  ];
  expect(toldApart([big, tea, large])).toEqual(["大的（b…g）", "茶", "大的（l…e）"]);
});

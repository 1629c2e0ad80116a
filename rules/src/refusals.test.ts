/*
 * Checks that a refusal is known by its whole sentence, with digits where the number goes.
 */
import { expect, test } from "vitest";
import { numberIn, refusal, saysRefusal } from "./refusals.ts";

// "金币不足" opens the coinsMissing sentence but lacks its number and ending.
test.each([
  ["with its number", refusal("coinsMissing", 38), true],
  ["as one of several", refusal("boxChanged"), true],
  ["not by half of its words", "金币不足", false],
  ["not when another is asked for", refusal("boxEmpty"), false],
  ["not in a failure", "网络异常❌︎", false],
])("a refusal is recognised %s", (_, text, isIt) => expect(saysRefusal(text, "boxChanged", "coinsMissing")).toBe(isIt));

test("the app reads how long to wait for another code", () => {
  expect(numberIn(refusal("codeSent", 42), "codeSent")).toBe(42);
  expect(numberIn("手机号有误", "codeSent")).toBeUndefined();
});

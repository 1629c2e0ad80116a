/*
 * Checks that a refused call keeps its own message, while a programmer's error gives way to the
 * fallback and goes to `hearMistake`.
 */
import { expect, test, vi } from "vitest";
import { ApiError } from "./ApiError";
import { noteMistake, sentenceOf } from "./mistakes";
import { setWays } from "./ways";

test("a learner reads why a call failed, never a programmer's error, and that one is heard", () => {
  const hearMistake = vi.fn();
  setWays({ hearMistake });
  const refused = new ApiError(4000, "金币不足");
  const ours = new TypeError("Cannot read properties of undefined (reading 'coins')");
  expect([refused, ours].map((error) => sentenceOf(error, "没有买成"))).toEqual(["金币不足", "没有买成"]);
  noteMistake(refused);
  noteMistake(ours);
  // `ours` is heard twice, since `sentenceOf` passes its error through `noteMistake` too.
  expect(hearMistake.mock.calls).toEqual([[ours], [ours]]);
});

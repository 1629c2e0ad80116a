import { expect, test } from "vitest";
import { clampVisibleRect, isTablet, keyboardHeight } from "./visibleRect";

test.each([
  ["nothing known is the whole window", undefined, { left: 0, top: 0, width: 400, height: 800 }],
  [
    "past every edge is cut",
    { left: -20, top: 700, width: 900, height: 300 },
    { left: 0, top: 700, width: 400, height: 100 },
  ],
  ["outside leaves nothing", { top: 900, height: 100 }, { left: 0, top: 800, width: 400, height: 0 }],
  ["no number counts as not said", { top: Number.NaN, height: 500 }, { left: 0, top: 0, width: 400, height: 500 }],
])("the visible rectangle: %s", (_, rect, expected) => expect(clampVisibleRect(400, 800, rect)).toEqual(expected));

test.each([
  ["it takes 300 px", 800, 500, 300],
  ["the browser's own bar comes back", 800, 744, 0],
])("the keyboard: %s", (_, full, height, expected) =>
  expect(keyboardHeight(full, { left: 0, top: 0, width: 400, height })).toBe(expected),
);

test.each([
  [728, 1024, "", true],
  [1024, 728, "", true],
  [727, 1024, "", false],
  [390, 844, "iPad mini", true],
])("a screen of %i by %i %s: tablet %s", (width, height, model, expected) =>
  expect(isTablet(width, height, model)).toBe(expected),
);

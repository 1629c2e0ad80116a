/*
 * Checks the tree of row heights against a plain running sum, after some heights were corrected,
 * and the answers for heights outside the list.
 */
import { expect, test } from "vitest";
import { rowTops } from "./rowTops";

test("finds rows by height and heights by row, also after corrections", () => {
  const heights = Array.from({ length: 1000 }, (_, index) => 50 + ((index * 37) % 90));
  const tops = rowTops(heights.length, (index) => heights[index]!);
  for (const index of [0, 3, 500, 999]) {
    // `rowTops` keeps its own copy of the heights, so `resize` still compares with the old one and
    // returns 40.
    heights[index]! += 40;
    expect(tops.resize(index, heights[index]!)).toBe(40);
  }
  let top = 0;
  for (const [index, height] of heights.entries()) {
    // The first and the last pixel of a row must both lead back to it.
    expect([tops.topOf(index), tops.rowAt(top), tops.rowAt(top + height - 1)]).toEqual([top, index, index]);
    top += height;
  }
  expect(tops.topOf(heights.length)).toBe(top);
});

test.each([
  ["above the list", 3, -20, 0],
  ["below the list", 3, 9999, 2],
  ["in an empty list", 0, 10, 0],
])("%s the nearest row counts", (_, count, y, row) => expect(rowTops(count, () => 10).rowAt(y)).toBe(row));

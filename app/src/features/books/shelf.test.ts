/*
 * Checks the label filter, the label counts and the form of a share code on three books, of which
 * only zja has a label, number 7.
 */
import type { BookRecord } from "@velmo/protocol";
import { expect, test } from "vitest";
import { countShelfLabels, filterShelfBooks, shareCodeIn } from "./shelf";

const books = [
  { id: "zja", bookName: "Exam words" },
  { id: "zjb", bookName: "旅行" },
  { id: "zjc", bookName: "exam two" },
] as BookRecord[];
const assignments = new Map([["zja", { bookId: "zja", labelId: 7, labelName: "考试" }]]);

test.each([
  ["EXAM", "all", ["zja", "zjc"]],
  ["  ", "all", ["zja", "zjb", "zjc"]],
  ["exam", "7", ["zja"]],
  ["", "uncategorized", ["zjb", "zjc"]],
])("searching %j under %s", (search, label, found) =>
  expect(filterShelfBooks(books, search, label, assignments).map(({ id }) => id)).toEqual(found),
);

test("a book without a label counts as uncategorized", () => {
  expect(countShelfLabels(books, assignments)).toEqual({ all: 3, uncategorized: 2, "7": 1 });
});

// Only blanks are taken out before the pattern is tried, so hyphens spoil a code. ABCDEFGHIJKL has
// twelve characters but contains an I, and ABCDEFGH234 is one short.
test.each([
  [" abcd efgh 2345 ", "ABCDEFGH2345"],
  ["ABCD-EFGH-23", undefined],
  ["ABCDEFGHIJKL", undefined],
  ["ABCDEFGH234", undefined],
])("%j as a share code", (typed, code) => expect(shareCodeIn(typed)).toBe(code));

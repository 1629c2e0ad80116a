import { expect, test } from "vitest";
import { lineAt, saidOf, silentAfter } from "./lines";

const timed = (...times: [start: number, end: number][]) => times.map(([start, end]) => ({ start, end }));
const lines = timed([1, 2], [2.1, 4], [6, 7], [6, 8]);

test.each([
  ["before the first line it is the first", 0, 0],
  ["a line begins with its first sound", 2.1, 1],
  ["between two lines it is the one that was said", 5, 1],
  ["of two that begin together the later one", 6.5, 3],
  ["after the last one it stays", 99, 3],
])("%s", (_, seconds, line) => expect(lineAt(lines, seconds)).toBe(line));
test("without lines there is none", () => expect(lineAt([], 3)).toBe(-1));

test.each([
  ["it dies away", 1, 4.3],
  ["but never into the next one", 0, 2.07],
  ["the last one has all the time", 3, 8.3],
])("a line alone: %s", (_, line, seconds) => expect(silentAfter(lines, line)).toBeCloseTo(seconds));

test("the highlighter runs from word to word", () => {
  const line = {
    english: "I know that.",
    words: [
      [0, 1],
      [2, 2],
      [7, 3],
    ] as [number, number][],
    start: 1,
    end: 4,
  };
  expect([0, 1, 1.5, 2, 3, 4, 9].map((now) => Number(saidOf(line, now).toFixed(2)))).toEqual([
    0, 0, 0.08, 0.17, 0.58, 1, 1,
  ]);
  expect(saidOf({ ...line, words: [] }, 2.5)).toBe(0.5); // subtitles know of no words
});

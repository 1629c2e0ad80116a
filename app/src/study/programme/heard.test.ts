import { expect, test } from "vitest";
import { createHeard } from "./heard";

const lines = [1, 2, 3, 4].map((sentenceIndex) => ({
  sentenceIndex,
  start: sentenceIndex * 10,
  end: sentenceIndex * 10 + 5,
}));

test("a line counts when it was played to its end, once, and not for a jump over it", () => {
  const heard = createHeard();
  heard.played(lines, 12);
  expect(heard.news()).toEqual([]);
  heard.played(lines, 16);
  expect(heard.news()).toEqual([1]);

  heard.jumped(33); // into the middle of the third
  heard.played(lines, 46);
  expect(heard.news()).toEqual([4]);

  heard.jumped(0);
  heard.played(lines, Infinity);
  expect(heard.news()).toEqual([2, 3]);
});

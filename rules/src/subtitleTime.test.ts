/*
 * Checks the reading of times and the search for the playing line.
 */
import { expect, test } from "vitest";
import { findSubtitleAtTime, parseSeconds } from "./subtitleTime.ts";

// An empty part counts as unreadable; read as 0, "1:" would give 60.
test.each([
  ["1:30", 90],
  [" 12,5 ", 12.5],
  ["1:02:03", 3723],
  ["00:01:02,500", 62.5],
  ["abc", -1],
  ["1:xx", -1],
  ["1:", -1],
  ["", -1],
  [undefined, -1],
  [Infinity, -1],
])("%s is %d seconds", (text, seconds) => expect(parseSeconds(text, -1)).toBe(seconds));

// At 7 the line from "5" still plays, since 9 is to come.
test("the line that plays is the last one that has begun", () => {
  const lines = [{ start: 0 }, { start: "5" }, { start: 9 }];
  const playing = (time: number) => findSubtitleAtTime(lines, time)?.start;
  expect([-1, 0, 7, 9, 100].map(playing)).toEqual([undefined, 0, "5", 9, 9]);
});

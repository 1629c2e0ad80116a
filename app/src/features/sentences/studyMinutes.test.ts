/*
 * Checks how usage records are summed into whole minutes for each kind of study.
 */
import type { FeatureCode } from "@velmo/protocol";
import { expect, test } from "vitest";
import { minutesOf } from "./studyMinutes";

// Words use the tapped time: 7 + 4.6 = 11.6, rounded to 12. Reading's 0.4 rounds to 0 and drops
// out; settings belong to no kind.
test("a day's minutes are added up by what she calls it; a film counts without a tap, a list left open doesn't", () => {
  const spent = (featureCode: FeatureCode, front: number, used: number) => ({
    featureCode,
    frontMillis: front * 60_000,
    usedMillis: used * 60_000,
  });
  expect(
    minutesOf([
      spent("REVIEW", 30, 7),
      spent("INTEGRATED_PRACTICE", 5, 4.6),
      spent("VIDEO_STUDY", 3.2, 0.5),
      spent("GRADED_READING", 0.4, 0.4),
      spent("SOCRATIC_STUDY", 2, 1),
      spent("ACCOUNT_SETTINGS", 9, 9),
    ]),
  ).toEqual([
    { name: "单词", minutes: 12 },
    { name: "影片", minutes: 3 },
    { name: "情景", minutes: 2 },
  ]);
});

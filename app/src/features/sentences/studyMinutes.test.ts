import { expect, test } from "vitest";
import { minutesOf } from "./studyMinutes";

test("a day's minutes are added up by what she calls it", () => {
  const minute = 60_000;
  expect(
    minutesOf([
      { featureCode: "REVIEW", usedMillis: 7 * minute },
      { featureCode: "INTEGRATED_PRACTICE", usedMillis: 4.6 * minute },
      { featureCode: "VIDEO_STUDY", usedMillis: 0.4 * minute },
      { featureCode: "SOCRATIC_STUDY", usedMillis: 2 * minute },
      { featureCode: "ACCOUNT_SETTINGS", usedMillis: 9 * minute },
    ]),
  ).toEqual([
    { name: "单词", minutes: 12 },
    { name: "情景", minutes: 2 },
  ]);
});

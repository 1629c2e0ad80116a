/*
 * Checks how a day is worded as seen from today.
 */
import { expect, test } from "vitest";
import { spokenDay } from "./spokenDay.ts";

// Yesterday is tested before the year, so New Year's Eve needs no date.
test.each([
  ["2026-12-24", "2026-12-24", "今天"],
  ["2025-12-31", "2026-01-01", "昨天"],
  ["2026-03-05", "2026-12-24", "3月5日"],
  ["2025-12-24", "2026-12-24", "2025年12月24日"],
])("%s is on %s: %s", (day, today, spoken) => expect(spokenDay(day, today)).toBe(spoken));

/*
 * Checks which feature the word list page gets from its query; `routeOf` is mocked, so the last
 * row passes through the fallback.
 */
import { expect, test, vi } from "vitest";

vi.mock("../../platform/pages/stack", () => ({ routeOf: () => ({ feature: "UNIT_STUDY" }) }));
const { resolveFeatureCode } = await import("./featureCode");

// The personal list shows precedence: `from: "5"` alone gives `WORD_STUDY`, but the book id is
// looked at first.
test.each([
  ["favourites", { from: "9" }, "FAVORITES"],
  ["a personal list, whatever it was opened from", { bookId: "personal:mistakes", from: "5" }, "FAVORITES"],
  ["today's reviews", { from: "5", current: "1" }, "REVIEW"],
  ["words due", { showType: "4" }, "REVIEW"],
  ["today's new words", { from: "5" }, "WORD_STUDY"],
  ["any other list", { from: "2" }, "UNIT_STUDY"],
])("the word list: %s", (_, query, feature) =>
  expect(resolveFeatureCode("/pagesD/ipa_home/words/bookWordsList", query as Record<string, string>)).toBe(feature),
);

/*
 * Checks the sums behind the home and its plan sheet at their edges: steps, odd counts from the
 * server, and answers it hasn't heard of.
 */
import type { BookIndex } from "@velmo/protocol";
import { expect, test } from "vitest";
import { newAfter, planOf, reviewAfter, withWaiting } from "./plan";

// A step beyond 1 to 500 leaves the count alone: 495 and 10 would be 505, so 495 stays.
test.each([
  [1, -1, 1],
  [5, -10, 5],
  [495, 10, 495],
  [500, 1, 500],
  [20, 10, 30],
])("%i new words, %i more, are %i", (count, step, result) => expect(newAfter(count, step)).toBe(result));

// Here a step too far stops at the edge: 5 less 10 becomes 1.
test.each([
  [5, -10, 1],
  [995, 10, 1000],
  [10, 1, 11],
])("%i reviews, %i more, are %i", (count, step, result) => expect(reviewAfter(count, step)).toBe(result));

test.each([
  ["abc", 0],
  [5000, 1000],
  [30, 30],
])("a review count of %s shows as %i", (reviewCount, shown) =>
  expect(planOf({ dayCount: 20, reviewCount, minutes: 30 }).dailyReview).toBe(shown),
);

// First 3 + 5 = 8 of 10 words with 4 - 2 = 2 due, then 3 + 7 = 10 with none due.
test.each([
  ["half of the day, in a tunnel", 5, 2, { todayStudyCount: 8, needReviewCount: 2, finishReview: 0, finish: 0 }],
  ["all of it", 7, 4, { todayStudyCount: 10, needReviewCount: 0, finishReview: 1, finish: 1 }],
])("%s, counts before the server hears of it", (_, learned, reviewed, shown) => {
  const index = {
    dayCount: 10,
    todayStudyCount: 3,
    needReviewCount: 4,
    todayReviewCount: 0,
    finishReview: 0,
    finish: 0,
  };
  const book = { curBookTotalCount: 600, curBookStudyCount: 3 };
  expect(withWaiting({ ...index, ...book } as BookIndex, learned, reviewed)).toMatchObject(shown);
});

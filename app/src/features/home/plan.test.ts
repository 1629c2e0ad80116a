import { expect, test } from "vitest";
import { newAfter, planOf, reviewAfter } from "./plan";

test.each([
  [1, -1, 1],
  [5, -10, 5],
  [495, 10, 495],
  [500, 1, 500],
  [20, 10, 30],
])("%i new words, %i more, are %i", (count, step, result) => expect(newAfter(count, step)).toBe(result));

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
  expect(planOf({ dayCount: 20, reviewCount }).dailyReview).toBe(shown),
);

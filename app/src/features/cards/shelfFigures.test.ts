/*
 * Checks figuresOf at its edges: progress is cut to the total, and a totalCount of 0 still goes
 * before wordCount, which leaves every figure 0.
 */
import { expect, test } from "vitest";
import { figuresOf } from "./shelfFigures";

test.each([
  ["a third", { totalCount: 3, completedCount: 1 }, [1, 3, 33]],
  ["more than there is", { totalCount: 40, completedCount: 45 }, [40, 40, 100]],
  ["an empty book", { totalCount: 0, wordCount: 30, completedCount: 2 }, [0, 0, 0]],
  ["a book that only counts its words", { wordCount: 30 }, [0, 30, 0]],
])("%s", (_, book, [studied, total, percent]) => expect(figuresOf(book)).toEqual({ studied, total, percent }));

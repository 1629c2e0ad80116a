import type { BookIndex } from "@velmo/protocol";

/** The home with what she has learned and reviewed since the server was last heard. */
export function withWaiting<Index extends BookIndex>(index: Index, learned: number, reviewed: number): Index {
  if (!learned && !reviewed) return index;
  const todayStudyCount = index.todayStudyCount + learned;
  const needReviewCount = Math.max(0, index.needReviewCount - reviewed);
  // That none is known to be due doesn't mean that none is.
  const isReviewed = !needReviewCount && (index.finishReview === 1 || index.needReviewCount > 0);
  const isDone = index.curBookTotalCount > 0 && todayStudyCount >= index.dayCount && isReviewed;
  return {
    ...index,
    todayStudyCount,
    needReviewCount,
    curBookStudyCount: Math.min(index.curBookTotalCount, index.curBookStudyCount + learned),
    todayReviewCount: index.todayReviewCount + reviewed,
    finishReview: isReviewed ? 1 : 0,
    finish: isDone ? 1 : 0,
  };
}

export type Plan = { dailyNew: number; dailyReview: number; minutes: number };

/** What the server says of the plan, as the sheet can show it. 0 reviews means all that are due. */
export function planOf({
  dayCount,
  reviewCount,
  minutes,
}: {
  dayCount: number;
  reviewCount: unknown;
  minutes: number;
}): Plan {
  return { dailyNew: dayCount, dailyReview: Math.min(1000, Math.max(0, Number(reviewCount) || 0)), minutes };
}

/** A step over the edge is no step: who wants 500 new words a day gets there on purpose. */
export const newAfter = (count: number, step: number) =>
  count + step > 0 && count + step <= 500 ? count + step : count;
export const reviewAfter = (count: number, step: number) => Math.min(1000, Math.max(1, count + step));

/** What a day may take, in minutes; hers stands there, too, if it is another one. */
export const minutesToChoose = (hers: number) =>
  [...new Set([15, 20, 30, 45, 60, hers])].sort((a, b) => a - b).map((value) => ({ value, label: String(value) }));

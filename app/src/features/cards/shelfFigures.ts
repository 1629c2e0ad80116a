import type { CardBookSummary } from "@velmo/protocol";

/** How far a learner has come in a card book: never further than to its end. */
export function figuresOf({ totalCount, completedCount }: CardBookSummary) {
  const total = Math.max(0, totalCount);
  const studied = Math.min(Math.max(0, completedCount), total);
  return { total, studied, percent: total ? Math.round((studied / total) * 100) : 0 };
}

import type { CardBookSummary } from "@velmo/protocol";

const count = (given: number | undefined) => Math.max(0, Number(given) || 0);

/** How far a learner has come in a card book: never further than to its end. */
export function figuresOf({ totalCount, wordCount, completedCount }: Partial<CardBookSummary>) {
  const total = count(totalCount ?? wordCount);
  const studied = Math.min(count(completedCount), total);
  return { total, studied, percent: total ? Math.round((studied / total) * 100) : 0 };
}

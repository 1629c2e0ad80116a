/** The day of a moment as the learner's phone counts it, as 2026-12-24; "" for what is no moment. */
export function dayOf(moment: string | number | Date) {
  const date = new Date(moment || NaN);
  return Number.isNaN(date.getTime()) ? "" : date.toLocaleDateString("sv-SE");
}

/** A day as one speaks of it. */
export function dayName(moment: string, now = new Date()) {
  const day = dayOf(moment);
  if (!day) return "较早收藏";
  const yesterday = new Date(now);
  yesterday.setDate(yesterday.getDate() - 1);
  if (day === dayOf(now)) return "今天";
  if (day === dayOf(yesterday)) return "昨天";
  const [year, month, date] = day.split("-").map(Number);
  return `${year === now.getFullYear() ? "" : `${year}年`}${month}月${date}日`;
}

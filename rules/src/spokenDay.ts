const dayMs = 86_400_000;

/** A day as one speaks of it; both are given as 2026-12-24. */
export function spokenDay(day: string, today: string) {
  if (day === today) return "今天";
  if (Date.parse(today) - Date.parse(day) === dayMs) return "昨天";
  const [year, month, date] = day.split("-").map(Number);
  return `${today.startsWith(`${year}-`) ? "" : `${year}年`}${month}月${date}日`;
}

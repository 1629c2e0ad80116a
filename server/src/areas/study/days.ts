/** Days are texts, yyyy-mm-dd: they sort as they lie in time, and no time zone can shift them. */

const dayMs = 86_400_000;

export function addDays(day: string, count: number) {
  return new Date(Date.parse(day) + count * dayMs).toISOString().slice(0, 10);
}

export function daysBetween(from: string, to: string) {
  return Math.round((Date.parse(to) - Date.parse(from)) / dayMs);
}

/** Monday is 0. */
export function weekday(day: string) {
  return (new Date(day).getUTCDay() + 6) % 7;
}

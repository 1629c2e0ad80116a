import { spokenDay } from "@velmo/rules";

/** The day of a moment as the learner's phone counts it, as 2026-12-24; "" for what is no moment. */
export function dayOf(moment: string | number | Date) {
  const date = new Date(moment || NaN);
  return Number.isNaN(date.getTime()) ? "" : date.toLocaleDateString("sv-SE");
}

/** The day of study as the server counts it, wherever the phone is. */
export const studyDay = (moment: number | Date = Date.now()) =>
  new Date(moment).toLocaleDateString("sv-SE", { timeZone: "Asia/Shanghai" });

/** A day as one speaks of it. */
export function dayName(moment: string, now = new Date()) {
  const day = dayOf(moment);
  return day ? spokenDay(day, dayOf(now)) : "较早收藏";
}

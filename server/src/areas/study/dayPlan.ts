import { sql } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";
import { prepared } from "../../database/prepared.ts";
import { wordsOf } from "../books/wordsOf.ts";
import { planOf, type Plan } from "./plan.ts";

import { daysThatTell, newWordsOf, reviewsOf, type StudyDay } from "./load.ts";

/** Her plan as it is today: `dayCount` new words, and `room` for so many more of the due ones. */
export type DayPlan = Plan & {
  today: string;
  room: number;
  /** A day's due words, for whoever wants another day's. */
  portion: number;
  /** So many due words tomorrow will take; the rest comes on the following days. */
  tomorrowsPortion: number;
};

/** With a book, only its words are reviewed. Whoever has set a number of reviews herself gets what she asked for. */
export async function dayPlan(db: Queries, learnerId: number, today: string, onlyInBook = ""): Promise<DayPlan> {
  const [plan, [now]] = await Promise.all([
    planOf(db, learnerId),
    prepared<{ due: number; done: number; doneToday: StudyDay | null; lastDays: StudyDay[] }>(
      db,
      sql`
      select (select count(*)::int from word_states where account_id = ${learnerId} and due_on <= ${today} and familiarity <> 2
          ${onlyInBook ? sql`and word_id in (select word_id from ${wordsOf(learnerId, onlyInBook)} book)` : sql``}) due,
        coalesce((select due from study_days where account_id = ${learnerId} and day = ${today}), 0) done,
        (select json_build_object('learned', learned, 'reviewed', reviewed) from study_days where account_id = ${learnerId} and day = ${today}) "doneToday",
        (select coalesce(json_agg(last), '[]') from (select learned, reviewed from study_days
          where account_id = ${learnerId} and day < ${today} order by day desc limit ${daysThatTell}) last) "lastDays"`,
    ),
  ]);
  const { due, done, doneToday, lastDays } = now!;
  if (plan.reviewCount)
    return { ...plan, today, room: Infinity, portion: Infinity, tomorrowsPortion: plan.reviewCount };
  const portion = reviewsOf(lastDays, plan.dayCount);
  return {
    ...plan,
    today,
    dayCount: newWordsOf(plan.dayCount, due + done, portion),
    room: Math.max(0, portion - done),
    portion,
    tomorrowsPortion: reviewsOf([...(doneToday ? [doneToday] : []), ...lastDays].slice(0, daysThatTell), plan.dayCount),
  };
}

/** What is left of today's reviews. */
export const reviewsLeft = ({ reviewCount, room }: DayPlan, due: number, reviewedToday: number) =>
  Math.min(due, reviewCount ? Math.max(0, reviewCount - reviewedToday) : room);

import { sql } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";
import { prepared } from "../../database/prepared.ts";
import { wordsOf } from "../books/wordsOf.ts";
import { addDays } from "./days.ts";
import { planOf, type Plan } from "./plan.ts";
import { daysThatTell, forgetsMuch, newWordsOf, reviewsOf, wordsADay, type StudyDay } from "./load.ts";

/** Her plan as it is today: `dayCount` new words, and `room` for so many more of the due ones. */
export type DayPlan = Plan & {
  today: string;
  /** Today's new words were learned before she took another book, which begins tomorrow. */
  isLearned: boolean;
  room: number;
  /** A day's due words, for whoever wants another day's. */
  portion: number;
  /** Fewer new words than she has set, as she forgets much. */
  isEased: boolean;
  /** The same for tomorrow, as far as it is known. The due words that it can't take come on the following days. */
  tomorrow: { portion: number; dayCount: number; isEased: boolean };
};

type Found = { due: number; done: number; doneToday: StudyDay | null; lastDays: StudyDay[]; seconds: number | null };

/** With a book, only its words are reviewed. Whoever has set a number of reviews herself gets what she asked for. */
export async function dayPlan(db: Queries, learnerId: number, today: string, onlyInBook = ""): Promise<DayPlan> {
  const columns = sql`day, learned, reviewed, tested, kept`;
  const plan = await planOf(db, learnerId);
  const [now] = await prepared<Found>(
    db,
    sql`
      with last_days as (select ${columns} from study_days
        where account_id = ${learnerId} and day < ${today} order by day desc limit ${daysThatTell})
      select (select count(*)::int from word_states where account_id = ${learnerId} and due_on <= ${today} and familiarity <> 2
          ${onlyInBook ? sql`and word_id in (select word_id from ${wordsOf(learnerId, onlyInBook)} book)` : sql``}) due,
        coalesce((select due from study_days where account_id = ${learnerId} and day = ${today}), 0) done,
        (select row_to_json(of_today) from (select ${columns} from study_days where account_id = ${learnerId} and day = ${today}) of_today) "doneToday",
        (select coalesce(json_agg(last_days), '[]') from last_days) "lastDays",
        -- What lies between two answers of her last three days; a long pause was something else.
        (select avg(gap)::float from (select extract(epoch from at - lag(at) over (order by at)) gap from answers
          where account_id = ${learnerId} and day in (select day from last_days limit 3)) gaps
          where gap between 3 and 120 having count(*) >= 30) seconds`,
  );
  const { due, done, doneToday, lastDays, seconds } = now!;
  const asSet = { ...plan, today, isLearned: plan.doneOn === today, isEased: false };
  if (plan.reviewCount) {
    const tomorrow = { portion: plan.reviewCount, dayCount: plan.dayCount, isEased: false };
    return { ...asSet, room: Infinity, portion: Infinity, tomorrow };
  }
  const eased = (days: StudyDay[], day: string) => {
    const aWeekAgo = addDays(day, -7);
    return forgetsMuch(days, plan.chosenOn && plan.chosenOn > aWeekAgo ? plan.chosenOn : aWeekAgo);
  };
  const words = wordsADay(lastDays, plan, seconds);
  const portion = reviewsOf(words, plan.dayCount);
  const isEased = eased(lastDays, today);

  const daysTomorrow = doneToday ? [doneToday, ...lastDays].slice(0, daysThatTell) : lastDays;
  const wordsTomorrow = wordsADay(daysTomorrow, plan, seconds);
  const isEasedTomorrow = eased(daysTomorrow, addDays(today, 1));
  return {
    ...asSet,
    isEased,
    dayCount: newWordsOf(words, plan.dayCount, due + done, isEased),
    room: Math.max(0, portion - done),
    portion,
    tomorrow: {
      portion: reviewsOf(wordsTomorrow, plan.dayCount),
      dayCount: newWordsOf(wordsTomorrow, plan.dayCount, 0, isEasedTomorrow),
      isEased: isEasedTomorrow,
    },
  };
}

/** What is left of today's reviews. */
export const reviewsLeft = ({ reviewCount, room }: DayPlan, due: number, reviewedToday: number) =>
  Math.min(due, reviewCount ? Math.max(0, reviewCount - reviewedToday) : room);

import { sql } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";
import { studiedWordsOf, wordsOf } from "../books/wordsOf.ts";
import { dayPlan, reviewsLeft, type DayPlan } from "./dayPlan.ts";
import { planOf } from "./plan.ts";
import { inTurn } from "./load.ts";
import { forgotten, type Memory } from "./schedule.ts";

export type TodaysWord = {
  wordId: number;
  done: boolean;
  /** Done, and then marked as 很熟: it counts, but no list asks for it again. */
  known: boolean;
};

/**
 * Today's new words of a book: what she learned today, wherever in the book it stands, and the next ones up to the number
 * that the day holds. The day on which each word was learned says all of that, so the plan needs no row of its own: it
 * stays the same on every device, grows with a raised number and never takes back what was done. Where other books count,
 * what she learned there today counts as well.
 */
export async function todaysNewWords(
  db: Queries,
  learnerId: number,
  bookId: string,
  { today, dayCount, isLearned }: Pick<DayPlan, "today" | "dayCount" | "isLearned">,
  onlyThisBook = true,
): Promise<TodaysWord[]> {
  const elsewhere = sql`union all select word_id, null, learned_on, familiarity from word_states
    where account_id = ${learnerId} and learned_on = ${today} and word_id not in (select word_id from ${wordsOf(learnerId, bookId)} book)`;
  const { rows } = await db.execute<TodaysWord>(sql`
    select word_id "wordId", learned_on is not null done, familiarity = 2 known
    from (select *, row_number() over (order by learned_on is null, place) turn
      from (select word_id, place, learned_on, familiarity from ${studiedWordsOf(learnerId, bookId)} word ${onlyThisBook && !isLearned ? sql`` : elsewhere}) word
      where coalesce(learned_on, ${today}) = ${today} and (familiarity <> 2 or learned_on is not null)) fresh
    where turn <= ${isLearned ? 0 : dayCount} or learned_on is not null
    order by place`);
  return rows;
}

/** What a practice that names no words begins with: what is left of today's new words, or after those the next ones. */
export async function newWordsToLearn(db: Queries, learnerId: number, bookId: string, day: DayPlan) {
  const { dayCount } = day;
  const planned = await todaysNewWords(db, learnerId, bookId, day);
  const left = planned.filter((word) => !word.done);
  const more = { ...day, dayCount: planned.length + dayCount, isLearned: false };
  const further = left.length ? left : await todaysNewWords(db, learnerId, bookId, more);
  return further
    .filter((word) => !word.done)
    .slice(0, dayCount)
    .map((word) => word.wordId);
}

type Review = TodaysWord & Pick<Memory, "answeredOn" | "stability">;

/**
 * Today's reviews: those done and as many of the others as the day holds. Without a book (""),
 * those of all books.
 */
export async function todaysReviews(
  db: Queries,
  learnerId: number,
  bookId: string,
  day: DayPlan,
): Promise<TodaysWord[]> {
  const { today } = day;
  const { rows } = await db.execute<Review>(sql`
    select word_id "wordId", answered_on = ${today} done, familiarity = 2 known, answered_on "answeredOn", stability
    from (select word_id from word_states where account_id = ${learnerId} and due_on <= ${today}
      union select word_id from answers where account_id = ${learnerId} and day = ${today}) touched
    join word_states s using (word_id)
    where s.account_id = ${learnerId} and s.learned_on < ${today} and (answered_on = ${today} or due_on <= ${today} and familiarity <> 2)
      ${bookId ? sql`and word_id in (select word_id from ${wordsOf(learnerId, bookId)} book)` : sql``}
    order by due_on, word_id`);
  const done = rows.filter((word) => word.done);
  const due = rows.filter((word) => !word.done);
  const left = reviewsLeft(day, due.length, done.length);
  const lost = (word: Review) => forgotten(word, today);
  const asked = left < due.length ? inTurn(due, lost).slice(0, left) : due.sort((a, b) => lost(b) - lost(a));
  return [...done, ...asked];
}

/** The reviews that are left of today's, for a practice that names no words. */
export async function dueWords(
  db: Queries,
  learnerId: number,
  today: string,
  { bookId = "", curBook = true }: { bookId?: string; curBook?: boolean } = {},
) {
  const book = curBook ? bookId || (await planOf(db, learnerId)).mainBookId || "" : "";
  const reviews = await todaysReviews(db, learnerId, book, await dayPlan(db, learnerId, today, book));
  return reviews.filter((word) => !word.done).map((word) => word.wordId);
}

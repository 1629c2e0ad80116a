import { sql } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";
import { studiedWordsOf, wordsOf } from "../books/wordsOf.ts";
import { planOf } from "./plan.ts";

export type TodaysWord = {
  wordId: number;
  done: boolean;
  /** Done, and then marked as 很熟: it counts, but no list asks for it again. */
  known: boolean;
};

/**
 * Today's new words of a book: what she learned today, wherever in the book it stands, and the next ones up to the number
 * that she set herself. The day on which each word was learned says all of that, so the plan needs no row of its own: it
 * stays the same on every device, grows with a raised number and never takes back what was done.
 */
export async function todaysNewWords(
  db: Queries,
  learnerId: number,
  bookId: string,
  dayCount: number,
  today: string,
): Promise<TodaysWord[]> {
  const { rows } = await db.execute<TodaysWord>(sql`
    select word_id "wordId", learned_on is not null done, familiarity = 2 known
    from (select *, row_number() over (order by learned_on is null, place) turn from ${studiedWordsOf(learnerId, bookId)} word
      where coalesce(learned_on, ${today}) = ${today} and (familiarity <> 2 or learned_on is not null)) fresh
    where turn <= ${dayCount} or learned_on is not null
    order by place`);
  return rows;
}

/** What a practice that names no words begins with: what is left of today's new words, or after those the next ones. */
export async function newWordsToLearn(db: Queries, learnerId: number, bookId: string, dayCount: number, today: string) {
  const planned = await todaysNewWords(db, learnerId, bookId, dayCount, today);
  const left = planned.filter((word) => !word.done);
  const further = left.length ? left : await todaysNewWords(db, learnerId, bookId, planned.length + dayCount, today);
  return further
    .filter((word) => !word.done)
    .slice(0, dayCount)
    .map((word) => word.wordId);
}

/**
 * Today's reviews, the longest due first: those done and those to do. With a number set, the done ones count towards it.
 * Without a book (""), those of all books.
 */
export async function todaysReviews(
  db: Queries,
  learnerId: number,
  bookId: string,
  reviewCount: number,
  today: string,
): Promise<TodaysWord[]> {
  const { rows } = await db.execute<TodaysWord>(sql`
    select word_id "wordId", answered_on = ${today} done, familiarity = 2 known
    from (select word_id from word_states where account_id = ${learnerId} and due_on <= ${today}
      union select word_id from answers where account_id = ${learnerId} and day = ${today}) touched
    join word_states s using (word_id)
    where s.account_id = ${learnerId} and s.learned_on < ${today} and (answered_on = ${today} or due_on <= ${today} and familiarity <> 2)
      ${bookId ? sql`and word_id in (select word_id from ${wordsOf(learnerId, bookId)} book)` : sql``}
    order by done desc, due_on, word_id`);
  return reviewCount ? rows.filter((word, index) => word.done || index < reviewCount) : rows;
}

/** The reviews that are left of today's, for a practice that names no words. */
export async function dueWords(
  db: Queries,
  learnerId: number,
  today: string,
  { bookId = "", curBook = true }: { bookId?: string; curBook?: boolean } = {},
) {
  const plan = await planOf(db, learnerId);
  const reviews = await todaysReviews(
    db,
    learnerId,
    curBook ? bookId || plan.mainBookId || "" : "",
    plan.reviewCount,
    today,
  );
  return reviews.filter((word) => !word.done).map((word) => word.wordId);
}

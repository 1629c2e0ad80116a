import type { PlanDay, ReviewCalendar } from "@velmo/protocol";
import { sql } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";
import { studiedWordsOf, wordsOf } from "../books/wordsOf.ts";
import { answeredWords, tagOf } from "./checkIn.ts";
import { addDays, daysBetween } from "./days.ts";
import { dayPlan } from "./dayPlan.ts";
import { waitAt } from "./schedule.ts";
import { todaysNewWords, todaysReviews } from "./todaysWords.ts";

type Planned = { study: number; review: number };

/** No page shows more of the future, however slowly a learner goes. */
const horizonDays = 366;

/**
 * The days after today, when everything goes as planned: so many new words a day, and each word back on its days.
 * `reviews` are the words that have a next day; `today` is day 0, which takes `leftToday` of what is due; a
 * day takes no more than its `portion`, and the rest waits for the next.
 */
export function daysAhead(
  reviews: { inDays: number; stage: number }[],
  newToday: number,
  newLater: number,
  dayCount: number,
  { leftToday, portion } = { leftToday: Infinity, portion: Infinity },
): Planned[] {
  const days = Array.from({ length: horizonDays }, () => ({ study: 0, review: 0 }));
  function comesBack(onDay: number, stage: number, words: number) {
    for (let day = onDay, step = stage; day < horizonDays; step++) {
      days[day]!.review += words;
      const wait = waitAt(step + 1);
      if (!wait) break;
      day += wait;
    }
  }
  for (const { inDays, stage } of reviews) comesBack(Math.max(0, inDays), stage, 1);
  comesBack(1, 0, newToday);
  for (let left = newLater, day = 1; left > 0 && day < horizonDays; left -= dayCount, day++) {
    const words = Math.min(left, dayCount);
    days[day]!.study = words;
    comesBack(day + 1, 0, words);
  }
  let late = Math.max(0, days[0]!.review - leftToday);
  for (const day of days.slice(1)) {
    const due = day.review + late;
    day.review = Math.min(due, portion);
    late = due - day.review;
  }
  const last = days.findLastIndex((day) => day.study + day.review > 0);
  return days.slice(1, Math.max(1, last + 1));
}

const labelOf = (day: string) => `${Number(day.slice(5, 7))}月${Number(day.slice(8))}日`;

type BookWord = { wordId: number; familiarity: number; learnedOn: string | null; dueOn: string | null; stage: number };

/** The whole road through a book: the days behind the learner with their words, today, and the days ahead. */
export async function reviewCalendar(
  db: Queries,
  learnerId: number,
  bookId: string,
  today: string,
  onlyThisBook: boolean,
): Promise<ReviewCalendar> {
  const day = await dayPlan(db, learnerId, today, onlyThisBook ? bookId : "");
  const [{ rows: words }, { rows: due }, news, reviews, answered, studied] = await Promise.all([
    db.execute<BookWord>(sql`
      select word_id "wordId", familiarity, learned_on "learnedOn", due_on "dueOn", stage from ${studiedWordsOf(learnerId, bookId)} word order by place`),
    db.execute<{ dueOn: string; stage: number }>(sql`
      select due_on "dueOn", stage from word_states where account_id = ${learnerId} and due_on is not null and familiarity <> 2
        ${onlyThisBook ? sql`and word_id in (select word_id from ${wordsOf(learnerId, bookId)} book)` : sql``}`),
    todaysNewWords(db, learnerId, bookId, day, onlyThisBook),
    todaysReviews(db, learnerId, onlyThisBook ? bookId : "", day),
    answeredWords(db, learnerId, addDays(today, -horizonDays), addDays(today, -1)),
    db.execute<{ days: number }>(sql`
      select count(distinct day)::int days from answers where account_id = ${learnerId} and day < ${today} and not skip
        and word_id in (select word_id from ${wordsOf(learnerId, bookId)} book)`),
  ]);

  const inBook = new Set(words.map((word) => word.wordId));
  const behind = answered.filter((word) => inBook.has(word.id));
  const past = [...new Set(behind.map((word) => word.day))].sort().map((day): PlanDay => {
    const ofDay = behind.filter((word) => word.day === day);
    const studyList = ofDay.filter((word) => word.kind === "new").map((word) => word.id);
    const reviewList = ofDay.filter((word) => word.kind === "review").map((word) => word.id);
    const [study, review] = [studyList.length, reviewList.length];
    return {
      current: false,
      dateTag: tagOf(day),
      day: labelOf(day),
      study,
      studied: study,
      review,
      reviewed: review,
      studyList,
      reviewList,
    };
  });

  const done = (list: { done: boolean }[]) => list.filter((word) => word.done).length;
  const known = words.filter((word) => word.familiarity === 2);
  const learned = words.filter((word) => word.learnedOn);
  const unlearned = words.filter((word) => !word.learnedOn && word.familiarity !== 2);
  const coming = due.map(({ dueOn, stage }) => ({ inDays: daysBetween(today, dueOn), stage }));
  const newToday = news.length - done(news);
  const newLater = unlearned.length - newToday;
  const ahead = daysAhead(coming, newToday, newLater, day.dayCount, {
    leftToday: reviews.length - done(reviews),
    portion: day.tomorrow.portion,
  });

  return {
    list: [
      ...past,
      {
        current: true,
        dateTag: tagOf(today),
        day: labelOf(today),
        study: news.length,
        studied: done(news),
        review: reviews.length,
        reviewed: done(reviews),
        studyList: news.map((word) => word.wordId),
        reviewList: reviews.map((word) => word.wordId),
      },
      ...ahead.map(({ study, review }, index): PlanDay => {
        const day = addDays(today, index + 1);
        return {
          current: false,
          dateTag: "",
          day: labelOf(day),
          study,
          studied: 0,
          review,
          reviewed: 0,
          studyList: [],
          reviewList: [],
        };
      }),
    ],
    studiedDays: studied.rows[0]!.days + (done(news) + done(reviews) ? 1 : 0),
    needStudyDays: (newToday ? 1 : 0) + Math.ceil(newLater / day.dayCount),
    studiedWordIds: learned.map((word) => word.wordId),
    unstudyWordIds: unlearned.map((word) => word.wordId),
    finishWordIds: words
      .filter((word) => word.familiarity === 2 || (word.learnedOn && !word.dueOn))
      .map((word) => word.wordId),
    shuxiWordIds: known.map((word) => word.wordId),
  };
}

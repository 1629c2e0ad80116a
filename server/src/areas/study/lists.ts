import type { WordRow } from "@velmo/protocol";
import { sql, type SQL } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";
import { rowsInParts } from "../words/rows.ts";
import { eachOf, type Parts } from "../../parts.ts";
import { wordsOf } from "../books/wordsOf.ts";
import { daysBetween } from "./days.ts";
import { planOf } from "./plan.ts";
import type { TodaysWord } from "./todaysWords.ts";

export type Paging = { pageNum?: number; pageSize?: number };

const range = ({ pageNum = 1, pageSize = 20 }: Paging) => [(pageNum - 1) * pageSize, pageNum * pageSize] as const;

/** Which of a learner's words a list holds, and in which order: the newest first. */
const kinds = {
  learned: sql`repetition > 0 and learned_on is not null order by learned_on desc, word_id`,
  favourites: sql`word_no is not null order by word_no desc`,
  marked: sql`familiarity > 0 order by marked_at desc, word_id`,
  wrong: sql`wrong order by answered_on desc, word_id`,
} satisfies Record<string, SQL>;
export type ListKind = keyof typeof kinds;

export async function learnersWords(db: Queries, learnerId: number, kind: ListKind, bookId: string, paging: Paging) {
  const [from, to] = range(paging);
  const inBook = bookId ? sql`word_id in (select word_id from ${wordsOf(learnerId, bookId)} book) and` : sql``;
  const { rows } = await db.execute<{ id: number }>(sql`
    select word_id id from word_states where account_id = ${learnerId} and ${inBook} ${kinds[kind]} offset ${from} limit ${to - from}`);
  const ids = rows.map((row) => row.id);
  return withCurrentBook(db, learnerId, rowsInParts(db, learnerId, ids));
}

/** The bucket in which the review plan shows a word. */
function reviewTime(dueOn: string, today: string) {
  const days = daysBetween(today, dueOn);
  if (days <= 0) return "现在";
  if (days <= 3) return "三天";
  return days <= 7 ? "一周" : "以后";
}

function reviewDate(dueOn: string, today: string) {
  const days = daysBetween(today, dueOn);
  if (days <= 0) return "今天";
  if (days === 1) return "明天";
  const date = `${Number(dueOn.slice(5, 7))}月${Number(dueOn.slice(8))}日`;
  return dueOn.slice(0, 4) === today.slice(0, 4) ? date : `${dueOn.slice(0, 4)}年${date}`;
}

/** Every word that will be reviewed, the next ones first. */
export async function reviewPlan(db: Queries, learnerId: number, bookId: string, today: string, paging: Paging) {
  const [from, to] = range(paging);
  const { rows } = await db.execute<{ wordId: number; dueOn: string }>(sql`
    select word_id "wordId", due_on "dueOn" from word_states
    where account_id = ${learnerId} and due_on is not null and familiarity <> 2
    order by due_on, word_id offset ${from} limit ${to - from}`);
  const dueOn = new Map(rows.map((row) => [row.wordId, row.dueOn]));
  const list = withCurrentBook(db, learnerId, rowsInParts(db, learnerId, [...dueOn.keys()]), bookId);
  return eachOf(list, (row) => {
    const due = dueOn.get(row.wordId)!;
    return Object.assign(row, { reviewTimeTag: reviewTime(due, today), reviewDateTag: reviewDate(due, today) });
  });
}

export async function todaysRows(db: Queries, learnerId: number, bookId: string, words: TodaysWord[], paging: Paging) {
  const shown = words.filter((word) => word.done || !word.known).slice(...range(paging));
  const done = new Map(shown.map((word) => [word.wordId, word.done]));
  const rows = withCurrentBook(db, learnerId, rowsInParts(db, learnerId, [...done.keys()]), bookId);
  return eachOf(rows, (row) => Object.assign(row, { todayStudied: done.get(row.wordId) ? 1 : 0 }));
}

/**
 * Pages ask for the current book under two names. Without another one it is the main book; who has none yet misses no
 * word for that.
 */
export async function* withCurrentBook(
  db: Queries,
  learnerId: number,
  rows: Parts<WordRow>,
  bookId = "",
): Parts<WordRow> {
  const current = bookId || (await planOf(db, learnerId)).mainBookId;
  const held = current
    ? (await db.execute<{ id: number }>(sql`select word_id id from ${wordsOf(learnerId, current)} book`)).rows
    : [];
  const inBook = new Set(held.map((word) => word.id));
  yield* eachOf(rows, (row) => {
    const isCurrent = !current || inBook.has(row.wordId) ? 1 : 0;
    return Object.assign(row, { currentBook: isCurrent, curBook: isCurrent });
  });
}

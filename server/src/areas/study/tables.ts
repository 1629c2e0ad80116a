import {
  boolean,
  index,
  integer,
  pgTable,
  primaryKey,
  serial,
  smallint,
  text,
  timestamp,
  unique,
} from "drizzle-orm/pg-core";
import { ofAccount } from "../accounts/tables.ts";
import { words } from "../words/tables.ts";

/** Every answer that was ever acknowledged; counters, check-ins and reports follow from here. */
export const answers = pgTable(
  "answers",
  {
    id: serial().primaryKey(),
    accountId: ofAccount().notNull(),
    wordId: integer("word_id")
      .notNull()
      .references(() => words.id),
    bookId: text("book_id"),
    star: smallint(),
    skip: boolean().notNull().default(false),
    /** The first time that the word was learned, or a review. */
    kind: text().$type<"new" | "review">().notNull(),
    feature: text(),
    durationMs: integer("duration_ms"),
    /** The study day in Asia/Shanghai, yyyy-mm-dd. */
    day: text().notNull(),
    requestId: text("request_id").notNull(),
    at: timestamp({ withTimezone: true }).notNull(),
  },
  (t) => [unique().on(t.accountId, t.requestId), index("answers_day").on(t.accountId, t.day)],
);

/**
 * How many words a learner met for the first time on a day, and how many she reviewed. Each answer counts up here, as
 * a ranking of thousands can't go through their words and answers.
 */
export const studyDays = pgTable(
  "study_days",
  {
    accountId: ofAccount().notNull(),
    day: text().notNull(),
    learned: integer().notNull(),
    reviewed: integer().notNull(),
    /** Of the reviewed ones, those that were due: they are what a day asks of her. */
    due: integer().notNull().default(0),
    /** Of the reviewed ones, those that she had known on a day after she met them, and how many of them she still knew. */
    tested: integer().notNull().default(0),
    kept: integer().notNull().default(0),
    /** One for each word that she learned or reviewed on that day. They only grow: what was earned may be spent. */
    coins: integer().notNull().default(0),
  },
  // By day, so that today's ranking reads today's rows and not the years behind them.
  (t) => [primaryKey({ columns: [t.accountId, t.day] }), index("study_days_day").on(t.day)],
);

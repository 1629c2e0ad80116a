import { sql } from "drizzle-orm";
import { index, integer, jsonb, pgTable, primaryKey, serial, smallint, text, uniqueIndex } from "drizzle-orm/pg-core";
import type { SentenceEvalScore } from "@velmo/protocol";
import { ofAccount } from "../accounts/tables.ts";
import { units } from "../books/tables.ts";

/**
 * A unit's sentences. Without an account they are the unit's own: of a textbook, or of a learner's book, where she may
 * change them. With one they are the edition that a learner has made of a textbook's unit. Without a unit they are the
 * single sentences that she has saved.
 */
export const sentenceLists = pgTable(
  "sentence_lists",
  {
    id: serial().primaryKey(),
    unitId: integer("unit_id").references(() => units.id, { onDelete: "cascade" }),
    accountId: ofAccount(),
  },
  (t) => [
    uniqueIndex("sentence_lists_unit")
      .on(t.unitId)
      .where(sql`account_id is null`),
    uniqueIndex("sentence_lists_edition").on(t.unitId, t.accountId),
    uniqueIndex("sentence_lists_saved")
      .on(t.accountId)
      .where(sql`unit_id is null`),
  ],
);

/** A word or mark as it stands in the sentence, with its dictionary word, 0 without one. */
export type StoredToken = { text: string; lemma: string; pos: string; dep: string; merge: boolean; id: number };

export const sentences = pgTable(
  "sentences",
  {
    id: serial().primaryKey(),
    listId: integer("list_id")
      .notNull()
      .references(() => sentenceLists.id, { onDelete: "cascade" }),
    position: integer().notNull(),
    enContent: text("en_content").notNull(),
    meaning: text().notNull().default(""),
    title: text().notNull().default(""),
    page: integer(),
    tokens: jsonb().$type<StoredToken[]>().notNull(),
  },
  (t) => [index("sentences_list").on(t.listId, t.position), index("sentences_english").on(sql`md5(${t.enContent})`)],
);

/** How well a learner knows a sentence, wherever it stands: in a textbook, in her edition of it, among her own. */
export const sentenceMarks = pgTable(
  "sentence_marks",
  {
    accountId: ofAccount().notNull(),
    /** md5 of its English. */
    sentence: text().notNull(),
    familiarity: smallint().notNull(),
  },
  (t) => [primaryKey({ columns: [t.accountId, t.sentence] })],
);

/** Each time that a sentence was read aloud and scored. */
export const sentenceReadings = pgTable(
  "sentence_readings",
  {
    id: serial().primaryKey(),
    accountId: ofAccount().notNull(),
    bookId: text("book_id"),
    enContent: text("en_content").notNull(),
    score: jsonb().$type<SentenceEvalScore>().notNull(),
    /** The study day in Asia/Shanghai, yyyy-mm-dd. */
    day: text().notNull(),
  },
  (t) => [
    index("sentence_readings_day").on(t.accountId, t.day),
    index("sentence_readings_sentence").on(t.accountId, sql`md5(${t.enContent})`),
  ],
);

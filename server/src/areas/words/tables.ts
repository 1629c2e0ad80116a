import { sql } from "drizzle-orm";
import {
  boolean,
  index,
  integer,
  jsonb,
  pgSequence,
  pgTable,
  primaryKey,
  real,
  serial,
  smallint,
  text,
  unique,
} from "drizzle-orm/pg-core";
import { ofAccount } from "../accounts/tables.ts";
import type { StoredQuestion, StoredRecord, StoredRow } from "./stored.ts";
import { moment } from "../../database/columns.ts";

/** Every headword of the dictionary. Ids stay what they are when the content changes: shared links and answers point to them. */
export const words = pgTable(
  "words",
  {
    id: serial().primaryKey(),
    /** In its own capitals: May and may are two words. */
    word: text().notNull().unique(),
    /** A taught word has a full record, any other only its short entry. */
    taught: boolean().notNull(),
    /** JSON list of {pos, meaning: texts}, for the quick card. */
    brief: text().notNull(),
    /** What a row of a list draws: small, so that a whole book reads fast. */
    row: jsonb().$type<Partial<StoredRow>>().notNull().default({}),
    /** The rest of a taught word's record. */
    record: jsonb().$type<StoredRecord>(),
    /** What an exercise needs beside the record: gap sentence, pieces, tempting options. */
    question: jsonb().$type<StoredQuestion>(),
    /** For the search: the Chinese meanings as one text, and the example sentences in lower case. */
    meanings: text().notNull().default(""),
    examples: text().notNull().default(""),
    /** Its place in the content, where the words that books teach stand first, in the order of their books. */
    taughtPlace: integer("taught_place").notNull().default(0),
  },
  (t) => [
    index("words_lower").on(sql`lower(${t.word}) text_pattern_ops`),
    index("words_spelling").using("gin", sql`lower(${t.word}) gin_trgm_ops`),
    index("words_meanings").using("gin", sql`${t.meanings} gin_trgm_ops`),
    // One word in ten: the search reads their examples, and questions take their options from them.
    index("words_taught")
      .on(t.id)
      .where(sql`taught`),
  ],
);

/** Which version of the content each area has taken over. */
export const contentVersions = pgTable("content_versions", { area: text().primaryKey(), version: text().notNull() });

/** What learners searched and opened, all together: the missing ones are the next to be written. */
export const searchedWords = pgTable(
  "searched_words",
  { word: text().notNull(), missing: boolean().notNull(), times: integer().notNull().default(1) },
  (t) => [primaryKey({ columns: [t.word, t.missing] })],
);

/** "went" leads to "go". */
export const wordForms = pgTable(
  "word_forms",
  {
    form: text().notNull(),
    wordId: integer("word_id")
      .notNull()
      .references(() => words.id, { onDelete: "cascade" }),
    kind: text().notNull(),
  },
  (t) => [primaryKey({ columns: [t.form, t.wordId, t.kind] })],
);

/** Other spellings of a phrase, the nearest first: "good at something" leads to "be good at". */
export const phraseWays = pgTable(
  "phrase_ways",
  {
    way: text().notNull(),
    wordId: integer("word_id")
      .notNull()
      .references(() => words.id, { onDelete: "cascade" }),
    /** How much the phrase had to give up for it. */
    cost: smallint().notNull(),
  },
  (t) => [primaryKey({ columns: [t.way, t.wordId] })],
);

/** Which words share a sound, a phoneme or an affix. */
export const wordParts = pgTable(
  "word_parts",
  {
    wordId: integer("word_id")
      .notNull()
      .references(() => words.id, { onDelete: "cascade" }),
    kind: text().$type<"phonics" | "phoneme" | "prefix" | "stem" | "suffix">().notNull(),
    key: text().notNull(),
  },
  (t) => [primaryKey({ columns: [t.kind, t.key, t.wordId] })],
);

/** Numbers of favourites: a later one is larger, so lists keep their order. */
export const favouriteNumbers = pgSequence("favourite_numbers");

/** What a learner's study says about a word: one row for each, written by answers and by her own marks. */
export const wordStates = pgTable(
  "word_states",
  {
    accountId: ofAccount().notNull(),
    wordId: integer("word_id")
      .notNull()
      .references(() => words.id),
    familiarity: smallint().notNull().default(0),
    /** When she last set the familiarity. */
    markedAt: moment("marked_at"),
    /** Times learned. */
    repetition: integer().notNull().default(0),
    /** Times that she knew it, without a mistake or help. */
    known: integer().notNull().default(0),
    wrong: boolean().notNull().default(false),
    /** The favourite's number, null when the word is none. */
    wordNo: integer("word_no"),
    /** The learner's own meaning: JSON list of lines. */
    ownMeaning: text("own_meaning").notNull().default(""),
    /** What it is called by the maker of a book that she studies from; her own meaning goes before it. */
    lentMeaning: text("lent_meaning").notNull().default(""),
    /** Study days (yyyy-mm-dd in Asia/Shanghai): first learned, last answered, next review. */
    learnedOn: text("learned_on"),
    answeredOn: text("answered_on"),
    dueOn: text("due_on"),
    /** The spaced model's memory of the word, and the step on Ebbinghaus's days. */
    stability: real(),
    difficulty: real(),
    lapses: smallint().notNull().default(0),
    stage: smallint().notNull().default(0),
  },
  (t) => [
    primaryKey({ columns: [t.accountId, t.wordId] }),
    // Each holds only the rows that it is for. One with all rows tempts the database to look there for a single word,
    // and to read all that the learner has for each word of her book.
    index("word_states_due")
      .on(t.accountId, t.dueOn)
      .where(sql`due_on is not null`),
    index("word_states_learned")
      .on(t.accountId, t.learnedOn)
      .where(sql`learned_on is not null`),
    index("word_states_favourites")
      .on(t.accountId, t.wordNo)
      .where(sql`word_no is not null`),
  ],
);

/** Example sentences that a learner wrote herself. */
export const ownExamples = pgTable(
  "own_examples",
  {
    id: serial().primaryKey(),
    accountId: ofAccount().notNull(),
    wordId: integer("word_id")
      .notNull()
      .references(() => words.id),
    customId: text("custom_id").notNull(),
    sentence: text().notNull(),
    meaning: text().notNull(),
  },
  (t) => [unique().on(t.accountId, t.wordId, t.customId)],
);

/** The example that stands first for a learner: one of her own, or one of the word's. */
export const firstExamples = pgTable(
  "first_examples",
  {
    accountId: ofAccount().notNull(),
    wordId: integer("word_id")
      .notNull()
      .references(() => words.id),
    customId: text("custom_id"),
    sentence: text().notNull(),
    meaning: text().notNull(),
  },
  (t) => [primaryKey({ columns: [t.accountId, t.wordId] })],
);

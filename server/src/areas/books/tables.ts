import type { ContentBook } from "@velmo/content";
import { sql } from "drizzle-orm";
import {
  boolean,
  customType,
  index,
  integer,
  jsonb,
  pgTable,
  pgView,
  primaryKey,
  serial,
  smallint,
  text,
  unique,
} from "drizzle-orm/pg-core";
import { ofAccount } from "../accounts/tables.ts";
import { words } from "../words/tables.ts";
import { moment } from "../../database/columns.ts";

const bytea = customType<{ data: Buffer }>({ dataType: () => "bytea" });

/**
 * System books have a number as id and no owner, a learner's own begin with "zj". An own book with a number is a tag
 * book: pages edit its units as one list. The personal lists are views, not rows.
 */
export const books = pgTable(
  "books",
  {
    id: text().primaryKey(),
    name: text().notNull(),
    cover: text().notNull().default(""),
    kind: text().$type<"word" | "sentence">().notNull().default("word"),
    ownerId: ofAccount("owner_id"),
    /** Where the catalogue shows it; an own book stands nowhere. */
    level: text().notNull().default(""),
    category: text().notNull().default(""),
    position: integer().notNull().default(0),
    /** Has texts to read. */
    hasPage: boolean("has_page").notNull().default(false),
    createdAt: moment("created_at").notNull().defaultNow(),
  },
  (t) => [index("books_owner").on(t.ownerId)],
);

/** A unit of a system book is asked for by name, one of an own book by id, where it is also called a tag. */
export const units = pgTable(
  "units",
  {
    id: serial().primaryKey(),
    bookId: text("book_id")
      .notNull()
      .references(() => books.id, { onDelete: "cascade" }),
    name: text().notNull(),
    position: integer().notNull(),
    /** The texts to read, as the content has them: a story of the unit's words, and a textbook's dialogue. */
    passage: jsonb().$type<ContentBook["units"][number]["passage"]>(),
    lesson: jsonb().$type<ContentBook["units"][number]["lesson"]>(),
  },
  (t) => [index("units_book").on(t.bookId, t.position)],
);

/** A word in a unit; `id` is what pages call `bookWordId`. */
export const bookWords = pgTable(
  "book_words",
  {
    id: serial().primaryKey(),
    bookId: text("book_id")
      .notNull()
      .references(() => books.id, { onDelete: "cascade" }),
    unitId: integer("unit_id")
      .notNull()
      .references(() => units.id, { onDelete: "cascade" }),
    wordId: integer("word_id")
      .notNull()
      .references(() => words.id),
    position: integer().notNull(),
  },
  (t) => [
    unique().on(t.unitId, t.wordId),
    index("book_words_order").on(t.bookId, t.unitId, t.position),
    index("book_words_word").on(t.wordId, t.bookId),
  ],
);

/**
 * Words that a learner added to a system book. She alone sees them there.
 * The numbers come from the entries' own row of numbers, so a `bookWordId` names one thing.
 */
export const addedWords = pgTable(
  "added_words",
  {
    id: integer()
      .primaryKey()
      .default(sql`nextval('book_words_id_seq')`),
    accountId: ofAccount().notNull(),
    bookId: text("book_id")
      .notNull()
      .references(() => books.id, { onDelete: "cascade" }),
    unitId: integer("unit_id")
      .notNull()
      .references(() => units.id, { onDelete: "cascade" }),
    wordId: integer("word_id")
      .notNull()
      .references(() => words.id),
  },
  // Deleting any unit or book looks here for words that hang on it.
  (t) => [
    unique().on(t.accountId, t.unitId, t.wordId),
    index("added_words_book").on(t.bookId, t.accountId),
    index("added_words_unit").on(t.unitId),
  ],
);

/**
 * All entries of all books. Whoever reads a book for a learner takes those that nobody added and those that she did,
 * and orders them by their unit's position and their own: `added_by is null or added_by = …`.
 */
export const bookEntries = pgView("book_entries", {
  id: integer().notNull(),
  bookId: text("book_id").notNull(),
  unitId: integer("unit_id").notNull(),
  wordId: integer("word_id").notNull(),
  position: integer().notNull(),
  addedBy: integer("added_by"),
}).as(sql`
  select id, book_id, unit_id, word_id, position, null::integer as added_by from book_words
  union all
  select id, book_id, unit_id, word_id, 1000000 + id, account_id from added_words`);

/** The books that a learner has taken, with the label that she gave each. */
export const userBooks = pgTable(
  "user_books",
  {
    accountId: ofAccount().notNull(),
    /** Also "personal:collection" and "personal:mistakes", so it refers to no row. */
    bookId: text("book_id").notNull(),
    labelId: integer("label_id"),
    addedAt: moment("added_at").notNull().defaultNow(),
  },
  (t) => [primaryKey({ columns: [t.accountId, t.bookId] })],
);

export const labels = pgTable(
  "labels",
  {
    id: serial().primaryKey(),
    accountId: ofAccount().notNull(),
    name: text().notNull(),
  },
  (t) => [unique().on(t.accountId, t.name)],
);

/**
 * Unit names that a learner keeps ready for her books.
 * They are numbered together with the units, because pages offer both in one list.
 */
export const userTags = pgTable(
  "user_tags",
  {
    id: integer()
      .primaryKey()
      .default(sql`nextval('units_id_seq')`),
    accountId: ofAccount().notNull(),
    tag: text().notNull(),
  },
  (t) => [unique().on(t.accountId, t.tag)],
);

/** A share code freezes what the book held when it was made. */
export const shareCodes = pgTable("share_codes", {
  /** Its hash: who reads the table can't redeem it. */
  code: text().primaryKey(),
  makerId: ofAccount("maker_id").notNull(),
  bookId: text("book_id").notNull(),
  snapshot: jsonb().$type<BookSnapshot>().notNull(),
  madeAt: moment("made_at").notNull().defaultNow(),
});
export type BookSnapshot = {
  name: string;
  kind: "word" | "sentence";
  units: { name: string; wordIds: number[]; further?: unknown[] }[];
  /** What its maker wrote beside the words: a teacher's "can 罐头". */
  meanings?: { id: number; lines: string }[];
};

/** What a learner set herself, and the book she is in. */
export const plans = pgTable("plans", {
  accountId: ofAccount().primaryKey(),
  mainBookId: text("main_book_id"),
  /** New words a day. */
  dayCount: integer("day_count").notNull().default(10),
  /** Reviews a day; 0 means all that are due. */
  reviewCount: integer("review_count").notNull().default(0),
  /** As long as a day may take; null: a usual one. */
  minutes: smallint(),
  /** When she last set how many new words she wants: what she forgot before doesn't speak against them. */
  chosenOn: text("chosen_on"),
  /** The last day on which she had learned all of its new words when she took another book. */
  doneOn: text("done_on"),
  /** 0 the spaced model, 1 Ebbinghaus's days. */
  studyModel: smallint("study_model").notNull().default(0),
});

/** Codes that were typed in and led nowhere: who guesses has to wait. */
export const shareTries = pgTable(
  "share_tries",
  {
    id: serial().primaryKey(),
    accountId: ofAccount().notNull(),
    triedAt: moment("tried_at").notNull(),
  },
  (t) => [index("share_tries_account").on(t.accountId, t.triedAt)],
);

/** Finished PDFs wait here for their download, so that any server can hand them over. */
export const printedLists = pgTable("printed_lists", {
  keyHash: text("key_hash").primaryKey(),
  title: text().notNull(),
  file: bytea().notNull(),
  madeAt: moment("made_at").notNull(),
});

import type {
  ChapterBookSummary,
  ChapterParagraph,
  ChapterSentence,
  OriginalAudioSpan,
  OriginalAudioTrack,
} from "@velmo/protocol";
import { sql } from "drizzle-orm";
import { index, integer, jsonb, pgTable, primaryKey, smallint, text } from "drizzle-orm/pg-core";
import { ofAccount } from "../accounts/tables.ts";
import { moment } from "../../database/columns.ts";

/** The shelf: levels of graded books in their order, each with its series. */
export const chapterLevels = pgTable("chapter_levels", {
  code: text().primaryKey(),
  title: text().notNull(),
  position: smallint().notNull(),
  series: jsonb().$type<{ id: string; title: string }[]>().notNull(),
});

export type StoredBook = Omit<ChapterBookSummary, "versionId" | "progressPercent" | "favoriteFlag">;
export type StoredArticle = {
  articleId: string;
  title: string;
  titleZh: string;
  chapterTitle: string;
  wordCount: number;
  passages: { id: string; sentences: number; pages: [first: number, last: number] }[];
  tracks?: OriginalAudioTrack[];
};
export type StoredSentence = Omit<ChapterSentence, "favoriteFlag">;

export const chapterBooks = pgTable("chapter_books", {
  id: text().primaryKey(),
  level: text().notNull(),
  series: text().notNull(),
  position: integer().notNull(),
  /** Of its whole text; `version` rises with it. */
  hash: text().notNull(),
  version: integer().notNull().default(1),
  card: jsonb().$type<StoredBook>().notNull(),
  articles: jsonb().$type<StoredArticle[]>().notNull(),
});

/** Pieces of chapters, so that a long chapter opens as fast as a short one. */
export const chapterPassages = pgTable(
  "chapter_passages",
  {
    id: text().primaryKey(),
    bookId: text("book_id")
      .notNull()
      .references(() => chapterBooks.id, { onDelete: "cascade" }),
    articleId: text("article_id").notNull(),
    position: integer().notNull(),
    /** So many sentences of the chapter stand before it. */
    before: integer().notNull(),
    paragraphs: jsonb().$type<ChapterParagraph[]>().notNull(),
    sentences: jsonb().$type<StoredSentence[]>().notNull(),
    spans: jsonb().$type<OriginalAudioSpan[]>().notNull().default([]),
    /** The same order; a sentence is found by them. */
    sentenceIds: text("sentence_ids").array().notNull(),
  },
  (t) => [index("chapter_passages_article").on(t.articleId, t.position), index("chapter_passages_book").on(t.bookId)],
);

/** How far a learner has come with a chapter. It stays when the book is offered no longer. */
export const chapterReadings = pgTable(
  "chapter_readings",
  {
    accountId: ofAccount().notNull(),
    articleId: text("article_id").notNull(),
    bookId: text("book_id").notNull(),
    lastSentence: text("last_sentence").notNull(),
    maxSentenceNo: integer("max_sentence_no").notNull(),
    readSeconds: integer("read_seconds").notNull().default(0),
    listenSeconds: integer("listen_seconds").notNull().default(0),
    /** The recording that she heard last, and where she stopped. */
    audioTrack: text("audio_track"),
    audioMs: integer("audio_ms"),
    updatedAt: moment("updated_at")
      .notNull()
      .default(sql`now()`),
  },
  (t) => [
    primaryKey({ columns: [t.accountId, t.articleId] }),
    index("chapter_readings_book").on(t.accountId, t.bookId),
  ],
);

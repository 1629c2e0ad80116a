import { index, integer, jsonb, pgTable, primaryKey, smallint, text } from "drizzle-orm/pg-core";
import type { ClozeExercise, JudgedBlank, ReadingLine } from "@velmo/protocol";
import { ofAccount } from "../accounts/tables.ts";
import { moment } from "../../database/columns.ts";

/** What lists show of a text, as its author wrote it. */
export type StoredCard = {
  titleEn: string;
  titleZh: string;
  summaryEn: string;
  summaryZh: string;
  coverUrl: string;
  estimatedReadSeconds: number;
  wordCount: number;
};
export type StoredLine = Omit<ReadingLine, "favoriteFlag" | "scoreInfo">;
export type StoredExercises = {
  questions: { id: string; ask: [string, string]; options: string[]; right: string; why: string }[];
  cloze: {
    hash: string;
    segments: ClozeExercise["segments"];
    options: string[];
    answers: { blankId: string; word: string; why: string }[];
    original: string;
  };
};

/** The texts to read. Two of them may tell the same `story`, one easier than the other. */
export const articles = pgTable(
  "articles",
  {
    id: text().primaryKey(),
    story: text().notNull(),
    category: text().notNull(),
    position: integer().notNull(),
    /** How hard it is, an estimate of ours. */
    value: smallint().notNull(),
    /** Of everything below; `version` rises with it. */
    hash: text().notNull(),
    version: integer().notNull().default(1),
    updatedAt: moment("updated_at").notNull().defaultNow(),
    card: jsonb().$type<StoredCard>().notNull(),
    paragraphs: jsonb().$type<StoredLine[][]>().notNull(),
    exercises: jsonb().$type<StoredExercises>().notNull(),
  },
  (t) => [index("articles_category").on(t.category, t.position), index("articles_story").on(t.story)],
);

/** How far a learner has come with a text. It stays when the text is offered no longer. */
export const articleReadings = pgTable(
  "article_readings",
  {
    accountId: ofAccount().notNull(),
    articleId: text("article_id").notNull(),
    percent: smallint().notNull().default(0),
    seconds: integer().notNull().default(0),
    lastSentence: text("last_sentence").notNull().default(""),
  },
  (t) => [primaryKey({ columns: [t.accountId, t.articleId] })],
);

/** Her newest answer to each question. */
export const articleAnswers = pgTable(
  "article_answers",
  {
    accountId: ofAccount().notNull(),
    articleId: text("article_id").notNull(),
    questionId: text("question_id").notNull(),
    answer: text().notNull(),
  },
  (t) => [primaryKey({ columns: [t.accountId, t.articleId, t.questionId] })],
);

/** How she last filled the gaps. */
export const articleClozes = pgTable(
  "article_clozes",
  {
    accountId: ofAccount().notNull(),
    articleId: text("article_id").notNull(),
    blanks: jsonb().$type<JudgedBlank[]>().notNull(),
  },
  (t) => [primaryKey({ columns: [t.accountId, t.articleId] })],
);

/** What she wants to be offered; nobody has a row who never set it. */
export const readingRanges = pgTable("reading_ranges", {
  accountId: ofAccount().primaryKey(),
  lowest: smallint().notNull(),
  highest: smallint().notNull(),
});

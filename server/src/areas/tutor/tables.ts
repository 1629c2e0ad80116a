import type { ReadingKind, SocraticAssessment, SocraticVoiceDraft } from "@velmo/protocol";
import { sql } from "drizzle-orm";
import { index, integer, jsonb, pgTable, primaryKey, text, unique, uniqueIndex, uuid } from "drizzle-orm/pg-core";
import type { Session } from "../../providers/tutor/tutor.ts";
import { ofAccount } from "../accounts/tables.ts";
import { moment } from "../../database/columns.ts";

export const tutorSessions = pgTable(
  "tutor_sessions",
  {
    id: uuid().primaryKey().defaultRandom(),
    accountId: ofAccount().notNull(),
    /** The request that began it. */
    requestId: text("request_id").notNull(),
    version: integer().notNull().default(1),
    /** What was said, and what the tutor means to ask. */
    talk: jsonb().$type<Session>().notNull(),
    voiceDraft: jsonb("voice_draft").$type<SocraticVoiceDraft>(),
    /** The requests that have changed it. */
    taken: text().array().notNull().default([]),
    startedAt: moment("started_at").notNull(),
  },
  (t) => [unique().on(t.accountId, t.requestId), index("tutor_sessions_started").on(t.accountId, t.startedAt)],
);

const sessionId = () =>
  uuid("session_id")
    .notNull()
    .references(() => tutorSessions.id, { onDelete: "cascade" });

/** What she has read aloud, and how it went. */
export const tutorReadings = pgTable(
  "tutor_readings",
  {
    sessionId: sessionId(),
    attemptId: text("attempt_id").notNull(),
    mode: text().$type<ReadingKind>().notNull(),
    target: text().notNull(),
    scores: jsonb().$type<SocraticAssessment["scores"]>().notNull(),
    readAt: moment("read_at").notNull(),
  },
  (t) => [primaryKey({ columns: [t.sessionId, t.attemptId] })],
);

/** Lines of a lesson that she wants to keep. */
export const tutorFavourites = pgTable(
  "tutor_favourites",
  {
    sessionId: sessionId(),
    sentence: text().notNull(),
    meaning: text().notNull(),
    markedAt: moment("marked_at").notNull(),
  },
  (t) => [uniqueIndex("tutor_favourites_sentence").on(t.sessionId, sql`md5(${t.sentence})`)],
);

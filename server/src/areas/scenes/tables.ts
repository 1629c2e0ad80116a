import type { PhotoScene, SceneCompletion, SceneEvent, ScenePreview, SceneStage } from "@velmo/protocol";
import {
  customType,
  index,
  integer,
  jsonb,
  pgTable,
  primaryKey,
  serial,
  text,
  unique,
  uuid,
} from "drizzle-orm/pg-core";
import { ofAccount } from "../accounts/tables.ts";
import { moment } from "../../database/columns.ts";

/** A story that was made of a learner's words, for her alone. */
export const scenes = pgTable(
  "scenes",
  {
    id: serial().primaryKey(),
    accountId: ofAccount().notNull(),
    /** Which adventure it tells. */
    adventure: text().notNull(),
    preview: jsonb().$type<ScenePreview>().notNull(),
    madeAt: moment("made_at").notNull(),
  },
  (t) => [index("scenes_made").on(t.accountId, t.madeAt)],
);

/** How far she has come in a story. */
export const sceneSessions = pgTable(
  "scene_sessions",
  {
    id: serial().primaryKey(),
    accountId: ofAccount().notNull(),
    sceneId: integer("scene_id")
      .notNull()
      .references(() => scenes.id, { onDelete: "cascade" }),
    key: uuid().notNull().defaultRandom(),
    bookId: text("book_id").notNull(),
    sourceType: text("source_type").notNull(),
    stage: text().$type<SceneStage>().notNull().default("PREVIEW"),
    stepId: integer("step_id"),
    startedAt: moment("started_at").notNull(),
    /** Once it is completed. */
    summary: jsonb().$type<SceneCompletion["summary"]>(),
  },
  (t) => [unique().on(t.accountId, t.sceneId)],
);

/** What she heard, read and answered, each once. */
export const sceneEvents = pgTable(
  "scene_events",
  {
    sessionId: integer("session_id")
      .notNull()
      .references(() => sceneSessions.id, { onDelete: "cascade" }),
    clientEventId: text("client_event_id").notNull(),
    sequence: integer().notNull(),
    event: jsonb().$type<SceneEvent>().notNull(),
  },
  (t) => [primaryKey({ columns: [t.sessionId, t.clientEventId] })],
);

const bytes = customType<{ data: Buffer }>({ dataType: () => "bytea" });

/** A photo with the English of what is on it. One that isn't saved is forgotten after a day. */
export const photoScenes = pgTable(
  "photo_scenes",
  {
    id: serial().primaryKey(),
    draftId: uuid("draft_id").notNull().defaultRandom().unique(),
    accountId: ofAccount().notNull(),
    photo: bytes().notNull(),
    small: bytes().notNull(),
    scene: jsonb().$type<PhotoScene>().notNull(),
    /** How many times a text has been made anew. */
    turn: integer().notNull().default(0),
    madeAt: moment("made_at").notNull(),
    savedAt: moment("saved_at"),
  },
  (t) => [index("photo_scenes_saved").on(t.accountId, t.savedAt)],
);

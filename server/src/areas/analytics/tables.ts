import type { AnalyticsEvent } from "@velmo/protocol";
import { bigint, index, integer, jsonb, pgTable, serial, text, unique } from "drizzle-orm/pg-core";
import { ofAccount } from "../accounts/tables.ts";
import { moment } from "../../database/columns.ts";

/** A visitor's events hang on her window. Once she has signed in, the window is hers, and its events with it. */
export const anonymousWindows = pgTable(
  "anonymous_windows",
  {
    id: serial().primaryKey(),
    tokenHash: text("token_hash").notNull().unique(),
    ends: moment("ends").notNull(),
    accountId: ofAccount(),
  },
  (t) => [index("anonymous_windows_account").on(t.accountId), index("anonymous_windows_ends").on(t.ends)],
);

/** Belongs to an account or to a window, never to both. */
export const analyticsEvents = pgTable(
  "analytics_events",
  {
    id: bigint({ mode: "number" }).primaryKey().generatedAlwaysAsIdentity(),
    accountId: ofAccount(),
    windowId: integer("window_id").references(() => anonymousWindows.id, { onDelete: "cascade" }),
    eventId: text("event_id").notNull(),
    name: text().notNull(),
    feature: text().notNull(),
    happenedAt: moment("happened_at").notNull(),
    event: jsonb().$type<AnalyticsEvent>().notNull(),
  },
  (t) => [
    unique().on(t.accountId, t.eventId),
    unique().on(t.windowId, t.eventId),
    index("analytics_events_account").on(t.accountId, t.name, t.happenedAt),
    index("analytics_events_window").on(t.windowId, t.name, t.happenedAt),
  ],
);

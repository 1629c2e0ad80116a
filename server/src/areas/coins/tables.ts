import { index, integer, pgTable, serial, text, unique } from "drizzle-orm/pg-core";
import { moment } from "../../database/columns.ts";
import { ofAccount } from "../accounts/tables.ts";

/** What was paid, below 0, or given, above it. What study brings in stands in `study_days`: one sum for each day. */
export const coinEntries = pgTable(
  "coin_entries",
  {
    id: serial().primaryKey(),
    accountId: ofAccount().notNull(),
    amount: integer().notNull(),
    reason: text().notNull(),
    /** What it was for: a card, a thing, a race. */
    reference: text().notNull().default(""),
    requestId: text("request_id").notNull(),
    at: moment("at").notNull(),
  },
  (t) => [unique().on(t.accountId, t.reason, t.requestId), index("coin_entries_sum").on(t.accountId, t.amount)],
);

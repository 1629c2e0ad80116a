import { customType, index, pgTable, text, timestamp, uuid } from "drizzle-orm/pg-core";
import { ofAccount } from "../accounts/tables.ts";

const bytes = customType<{ data: Buffer }>({ dataType: () => "bytea" });

/** Readings that a page plays again on another day: the newest of each text, as MP3. */
export const recordings = pgTable(
  "recordings",
  {
    id: uuid().primaryKey().defaultRandom(),
    accountId: ofAccount().notNull(),
    refText: text("ref_text").notNull(),
    sound: bytes().notNull(),
    madeAt: timestamp("made_at", { withTimezone: true }).notNull(),
  },
  (t) => [index("recordings_account").on(t.accountId), index("recordings_made").on(t.madeAt)],
);

import { pgTable, primaryKey, text } from "drizzle-orm/pg-core";
import { ofAccount } from "../accounts/tables.ts";

/** What his diary keeps of their talks: a line for each kind of talk and day, and never what she wrote. */
export const petChatSummaries = pgTable(
  "pet_chat_summaries",
  {
    accountId: ofAccount().notNull(),
    day: text().notNull(),
    kind: text().notNull(),
    line: text().notNull(),
  },
  (t) => [primaryKey({ columns: [t.accountId, t.day, t.kind] })],
);

import { index, integer, pgTable, serial, smallint, text, timestamp } from "drizzle-orm/pg-core";
import { ofAccount } from "../accounts/tables.ts";

/** Every monster that a learner has beaten; ladders and medals follow from here. */
export const monsterKills = pgTable(
  "monster_kills",
  {
    id: serial().primaryKey(),
    accountId: ofAccount().notNull(),
    /** Its level, which is also what it counts for. */
    monster: smallint().notNull(),
    /** How many answers it took. */
    answers: integer().notNull(),
    /** The study day in Asia/Shanghai, yyyy-mm-dd. */
    day: text().notNull(),
    at: timestamp({ withTimezone: true }).notNull(),
  },
  (t) => [index("monster_kills_learner").on(t.accountId, t.at), index("monster_kills_day").on(t.day)],
);

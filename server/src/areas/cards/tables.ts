import { boolean, index, integer, pgTable, primaryKey, text, timestamp, uuid } from "drizzle-orm/pg-core";
import { ofAccount } from "../accounts/tables.ts";
import { words } from "../words/tables.ts";

const owner = () => ofAccount().notNull();
const moment = (name: string) => timestamp(name, { withTimezone: true }).notNull();

/** A card is known by its word. */
export const ownedCards = pgTable(
  "owned_cards",
  {
    accountId: owner(),
    wordId: integer("word_id")
      .notNull()
      .references(() => words.id),
    at: moment("at"),
    /** Won, and not looked at since. */
    isNew: boolean("is_new").notNull().default(false),
  },
  (t) => [primaryKey({ columns: [t.accountId, t.wordId] })],
);

/** A run through words of a card book. It goes on on another day and on another phone. */
export const cardSessions = pgTable(
  "card_sessions",
  {
    id: uuid().primaryKey().defaultRandom(),
    accountId: owner(),
    cardBookId: integer("card_book_id").notNull(),
    mode: text().notNull(),
    wordIds: integer("word_ids").array().notNull(),
    done: integer().array().notNull().default([]),
    at: moment("at"),
  },
  (t) => [index("card_sessions_account").on(t.accountId, t.cardBookId)],
);

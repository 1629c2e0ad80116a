import {
  boolean,
  index,
  integer,
  pgTable,
  primaryKey,
  serial,
  text,
  timestamp,
  unique,
  uuid,
} from "drizzle-orm/pg-core";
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

/** What was paid, below 0, or given. What study brings in isn't written here: it follows from the answers. */
export const coinEntries = pgTable(
  "coin_entries",
  {
    id: serial().primaryKey(),
    accountId: owner(),
    amount: integer().notNull(),
    /** The card that was drawn for it. */
    wordId: integer("word_id").references(() => words.id),
    requestId: text("request_id").notNull(),
    at: moment("at"),
  },
  (t) => [unique().on(t.accountId, t.requestId)],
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

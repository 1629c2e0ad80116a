import { sql } from "drizzle-orm";
import { index, integer, jsonb, pgTable, primaryKey, smallint, text, unique, uuid } from "drizzle-orm/pg-core";
import { moment } from "../../database/columns.ts";
import { accounts, ofAccount } from "../accounts/tables.ts";
import type { RaceGame, RaceState } from "@velmo/protocol";

export const races = pgTable(
  "races",
  {
    id: uuid().primaryKey().defaultRandom(),
    /** Nobody, once she has deleted her account: the others' stakes are still accounted for. */
    hostId: integer("host_id").references(() => accounts.id, { onDelete: "set null" }),
    game: text().$type<RaceGame>().notNull(),
    status: text().$type<RaceState["status"]>().notNull().default("lobby"),
    stake: integer().notNull(),
    units: text().array().notNull(),
    words: integer().notNull(),
    madeAt: moment("made_at").notNull(),
    startAt: moment("start_at"),
    /** In the lobby the latest start, later the end. */
    expiresAt: moment("expires_at").notNull(),
    /** What has been staked when it began, and who had it; nobody when no one came home in time. */
    pot: integer().notNull().default(0),
    winnerId: integer("winner_id").references(() => accounts.id, { onDelete: "set null" }),
    winnerName: text("winner_name").notNull().default(""),
    bonus: integer().notNull().default(0),
  },
  (t) => [
    index("races_open")
      .on(t.expiresAt)
      .where(sql`status in ('lobby', 'running')`),
  ],
);

const race = () =>
  uuid("race_id")
    .notNull()
    .references(() => races.id, { onDelete: "cascade" });

export const onePlace = "race_players_rank";

/** Who is invited, and how far those have come who joined. */
export const racePlayers = pgTable(
  "race_players",
  {
    raceId: race(),
    accountId: ofAccount().notNull(),
    seat: smallint().notNull(),
    joinedAt: moment("joined_at"),
    /** Words done, and of the present stage which. */
    turn: integer().notNull().default(0),
    cleared: integer().array().notNull().default([]),
    wrong: integer().notNull().default(0),
    /** Wrong answers to the present board: each makes the next pause longer. */
    misses: integer().notNull().default(0),
    /** The next answer is taken from then on. */
    waitsUntil: moment("waits_until"),
    finishedAt: moment("finished_at"),
    rank: smallint(),
  },
  (t) => [
    primaryKey({ columns: [t.raceId, t.accountId] }),
    index("race_players_account").on(t.accountId),
    // Whoever comes home in the same moment as another gets the next one, without a look at the whole race.
    unique(onePlace).on(t.raceId, t.rank),
  ],
);

/** The words in their order, copied from the book. Their ids are made for this race, so none tells which belongs to which. */
export const raceWords = pgTable(
  "race_words",
  {
    raceId: race(),
    position: smallint().notNull(),
    word: text().notNull(),
    meaning: text().notNull(),
    wordId: text("word_id").notNull(),
    choiceId: text("choice_id").notNull(),
    /** The wrong meanings beside it, where a monster asks. */
    others: jsonb().$type<{ id: string; text: string }[]>().notNull(),
  },
  (t) => [primaryKey({ columns: [t.raceId, t.position] })],
);

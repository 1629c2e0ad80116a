import { refusal } from "@velmo/rules";
import { and, eq, sql, type SQL } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";
import { prepared } from "../../database/prepared.ts";
import { Refusal } from "../../http/refusal.ts";
import { coinEntries } from "./tables.ts";

/*
 * One purse for everything that coins buy. What study brings in stands in `study_days`; all else is an entry here, with
 * its reason, in the transaction of what it pays. Whoever spends holds the learner first (`holdLearner`).
 */

export type CoinReason =
  | "card"
  | "purchase"
  | "blind_box"
  | "use"
  | "check_in"
  | "level"
  | "friend"
  | "race_stake"
  | "race_back"
  | "race_win"
  | "race_bonus"
  | "gift";

export type CoinEntry = {
  reason: CoinReason;
  /** What it was for: a card, a thing, a race. */
  reference?: string;
  /** One for each reason and wish: the same again is the same entry. */
  requestId: string;
  at: Date;
};

/** Each word brings in a coin a day, learned or reviewed; the rest was paid or given. */
export async function coinsOf(db: Queries, accountId: number) {
  const [purse] = await prepared<{ coins: number }>(db, sql`select ${coinsIn(sql`${accountId}::int`)} coins`);
  return purse!.coins;
}

/** The same for a query of one's own. */
export const coinsIn = (accountId: SQL) => sql`(
  coalesce((select sum(coins) from study_days where account_id = ${accountId}), 0)
  + coalesce((select sum(amount) from coin_entries where account_id = ${accountId}), 0))::int`;

/** Pays, inside a transaction that holds the learner. Without enough coins nothing of it happens. */
export async function spend(turn: Queries, accountId: number, amount: number, entry: CoinEntry) {
  const coins = await coinsOf(turn, accountId);
  if (coins < amount) throw coinsMissing(amount - coins);
  await write(turn, accountId, -amount, entry);
}

/** Gives coins; they need no hold. */
export const earn = (turn: Queries, accountId: number, amount: number, entry: CoinEntry) =>
  write(turn, accountId, amount, entry);

/** Gives coins, each reason and request once. Answers for what she got some just now. */
export async function earnOnce(turn: Queries, accountId: number, entries: (CoinEntry & { amount: number })[]) {
  const given = await turn
    .insert(coinEntries)
    .values(entries.filter(({ amount }) => amount).map((entry) => ({ accountId, ...entry })))
    .onConflictDoNothing()
    .returning({ reason: coinEntries.reason });
  return given.map(({ reason }) => reason);
}

/** A second entry of the same reason and request is a mistake of ours, and ends the transaction. */
async function write(turn: Queries, accountId: number, amount: number, entry: CoinEntry) {
  if (amount) await turn.insert(coinEntries).values({ accountId, amount, ...entry });
}

/** What a request has paid for already. */
export async function paidFor(turn: Queries, accountId: number, reason: CoinReason, requestId: string) {
  const [entry] = await turn
    .select({ reference: coinEntries.reference })
    .from(coinEntries)
    .where(
      and(eq(coinEntries.accountId, accountId), eq(coinEntries.reason, reason), eq(coinEntries.requestId, requestId)),
    );
  return entry?.reference;
}

export const coinsMissing = (missing: number) => new Refusal(refusal("coinsMissing", missing));

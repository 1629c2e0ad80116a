import type { DiaryEvent } from "@velmo/protocol";
import { and, eq, sql } from "drizzle-orm";
import { studyDay } from "../../clock.ts";
import type { Queries } from "../../database/migrate.ts";
import { petDeeds } from "./tables.ts";

/** What the diary tells, and what only brings a medal. */
export type Deed = { kind: DiaryEvent["kind"] | "visit" | "study" | "friend" | "race_bonus"; item: string };

/** Writes down what was done with him: one row for each day, kind and thing, with its count. */
export const noteDeed = (turn: Queries, accountId: number, deed: Deed, at: Date) =>
  noteDeeds(turn, accountId, [deed], at);

/** Different ones at once. */
export const noteDeeds = (turn: Queries, accountId: number, deeds: Deed[], at: Date) =>
  turn
    .insert(petDeeds)
    .values(deeds.map(({ kind, item }) => ({ accountId, day: studyDay(at), kind, item, at })))
    .onConflictDoUpdate({
      target: [petDeeds.accountId, petDeeds.day, petDeeds.kind, petDeeds.item],
      set: { count: sql`${petDeeds.count} + 1` },
    });

/** He has come to a new level on that day. */
export const hasGrownOn = async (db: Queries, accountId: number, day: string) =>
  (await db.$count(
    petDeeds,
    and(eq(petDeeds.accountId, accountId), eq(petDeeds.day, day), eq(petDeeds.kind, "level")),
  )) > 0;

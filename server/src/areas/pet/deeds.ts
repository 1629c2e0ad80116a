import type { DiaryEvent } from "@velmo/protocol";
import { sql } from "drizzle-orm";
import { studyDay } from "../../clock.ts";
import type { Queries } from "../../database/migrate.ts";
import { petDeeds } from "./tables.ts";

/** What the diary tells, and what only brings a medal. */
export type Deed = { kind: DiaryEvent["kind"] | "visit" | "study" | "friend" | "race_bonus"; item: string };

/** Writes down what was done with him: one row for each day, kind and thing, with its count. */
export const noteDeed = (turn: Queries, accountId: number, { kind, item }: Deed, at: Date) =>
  turn
    .insert(petDeeds)
    .values({ accountId, day: studyDay(at), kind, item, at })
    .onConflictDoUpdate({
      target: [petDeeds.accountId, petDeeds.day, petDeeds.kind, petDeeds.item],
      set: { count: sql`${petDeeds.count} + 1` },
    });

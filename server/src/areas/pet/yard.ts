import { eq } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";
import { Refusal } from "../../http/refusal.ts";
import { holdLearner } from "../accounts/accounts.ts";
import { noteDeed } from "./deeds.ts";
import { petOf } from "./pet.ts";
import { petTrees } from "./tables.ts";

/** The plots of her yard in which a tree stands. */
export async function treesOf(db: Queries, accountId: number) {
  const trees = await db
    .select({ plot: petTrees.plot })
    .from(petTrees)
    .where(eq(petTrees.accountId, accountId))
    .orderBy(petTrees.plot);
  return trees.map(({ plot }) => plot);
}

export async function plantTree(turn: Queries, accountId: number, plot: number, now: Date) {
  await holdLearner(turn, accountId);
  if ((await petOf(turn, accountId, now)).level < 2) throw new Refusal("Zolu破壳后才能去院子种树");
  const planted = await turn.insert(petTrees).values({ accountId, plot }).onConflictDoNothing().returning();
  if (planted.length) await noteDeed(turn, accountId, { kind: "milestone", item: "plant" }, now);
  return treesOf(turn, accountId);
}

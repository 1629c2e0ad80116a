import { eq } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";
import { plans } from "../books/tables.ts";

/** What a learner has who never opened the plan sheet. */
export const firstPlan = {
  mainBookId: null as string | null,
  dayCount: 10,
  reviewCount: 0,
  studyModel: 0,
  minutes: null as number | null,
  chosenOn: null as string | null,
  doneOn: null as string | null,
};
export type Plan = typeof firstPlan;

export async function planOf(db: Queries, learnerId: number): Promise<Plan> {
  const [plan] = await db
    .select()
    .from(plans)
    .where(eq(plans.accountId, learnerId))
    .prepare("a learner's plan")
    .execute();
  return plan ?? firstPlan;
}

import { eq } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";
import { plans } from "./tables.ts";

/** The one book that a learner's plan, home and bookless answers belong to; null takes it away. */
export async function setMainBook(db: Queries, learnerId: number, bookId: string | null) {
  await db
    .insert(plans)
    .values({ accountId: learnerId, mainBookId: bookId })
    .onConflictDoUpdate({ target: plans.accountId, set: { mainBookId: bookId } });
}

export async function mainBookOf(db: Queries, learnerId: number) {
  const [plan] = await db.select({ bookId: plans.mainBookId }).from(plans).where(eq(plans.accountId, learnerId));
  return plan?.bookId ?? null;
}

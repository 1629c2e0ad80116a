import type { Body, ReadingRange } from "@velmo/protocol";
import { eq } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";
import { Refusal } from "../../http/refusal.ts";
import { usualRange, type Range } from "./offer.ts";
import { readingRanges } from "./tables.ts";

export async function rangeOf(db: Queries, accountId: number | undefined): Promise<Range> {
  if (accountId === undefined) return usualRange;
  const [hers] = await db.select().from(readingRanges).where(eq(readingRanges.accountId, accountId));
  return hers ?? usualRange;
}

export async function saveRange(
  db: Queries,
  accountId: number,
  { lexileMin: lowest = 0, lexileMax: highest = 0 }: Body<"/kq/seed/reading/lexile/profile">,
) {
  if (lowest >= highest) throw new Refusal("请输入有效的阅读区间");
  await db
    .insert(readingRanges)
    .values({ accountId, lowest, highest })
    .onConflictDoUpdate({ target: readingRanges.accountId, set: { lowest, highest } });
}

/** Nobody has measured her officially, so there is nothing but the range. */
export const asProfile = ({ lowest, highest }: Range): ReadingRange => ({
  official: false,
  recommendedLexileMin: lowest,
  recommendedLexileMax: highest,
});

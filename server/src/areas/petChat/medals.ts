import { sql } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";

/** There is one for the first time, whatever it was. */
const forAll = ["outfit", "furniture", "study", "purchase", "blind_box", "friend", "race_bonus"];

/** The medal that a deed brings, if it brings one. */
function medalFor(kind: string, item: string) {
  if (forAll.includes(kind)) return kind;
  if (kind === "milestone" && item === "plant") return "plant";
  return kind === "milestone" && item === "garden" ? undefined : `${kind}:${item}`;
}

/** Her medals, each with the moment in which it was won. They follow from what was done, so none can get lost. */
export async function medalsOf(db: Queries, accountId: number): Promise<Record<string, number>> {
  const { rows } = await db.execute<{ kind: string; item: string; at: number }>(sql`
    select kind, item, (extract(epoch from min(at)) * 1000)::float8 at from pet_deeds where account_id = ${accountId} group by 1, 2`);
  const medals: Record<string, number> = {};
  for (const { kind, item, at } of rows) {
    const medal = medalFor(kind, item);
    if (medal) medals[medal] = Math.min(medals[medal] ?? Infinity, Math.floor(at));
  }
  return medals;
}

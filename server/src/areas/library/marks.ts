import type { ContentKind } from "@velmo/protocol";
import { and, eq, inArray, sql } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";
import { marks } from "./tables.ts";

export type Content = { kind: ContentKind; id: string };
export type Flag = 0 | 1;

const one = [marks.accountId, marks.kind, marks.id];

/**
 * She has just studied it: it leads the recent ones, and isn't new any more. `percent` never falls. `place` is where
 * she stopped, by the names that lists send, such as `lastSentenceUid`; the newest counts.
 */
export async function noteStudy(
  db: Queries,
  accountId: number,
  { kind, id, percent = 0, place }: Content & { percent?: number; place?: Record<string, unknown> },
  now: Date,
) {
  const whole = Math.round(Math.min(100, Math.max(1, percent)));
  await db
    .insert(marks)
    .values({ accountId, kind, id, percent: whole, place, studiedAt: now })
    .onConflictDoUpdate({
      target: one,
      set: { percent: sql`greatest(${marks.percent}, ${whole})`, studiedAt: now, ...(place && { place }) },
    });
}

/** Names the state that is wished for, and answers the one in force. A repeat doesn't move it to the top. */
export async function setFavourite(db: Queries, accountId: number, { kind, id }: Content, flag: number, now: Date) {
  const favouredAt = flag ? now : null;
  await db
    .insert(marks)
    .values({ accountId, kind, id, favouredAt })
    .onConflictDoUpdate({
      target: one,
      set: { favouredAt: flag ? sql`coalesce(${marks.favouredAt}, excluded.favoured_at)` : null },
    });
  return { favoriteFlag: (flag ? 1 : 0) as Flag };
}

export type Marks = {
  favoriteFlag: Flag;
  progressPercent: number;
  place: Record<string, unknown> | null;
  touchedAt: Date | null;
};

/** What she did with these, by their ids. One that she never touched, and all for a visitor, are missing. */
export async function marksOf(
  db: Queries,
  accountId: number | undefined,
  kind: ContentKind,
  ids: readonly string[],
): Promise<Map<string, Marks>> {
  if (accountId === undefined || !ids.length) return new Map();
  const rows = await db
    .select()
    .from(marks)
    .where(and(eq(marks.accountId, accountId), eq(marks.kind, kind), inArray(marks.id, [...ids])));
  return new Map(
    rows.map(({ id, favouredAt, percent, place, studiedAt }) => [
      id,
      { favoriteFlag: favouredAt ? 1 : 0, progressPercent: percent, place, touchedAt: studiedAt },
    ]),
  );
}

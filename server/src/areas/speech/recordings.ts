import { and, desc, eq, lt, ne } from "drizzle-orm";
import type { Database, Queries } from "../../database/migrate.ts";
import { recordings } from "./tables.ts";

/**
 * Takes the place of the learner's earlier readings of the same text, except the one before: a phone that couldn't keep
 * the new score still shows that one, and plays it. Answers with its id.
 */
export function keepRecording(db: Database, recording: Omit<typeof recordings.$inferInsert, "id">) {
  return db.transaction(async (tx) => {
    const sameText = and(eq(recordings.accountId, recording.accountId), eq(recordings.refText, recording.refText));
    const [before] = await tx
      .select({ id: recordings.id })
      .from(recordings)
      .where(sameText)
      .orderBy(desc(recordings.madeAt))
      .limit(1);
    if (before) await tx.delete(recordings).where(and(sameText, ne(recordings.id, before.id)));
    const [kept] = await tx.insert(recordings).values(recording).returning({ id: recordings.id });
    return kept!.id;
  });
}

export async function keptRecording(db: Queries, accountId: number, id: string) {
  const [found] = await db
    .select({ sound: recordings.sound })
    .from(recordings)
    .where(and(eq(recordings.id, id), eq(recordings.accountId, accountId)));
  return found?.sound;
}

const keptDays = 30;

/** A voice is personal: nobody keeps it longer than it is of use. */
export const forgetRecordings = (db: Queries, now: Date) =>
  db.delete(recordings).where(lt(recordings.madeAt, new Date(now.getTime() - keptDays * 86_400_000)));

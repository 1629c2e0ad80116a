import type { SocraticFavorite } from "@velmo/protocol";
import { and, asc, eq } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";
import { tutorFavourites } from "./tables.ts";

export async function favouritesOf(db: Queries, sessionId: string): Promise<SocraticFavorite[]> {
  const rows = await db
    .select()
    .from(tutorFavourites)
    .where(eq(tutorFavourites.sessionId, sessionId))
    .orderBy(asc(tutorFavourites.markedAt));
  return rows.map(({ sentence, meaning }) => ({
    targetKey: `${sessionId} ${sentence}`,
    active: true,
    kind: "SENTENCE",
    content: { text: sentence, meaning },
  }));
}

export const keepSentence = (db: Queries, favourite: typeof tutorFavourites.$inferInsert) =>
  db.insert(tutorFavourites).values(favourite).onConflictDoNothing();

export const dropSentence = (db: Queries, sessionId: string, sentence: string) =>
  db
    .delete(tutorFavourites)
    .where(and(eq(tutorFavourites.sessionId, sessionId), eq(tutorFavourites.sentence, sentence)));

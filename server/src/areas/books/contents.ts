import { and, eq, isNull, or, sql } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";
import { wordsOf } from "./wordsOf.ts";
import { isPersonal, personalBooks, type PersonalBookId } from "./rights.ts";
import { bookEntries, units } from "./tables.ts";

/** A word's place in a book, as one learner sees it. */
export type Entry = {
  /** 0 in the personal lists, which have no entries of their own. */
  bookWordId: number;
  wordId: number;
  unitId: number;
  /** She put the word into a system book herself. */
  added: boolean;
};

export type Unit = { id: number; name: string };

/** A book's units in order. A personal list is one unit. */
export async function unitsOf(db: Queries, bookId: string): Promise<Unit[]> {
  if (isPersonal(bookId)) return [{ id: 0, name: personalBooks[bookId] }];
  return db
    .select({ id: units.id, name: units.name })
    .from(units)
    .where(eq(units.bookId, bookId))
    .orderBy(units.position, units.id);
}

/**
 * The words of a book, or of one of its units, in the order of its pages. In a system book the words that this learner
 * added stand at the end of their unit. Plans, counters and lists all read a book through here.
 */
export async function entriesOf(db: Queries, learnerId: number, bookId: string, unitId?: number): Promise<Entry[]> {
  if (isPersonal(bookId)) return personalEntries(db, learnerId, bookId);
  const inUnit = unitId === undefined ? undefined : eq(bookEntries.unitId, unitId);
  return db
    .select({
      bookWordId: bookEntries.id,
      wordId: bookEntries.wordId,
      unitId: bookEntries.unitId,
      added: sql<boolean>`${bookEntries.addedBy} is not null`,
    })
    .from(bookEntries)
    .innerJoin(units, eq(units.id, bookEntries.unitId))
    .where(
      and(eq(bookEntries.bookId, bookId), inUnit, or(isNull(bookEntries.addedBy), eq(bookEntries.addedBy, learnerId))),
    )
    .orderBy(units.position, units.id, bookEntries.position, bookEntries.id);
}

async function personalEntries(db: Queries, learnerId: number, bookId: PersonalBookId): Promise<Entry[]> {
  const { rows } = await db.execute<{ wordId: number }>(
    sql`select word_id "wordId" from ${wordsOf(learnerId, bookId)} book order by place`,
  );
  return rows.map(({ wordId }) => ({ bookWordId: 0, wordId, unitId: 0, added: false }));
}

import { and, asc, eq, sql } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";
import { wordStates } from "../words/tables.ts";
import { isPersonal, personalBooks, type PersonalBookId } from "./rights.ts";
import { units } from "./tables.ts";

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
  return db.select({ id: units.id, name: units.name }).from(units).where(eq(units.bookId, bookId)).orderBy(units.position, units.id);
}

/**
 * The words of a book, or of one of its units, in the order of its pages. In a system book the words that this learner
 * added stand at the end of their unit. Plans, counters and lists all read a book through here.
 */
export async function entriesOf(db: Queries, learnerId: number, bookId: string, unitId?: number): Promise<Entry[]> {
  if (isPersonal(bookId)) return personalEntries(db, learnerId, bookId);
  const inUnit = unitId === undefined ? sql`` : sql`and unit_id = ${unitId}`;
  const { rows } = await db.execute<Entry>(sql`
    select entry.id as "bookWordId", entry.word_id as "wordId", entry.unit_id as "unitId", entry.added
    from (
      select id, word_id, unit_id, position, false as added from book_words where book_id = ${bookId} ${inUnit}
      union all
      select id, word_id, unit_id, id, true from added_words where account_id = ${learnerId} and book_id = ${bookId} ${inUnit}
    ) entry
    join units on units.id = entry.unit_id
    order by units.position, units.id, entry.added, entry.position, entry.id`);
  return rows;
}

/** Both lists keep their order between calls: favourites by their number, wrong words by the day they were first learned. */
async function personalEntries(db: Queries, learnerId: number, bookId: PersonalBookId): Promise<Entry[]> {
  const collection = bookId === "personal:collection";
  const found = await db
    .select({ wordId: wordStates.wordId })
    .from(wordStates)
    .where(and(eq(wordStates.accountId, learnerId), collection ? sql`${wordStates.wordNo} is not null` : eq(wordStates.wrong, true)))
    .orderBy(collection ? asc(wordStates.wordNo) : asc(wordStates.learnedOn), asc(wordStates.wordId));
  return found.map(({ wordId }) => ({ bookWordId: 0, wordId, unitId: 0, added: false }));
}

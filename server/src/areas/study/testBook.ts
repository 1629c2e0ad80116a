import type { Queries } from "../../database/migrate.ts";
import { books, bookWords, units } from "../books/tables.ts";
import { emptyRow } from "../words/stored.ts";
import { words } from "../words/tables.ts";

/** A small book for a test, five words a unit; gives the words' ids in order. */
export async function bookOf(db: Queries, id: string, spellings: string[], ownerId: number | null = null) {
  await db.insert(books).values({ id, name: `Book ${id}`, ownerId });
  const made = await db
    .insert(words)
    .values(spellings.map((word) => ({ word, taught: true, brief: "[]", row: emptyRow })))
    .onConflictDoUpdate({ target: words.word, set: { taught: true } })
    .returning({ id: words.id });
  const names = spellings
    .filter((_, index) => index % 5 === 0)
    .map((_, position) => ({ bookId: id, name: `Unit ${position + 1}`, position }));
  const rooms = await db.insert(units).values(names).returning({ id: units.id });
  await db.insert(bookWords).values(
    made.map((word, position) => ({
      bookId: id,
      unitId: rooms[Math.floor(position / 5)]!.id,
      wordId: word.id,
      position,
    })),
  );
  return made.map((word) => word.id);
}

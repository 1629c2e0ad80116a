import type { BookRecord, SentenceBookUnit } from "@velmo/protocol";
import { and, eq, isNull, sql } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";
import { unitsOf } from "./contents.ts";
import type { ReadableBook } from "./rights.ts";
import { ownBooks } from "./shelf.ts";
import { books, units } from "./tables.ts";

/** The saved single sentences, her own sentence books, and the textbooks: word books whose units have a lesson to read. */
export async function sentenceBooks(db: Queries, learnerId: number): Promise<BookRecord[]> {
  const textbooks = await db
    .select({
      id: books.id,
      bookName: books.name,
      pic: books.cover,
      categoryName: books.category,
      sentenceCount: sql<number>`sum(jsonb_array_length(${units.lesson} -> 'lines'))::int`,
    })
    .from(books)
    .innerJoin(units, eq(units.bookId, books.id))
    .where(and(isNull(books.ownerId), books.hasPage, sql`jsonb_typeof(${units.lesson}) = 'object'`))
    .groupBy(books.id)
    .orderBy(books.position);
  const favourites = { id: "0", bookName: "我的收藏", pic: "", categoryName: "" };
  const own = [favourites, ...(await ownBooks(db, learnerId, "sentence"))];
  return [
    ...own.map((book) => ({ ...book, type: 0, wordCount: 0, sentenceCount: 0, sys: 2 })),
    ...textbooks.map((book) => ({ ...book, type: 0, wordCount: 0, sys: 1 })),
  ];
}

/** A unit of an own book has a number, one of a system book is called by its name. */
export async function sentenceUnits(db: Queries, book: ReadableBook): Promise<SentenceBookUnit[]> {
  return (await unitsOf(db, book.id)).map(({ id, name }) => ({ unitId: book.system ? name : id, unitName: name }));
}

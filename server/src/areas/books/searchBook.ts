import type { SearchHit } from "@velmo/protocol";
import type { Queries } from "../../database/migrate.ts";
import { asHits, hits, type Paging } from "../words/search.ts";
import { entriesOf, unitsOf } from "./contents.ts";
import type { ReadableBook } from "./rights.ts";

/** In one book, each hit with its place: a system book's unit by name, an own book's by number. */
export async function searchBook(
  db: Queries,
  learnerId: number,
  book: ReadableBook,
  typed: string,
  { pageNum, pageSize }: Paging,
): Promise<SearchHit[]> {
  const entries = new Map((await entriesOf(db, learnerId, book.id)).map((entry) => [entry.wordId, entry]));
  const ids = await hits(db, typed, [...entries.keys()]);
  const unitNames = new Map((await unitsOf(db, book.id)).map(({ id, name }) => [id, name]));
  return asHits(db, ids.slice((pageNum - 1) * pageSize, pageNum * pageSize), (id) => {
    const { bookWordId, unitId } = entries.get(id)!;
    return { bookWordId, unitId: unitNames.get(unitId) ?? "", tagId: book.system ? 0 : unitId };
  });
}

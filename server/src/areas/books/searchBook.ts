import type { SearchHit } from "@velmo/protocol";
import { and, eq, ne, sql } from "drizzle-orm";
import { among } from "../../database/among.ts";
import type { Queries } from "../../database/migrate.ts";
import { asHits, hits, type Paging } from "../words/search.ts";
import { simplified } from "../words/simplified.ts";
import { wordStates } from "../words/tables.ts";
import { entriesOf, unitsOf, type Entry } from "./contents.ts";
import type { ReadableBook } from "./rights.ts";

/**
 * In one book, each hit with its places: a system book's unit by name, an own book's by number. Words to which the
 * learner gave a meaning of her own are found and shown by it, as her list has them.
 */
export async function searchBook(
  db: Queries,
  learnerId: number,
  book: ReadableBook,
  typed: string,
  { pageNum, pageSize }: Paging,
): Promise<SearchHit[]> {
  const places = new Map<number, Entry[]>();
  for (const entry of await entriesOf(db, learnerId, book.id))
    places.set(entry.wordId, [...(places.get(entry.wordId) ?? []), entry]);
  const inBook = [...places.keys()];
  const meanings = await ownMeanings(db, learnerId, inBook);
  const ids = new Set([...(await meantBy(meanings, typed)), ...(await hits(db, typed, inBook))]);
  const shown = [...ids].flatMap((id) => places.get(id)!).slice((pageNum - 1) * pageSize, pageNum * pageSize);
  const unitNames = new Map((await unitsOf(db, book.id)).map(({ id, name }) => [id, name]));
  return asHits(
    db,
    shown.map((entry) => entry.wordId),
    (index) => {
      const { wordId, bookWordId, unitId } = shown[index]!;
      const wordExplain = meanings.get(wordId);
      const place = { bookWordId, unitId: unitNames.get(unitId) ?? "", tagId: book.system ? 0 : unitId };
      return wordExplain ? { ...place, wordExplain } : place;
    },
  );
}

const called = sql<string>`coalesce(nullif(${wordStates.ownMeaning}, ''), ${wordStates.lentMeaning})`;
async function ownMeanings(db: Queries, learnerId: number, wordIds: number[]) {
  const rows = await db
    .select({ wordId: wordStates.wordId, lines: called })
    .from(wordStates)
    .where(and(eq(wordStates.accountId, learnerId), ne(called, ""), among(wordStates.wordId, wordIds)));
  return new Map(rows.map(({ wordId, lines }) => [wordId, lines]));
}

async function meantBy(meanings: Map<number, string>, typed: string) {
  const wanted = (await simplified(typed)).trim();
  if (!/\p{Script=Han}/u.test(wanted)) return [];
  const read = await Promise.all([...meanings].map(async ([id, lines]) => ({ id, text: await simplified(lines) })));
  return read.filter(({ text }) => text.includes(wanted)).map(({ id }) => id);
}

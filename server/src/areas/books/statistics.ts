import type { BookStatEntry } from "@velmo/protocol";
import { sql } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";
import { phoneticIndex } from "../words/phoneticIndex.ts";
import type { PartKind } from "./related.ts";
import { wordsOf } from "./wordsOf.ts";

/** The parts that a book's words are made of, the most frequent first; sounds as they are taught. */
export async function bookStatistics(
  db: Queries,
  learnerId: number,
  bookId: string,
  kinds: readonly PartKind[],
): Promise<BookStatEntry[]> {
  const taught = phoneticIndex.map(({ phonetic }) => phonetic);
  const { rows } = await db.execute<BookStatEntry>(sql`
    select key, count(*)::int count, array_agg(word_id order by book.place) "wordIds", ${kinds.length > 1 ? sql`kind` : sql`null`} type
    from word_parts part join ${wordsOf(learnerId, bookId)} book using (word_id)
    where kind = any(${sql.param(kinds)}::text[])
    group by kind, key
    order by array_position(${sql.param(kinds)}::text[], kind), case when kind = 'phoneme' then array_position(${sql.param(taught)}::text[], key) end, count desc, key`);
  return rows.map(({ type, ...part }) => (type ? { ...part, type } : part));
}

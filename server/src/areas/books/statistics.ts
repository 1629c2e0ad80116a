import type { BookStatEntry } from "@velmo/protocol";
import { sql } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";
import { phoneticIndex } from "../words/phoneticIndex.ts";
import type { PartKind } from "./related.ts";
import { wordsOf } from "./wordsOf.ts";

/** "room" in "bathroom" means what it means alone: half of the word, and no ending. */
const isHalf = sql`exists (select from words half, words whole where half.word = key and whole.id = min(word_id)
  and position((whole.record->>'cigen')::jsonb->'suffix'->>'explain' in half."row"->>'wordExplain') > 0)`;

/** The parts that a book's words are made of, the most frequent first; sounds as they are taught. */
export async function bookStatistics(
  db: Queries,
  learnerId: number,
  bookId: string,
  kinds: readonly PartKind[],
): Promise<BookStatEntry[]> {
  const taught = phoneticIndex.map(({ phonetic }) => phonetic);
  // Roots that are spelled alike have numbers, which are nobody's business.
  const { rows } = await db.execute<BookStatEntry>(sql`
    select split_part(key, ' ', 1) key, count, "wordIds", type from (
      select key, count(*)::int count, array_agg(word_id order by book.place) "wordIds",
        case when kind = 'suffix' and ${isHalf} then 'stem' else kind end type
      from word_parts part join ${wordsOf(learnerId, bookId)} book using (word_id)
      where kind = any(${sql.param(kinds)}::text[])
      group by kind, key) found
    order by array_position(${sql.param(kinds)}::text[], type), case when type = 'phoneme' then array_position(${sql.param(taught)}::text[], key) end, count desc, key`);
  return rows.map(({ type, ...part }) => (kinds.length > 1 ? { ...part, type } : part));
}

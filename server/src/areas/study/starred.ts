import { sql } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";

const aFew = 3;

/** Words that she starred and never learned, the oldest first: no book brings them back by itself. */
export async function starredToLearn(db: Queries, learnerId: number) {
  const { rows } = await db.execute<{ wordId: number; word: string }>(sql`
    select word_id "wordId", word from word_states join words on id = word_id
    where account_id = ${learnerId} and word_no is not null and learned_on is null and familiarity <> 2
    order by word_no limit ${aFew}`);
  return rows;
}

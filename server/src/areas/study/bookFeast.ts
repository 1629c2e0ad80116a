import type { BookFeast } from "@velmo/protocol";
import { sql } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";
import { studiedWordsOf } from "../books/wordsOf.ts";

/** As many plants as a meadow on a phone holds. */
const mostPlants = 60;
const mostHardest = 10;

/** What a learner sees on the evening on which she has learned a book's last word; nothing on any other. */
export async function bookFeast(
  db: Queries,
  learnerId: number,
  bookId: string,
  today: string,
): Promise<BookFeast | undefined> {
  const { rows } = await db.execute<BookFeast & { isToday: boolean }>(sql`
    with held as (select word.*, coalesce(s.known, 0) known, coalesce(s.lapses, 0) lapses, row_number() over (order by place) turn, count(*) over () total
      from ${studiedWordsOf(learnerId, bookId)} word left join word_states s on s.account_id = ${learnerId} and s.word_id = word.word_id)
    select (select max(learned_on) = ${today} from held) "isToday",
      (select count(distinct learned_on)::int from held) days,
      (select coalesce(json_agg(json_build_object('studyType', familiarity, 'known', known) order by turn), '[]') from held
        where total <= ${mostPlants} or floor(turn * ${mostPlants}::float / total) > floor((turn - 1) * ${mostPlants}::float / total)) plants,
      (select coalesce(json_agg(hard), '[]') from (select word_id "wordId", word, lapses from held join words on id = word_id
        where lapses > 0 and not wrong order by lapses desc, turn limit ${mostHardest}) hard) hardest`);
  const { isToday, ...feast } = rows[0]!;
  return isToday ? feast : undefined;
}

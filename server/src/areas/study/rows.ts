import type { WordRow } from "@velmo/protocol";
import { sql } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";

/** Words with a learner's status, in the order asked; unknown ids are left out. */
export async function wordRows(db: Queries, learnerId: number, wordIds: number[]): Promise<WordRow[]> {
  const { rows } = await db.execute<WordRow>(sql`
    select w.id, w.id "wordId", w.word, coalesce(s.familiarity, 0) "studyType", coalesce(s.familiarity, 0) type, case when s.wrong then -1 else 0 end "studyFlag",
      coalesce(s.repetition, 0) repetition, case when s.word_no is null then 0 else 1 end collect, coalesce(s.word_no, 0) "wordNo"
    from unnest(${sql.param(wordIds)}::int[]) with ordinality asked (id, place)
    join words w using (id) left join word_states s on s.account_id = ${learnerId} and s.word_id = w.id
    order by place`);
  return rows;
}

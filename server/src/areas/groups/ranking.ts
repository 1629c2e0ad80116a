import type { GroupMember } from "@velmo/protocol";
import { sql } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";
import { studyTotals } from "./tables.ts";

/** Counts anew how many words the members knew this morning, for those whose figure is of another day. */
async function bringTotalsUpToDate(db: Queries, groupId: number, today: string) {
  await db.execute(sql`
    insert into study_totals (account_id, day, words)
    select member.account_id, ${today}, (
      select count(*) from word_states s where s.account_id = member.account_id and s.learned_on < ${today} and s.repetition > 0)
    from group_members member left join study_totals total on total.account_id = member.account_id
    where member.group_id = ${groupId} and total.day is distinct from ${today}
    order by 1
    on conflict (account_id) do update set day = excluded.day, words = excluded.words`);
}

/** The learner's words of earlier days have changed: an answer came late, or she began a book anew. */
export const forgetTotal = (db: Queries, learnerId: number) =>
  db.delete(studyTotals).where(sql`account_id = ${learnerId}`);

/**
 * The members with their figures, in the order in which they joined. A point in the match is a word that was newly
 * learned: reviews can be had without end.
 */
export async function membersOf(db: Queries, groupId: number, today: string, showAll: boolean): Promise<GroupMember[]> {
  if (showAll) await bringTotalsUpToDate(db, groupId, today);
  const { rows } = await db.execute<GroupMember>(sql`
    with member as (select * from group_members where group_id = ${groupId}),
    learned as (
      select s.account_id, count(*)::int words from member join word_states s on s.account_id = member.account_id
      where s.learned_on = ${today} and s.repetition > 0 group by 1),
    reviewed as (
      select a.account_id, count(distinct a.word_id)::int words from member join answers a on a.account_id = member.account_id
      where a.day = ${today} and a.kind = 'review' and not a.skip group by 1)
    select account.user_no "userNo", member.name "userName", account.head_portrait "userHead",
      coalesce(learned.words, 0) "todayStudyCount", coalesce(reviewed.words, 0) "todayReviewCount",
      ${showAll ? sql`coalesce(total.words, 0) + coalesce(learned.words, 0)` : sql`0`} "totalStudyCount",
      coalesce(learned.words, 0) ${showAll ? sql`+ coalesce(total.words, 0)` : sql``} score
    from member join accounts account on account.id = member.account_id
    left join learned on learned.account_id = member.account_id
    left join reviewed on reviewed.account_id = member.account_id
    left join study_totals total on total.account_id = member.account_id
    order by member.joined_at, member.account_id`);
  return rows;
}

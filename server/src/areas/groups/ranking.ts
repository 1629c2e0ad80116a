import type { GroupMember } from "@velmo/protocol";
import { sql } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";
import { shownName } from "../accounts/names.ts";
import { studyTotals } from "./tables.ts";

/** How many words the members knew this morning: what they learned since their figure was last counted comes on top. */
async function bringTotalsUpToDate(db: Queries, groupId: number, today: string) {
  await db.execute(sql`
    insert into study_totals (account_id, day, words)
    select member.account_id, ${today}, coalesce(total.words, 0) + (
      select coalesce(sum(learned), 0) from study_days d
      where d.account_id = member.account_id and d.day >= coalesce(total.day, '') and d.day < ${today})
    from group_members member left join study_totals total on total.account_id = member.account_id
    where member.group_id = ${groupId} and (total.day is null or total.day < ${today})
    order by 1
    on conflict (account_id) do update set day = excluded.day, words = excluded.words`);
}

/** How far each member is with the words that the leader has put together: whoever gave them as a task sees who did it. */
export async function progressInBooks(db: Queries, groupId: number) {
  const { rows: held } = await db.execute<{ id: number }>(sql`
    select distinct word_id id from group_books shared join books b on b.id = shared.book_id and b.owner_id is not null
    join book_words entry on entry.book_id = b.id where group_id = ${groupId}`);
  const ids = sql.param(held.map(({ id }) => id));
  const { rows } = await db.execute<{ userNo: string; learned: number }>(sql`
    select a.user_no "userNo", (select count(*)::int from word_states where account_id = a.id and word_id = any(${ids}::int[]) and repetition > 0) learned
    from group_members member join accounts a on a.id = member.account_id where group_id = ${groupId}`);
  return { words: held.length, learned: new Map(rows.map((one) => [one.userNo, one.learned])) };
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
    select account.user_no "userNo", member.name "userName", account.head_portrait "userHead",
      coalesce(today.learned, 0) "todayStudyCount", coalesce(today.reviewed, 0) "todayReviewCount",
      ${showAll ? sql`coalesce(total.words, 0) + coalesce(today.learned, 0)` : sql`0`} "totalStudyCount",
      coalesce(today.learned, 0) ${showAll ? sql`+ coalesce(total.words, 0)` : sql``} score
    from group_members member join accounts account on account.id = member.account_id
    left join study_days today on today.account_id = member.account_id and today.day = ${today}
    ${showAll ? sql`left join study_totals total on total.account_id = member.account_id` : sql``}
    where member.group_id = ${groupId}
    order by member.joined_at, member.account_id`);
  return rows.map((row) => ({ ...row, userName: shownName([row.userName, row.userNo.slice(-4)]) }));
}

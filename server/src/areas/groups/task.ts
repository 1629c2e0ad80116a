import type { GroupTask, PopInfo } from "@velmo/protocol";
import { sql } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";
import { prepared } from "../../database/prepared.ts";
import { taskPicture } from "./taskPicture.ts";

const daysNew = 7;

/** The newest task that a leader has given her and that she hasn't looked at yet, as the home shows it. */
export async function unseenTask(db: Queries, learnerId: number, now: Date): Promise<PopInfo | undefined> {
  const { rows } = await db.execute<{ groupId: number; name: string; content: string }>(sql`
    select g.id "groupId", g.name, p.content
    from group_members member join study_groups g on g.id = member.group_id join group_posts p on p.group_id = g.id
    where member.account_id = ${learnerId} and g.leader_id <> ${learnerId} and p.kind = 'announcement'
      and p.id > member.seen_post and p.created_at > ${new Date(now.getTime() - daysNew * 86_400_000).toISOString()}
    order by p.id desc limit 1`);
  const [task] = rows;
  return (
    task && {
      adImgUrl: taskPicture(task.name, task.content),
      type: 3,
      adRedirectUrl: `/pagesAccount/ipa_home/group/groupDetail?groupId=${task.groupId}`,
      title: `小组任务：${task.content}`,
    }
  );
}

export const taskSeen = (db: Queries, learnerId: number, groupId: number, postId: number) =>
  db.execute(sql`
    update group_members set seen_post = ${postId}
    where group_id = ${groupId} and account_id = ${learnerId} and seen_post < ${postId}`);

/** Nobody is reminded of last month's task. */
const daysOpen = 30;
/** As many as one sits down for. */
const aRun = 10;

/** How far she is with what the leader has put together for a group, or for the group that was given a task last. */
export async function taskFor(
  db: Queries,
  learnerId: number,
  now: Date,
  groupId?: number,
): Promise<GroupTask | undefined> {
  const [task] = await prepared<GroupTask>(
    db,
    sql`
    select g.id "groupId", words, learned, coalesce(left_over[1:${aRun}::int], '{}') next
    from group_members member join study_groups g on g.id = member.group_id
    join lateral (select max(id) id from group_posts where group_id = g.id and kind = 'announcement'
      and created_at > ${new Date(now.getTime() - daysOpen * 86_400_000).toISOString()}::timestamptz) post on post.id is not null
    join lateral (
      select count(*)::int words, count(*) filter (where is_learned)::int learned, array_agg(word_id order by place) filter (where not is_learned) left_over
      from (select entry.word_id, min(shared.position * 100000 + entry.position) place, bool_or(coalesce(s.repetition, 0) > 0) is_learned
        from group_books shared join books b on b.id = shared.book_id and b.owner_id is not null
        join book_words entry on entry.book_id = b.id
        left join word_states s on s.account_id = ${learnerId} and s.word_id = entry.word_id
        where shared.group_id = g.id group by 1) held) progress on words > 0
    where member.account_id = ${learnerId} and g.leader_id <> ${learnerId} and ${groupId ? sql`g.id = ${groupId}` : sql`learned < words`}
    order by post.id desc limit 1`,
  );
  return task;
}

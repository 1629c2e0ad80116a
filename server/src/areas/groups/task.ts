import type { GroupPostKind, GroupTask, PopInfo } from "@velmo/protocol";
import { sql } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";
import { prepared } from "../../database/prepared.ts";
import { lendMakersMeanings } from "../books/reading.ts";
import { closed, mayStand } from "./posts.ts";
import { taskPicture } from "./taskPicture.ts";

const daysNew = 7;

/** The newest task or message of a leader that is for her and that she hasn't looked at yet, as the home shows it. Tasks go first. */
export async function unseenTask(db: Queries, learnerId: number, now: Date): Promise<PopInfo | undefined> {
  type Post = { groupId: number; name: string; content: string; kind: GroupPostKind; isClass: boolean };
  const { rows } = await db.execute<Post>(sql`
    select g.id "groupId", g.name, p.content, p.kind, ${closed} "isClass"
    from group_members member join study_groups g on g.id = member.group_id join group_posts p on p.group_id = g.id
    where member.account_id = ${learnerId} and g.leader_id <> ${learnerId}
      and (p.all_members or exists (select from group_post_recipients where post_id = p.id and account_id = ${learnerId}))
      and p.id > case p.kind when 'message' then member.seen_message else member.seen_post end and p.created_at > ${new Date(now.getTime() - daysNew * 86_400_000).toISOString()}
    order by p.kind, p.id desc limit 20`);
  const post = rows.find(({ content, isClass }) => mayStand(content, isClass));
  if (!post) return undefined;
  const heading = post.kind === "message" ? "组长的消息" : "小组任务";
  return {
    adImgUrl: taskPicture(post.name, post.content, heading),
    type: 3,
    adRedirectUrl: `/pagesAccount/ipa_home/group/groupDetail?groupId=${post.groupId}&posts=${post.kind}`,
    title: `${heading}：${post.content}`,
  };
}

export function postSeen(db: Queries, learnerId: number, groupId: number, postId: number, kind: GroupPostKind) {
  const seen = kind === "message" ? sql`seen_message` : sql`seen_post`;
  return db.execute(sql`
    update group_members set ${seen} = ${postId}
    where group_id = ${groupId} and account_id = ${learnerId} and ${seen} < ${postId}`);
}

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
      from (select entry.word_id, min(array[shared.position, unit.position, entry.position]) place, bool_or(coalesce(s.repetition, 0) > 0) is_learned
        from group_books shared join books b on b.id = shared.book_id and b.owner_id is not null
        join book_words entry on entry.book_id = b.id join units unit on unit.id = entry.unit_id
        left join word_states s on s.account_id = ${learnerId} and s.word_id = entry.word_id
        where shared.group_id = g.id group by 1) held) progress on words > 0
    where member.account_id = ${learnerId} and g.leader_id <> ${learnerId} and ${groupId ? sql`g.id = ${groupId}` : sql`learned < words`}
    order by post.id desc limit 1`,
  );
  if (task?.next.length)
    await lendMakersMeanings(
      db,
      learnerId,
      sql`entry.word_id = any(${sql.param(task.next)}::int[])
        and b.id in (select book_id from group_books where group_id = ${task.groupId})`,
    );
  return task;
}

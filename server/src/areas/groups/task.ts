import type { PopInfo } from "@velmo/protocol";
import { sql } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";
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

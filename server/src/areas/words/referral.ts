import type { Referral } from "@velmo/protocol";
import { sql } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";
import { inviteCodeOf } from "../accounts/accounts.ts";

const wordsForPoints = 10;
const pointsEach = 2;
const pointsAYuan = 10;
/** So many invited learners lead to the next level. */
const levelSteps = [5, 20, 50, 100];

const ruleFor = (hasHelpDesk: boolean) => `1. 把邀请码或邀请链接发给朋友，朋友用它注册后就会出现在这里。
2. 朋友学满 ${wordsForPoints} 个单词，你获得 ${pointsEach} 个积分。
3. 每 ${pointsAYuan} 个积分大约可以兑换 1 元奖金，兑换请${hasHelpDesk ? "联系客服" : "在“我的 › 投诉举报”留言"}。
4. 邀请满 ${levelSteps.join("、")} 人，级别各升一级。`;

/** What a learner's invitations have brought: points for each friend who really learns. */
export async function referralOf(db: Queries, learnerId: number, hasHelpDesk: boolean): Promise<Referral> {
  const { rows: invited } = await db.execute<{ userNo: string; activityNum: number }>(sql`
    select a.user_no "userNo", (select count(*)::int from word_states s where s.account_id = a.id and s.repetition > 0) "activityNum"
    from accounts a where a.inviter_id = ${learnerId} order by a.id`);
  const { rows } = await db.execute<{ paid: number }>(
    sql`select coalesce(sum(points), 0)::int paid from paid_points where account_id = ${learnerId}`,
  );
  const users = invited.map((user) => ({ ...user, score: user.activityNum >= wordsForPoints ? pointsEach : 0 }));
  const allFee = users.reduce((sum, { score }) => sum + score, 0);
  const gotFee = rows[0]!.paid;
  const getFee = Math.max(0, allFee - gotFee);
  return {
    proxyLevel: 1 + levelSteps.filter((step) => users.length >= step).length,
    code: await inviteCodeOf(db, learnerId),
    rule: ruleFor(hasHelpDesk),
    allFee,
    gotFee,
    getFee,
    canFee: Math.floor(getFee / pointsAYuan),
    users,
  };
}

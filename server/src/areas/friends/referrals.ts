import { sql } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";
import { prepared } from "../../database/prepared.ts";
import { earn } from "../coins/coins.ts";

const reward = 100;
const firstDayMs = 86_400_000;

/**
 * The first code that a new learner types within her first day brings both of them coins. Answers with how many. Two
 * newcomers who type each other's code are one pair, and get it once.
 */
export async function rewardFirstCode(turn: Queries, accountId: number, friendId: number, now: Date) {
  const { rowCount } = await turn.execute(sql`
    insert into pet_referrals (account_id, inviter_id, at, is_told)
    select id, ${friendId}, ${now}, false from accounts
    where id = ${accountId} and main_id is null and created_at > ${new Date(now.getTime() - firstDayMs)}
      and not exists (select from pet_referrals where account_id = ${friendId} and inviter_id = ${accountId})
    on conflict do nothing`);
  if (!rowCount) return undefined;
  const entry = { reason: "friend", requestId: `newcomer ${accountId}`, at: now } as const;
  for (const id of [accountId, friendId]) await earn(turn, id, reward, entry);
  return reward;
}

/** What newcomers with her code have brought since she was told last; nothing otherwise. */
export async function referralNews(db: Queries, inviterId: number) {
  const told = await prepared(
    db,
    sql`update pet_referrals set is_told = true where inviter_id = ${inviterId} and not is_told returning account_id`,
  );
  return told.length ? reward * told.length : undefined;
}

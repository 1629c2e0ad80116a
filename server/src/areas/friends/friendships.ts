import type { FriendEntry } from "@velmo/protocol";
import { and, eq, or, sql } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";
import { prepared } from "../../database/prepared.ts";
import { Refusal } from "../../http/refusal.ts";
import { holdLearners } from "../accounts/accounts.ts";
import { givenName, shownName, type GivenName } from "../accounts/names.ts";
import { noteDeed } from "../pet/deeds.ts";
import { holderOf } from "./homes.ts";
import { petFriends } from "./tables.ts";
import { shownPet } from "./visits.ts";

/** So many stand in a list at most, with the requests. */
const mostFriends = 100;

/** Her friends and open requests, the oldest first. */
export async function friendsOf(db: Queries, accountId: number): Promise<FriendEntry[]> {
  const rows = await prepared<Omit<FriendEntry, "name" | "pet"> & Parameters<typeof shownPet>[0] & { name: GivenName }>(
    db,
    sql`select ${givenName} name, home.code, friend.state, home.layout, pet.level from pet_friends friend
      join accounts account on account.id = friend.friend_id join pet_homes home on home.account_id = friend.friend_id
      join pets pet on pet.account_id = friend.friend_id where friend.account_id = ${accountId} and friend.state <> 'closed' order by friend.since, friend.friend_id`,
  );
  return rows.map(({ name, code, state, ...shown }) => ({ name: shownName(name), code, state, pet: shownPet(shown) }));
}

type Pair = [mine: number, other: number];
const rowOf = ([mine, other]: Pair) => and(eq(petFriends.accountId, mine), eq(petFriends.friendId, other));
const turned = ([mine, other]: Pair): Pair => [other, mine];

async function stateOf(db: Queries, pair: Pair) {
  const [row] = await db.select({ state: petFriends.state }).from(petFriends).where(rowOf(pair));
  return row?.state;
}

/** The friend whose code that is; nobody else opens his room or takes her treats. */
export async function friendWith(db: Queries, accountId: number, code: string) {
  const { id, state } = await holderOf(db, code, accountId);
  if (state !== "friend") throw new Refusal("你们还不是好友，先加好友吧");
  return id;
}

async function set(turn: Queries, pair: Pair, state: (typeof petFriends.$inferInsert)["state"], since: Date) {
  const [accountId, friendId] = pair;
  const { accountId: mine, friendId: other } = petFriends;
  await turn
    .insert(petFriends)
    .values({ accountId, friendId, state, since })
    .onConflictDoUpdate({ target: [mine, other], set: { state, since } });
}
export async function befriend(turn: Queries, pair: Pair, now: Date) {
  for (const side of [pair, turned(pair)]) {
    await set(turn, side, "friend", now);
    await noteDeed(turn, side[0], { kind: "friend", item: "" }, now);
  }
}

/** The first asks the second. */
export async function requestFrom(turn: Queries, pair: Pair, now: Date) {
  await set(turn, pair, "waiting", now);
  await set(turn, turned(pair), "incoming", now);
}

/** Whoever wants no requests from her isn't told of this one, and neither side hears why. */
export async function askFriend(turn: Queries, accountId: number, code: string, now: Date) {
  const { id: friendId } = await holderOf(turn, code);
  if (friendId === accountId) throw new Refusal("这是你自己的好友码，请输入好友的");
  const pair: Pair = [accountId, friendId];
  await holdLearners(turn, pair);
  const mine = await stateOf(turn, pair);
  if (mine === "friend" || mine === "waiting") return friendId;
  if (mine === "incoming") await befriend(turn, pair, now);
  else {
    const isFull = async (id: number) =>
      (await turn.$count(petFriends, and(eq(petFriends.accountId, id), sql`state <> 'closed'`))) >= mostFriends;
    if (await isFull(accountId)) throw new Refusal("好友已经满了，先整理一下好友列表吧");
    if ((await stateOf(turn, turned(pair))) === "closed" || (await isFull(friendId)))
      throw new Refusal("暂时加不了这位好友，可以请对方来加你");
    await requestFrom(turn, pair, now);
  }
  return friendId;
}

/** A no ends a friendship as well. From then on that side can't ask her; she can ask again herself. */
export async function answerFriend(turn: Queries, accountId: number, code: string, accept: boolean, now: Date) {
  const pair: Pair = [accountId, (await holderOf(turn, code)).id];
  await holdLearners(turn, pair);
  const state = await stateOf(turn, pair);
  if (accept) {
    if (state === "incoming") await befriend(turn, pair, now);
    else if (state !== "friend") throw new Refusal("这个好友申请已经不在了");
  } else if (state === "incoming" || state === "friend") {
    await turn.delete(petFriends).where(or(rowOf(pair), rowOf(turned(pair))));
    await set(turn, pair, "closed", now);
  }
}

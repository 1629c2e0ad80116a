import type { AccountNumbers, UserProfile } from "@velmo/protocol";
import { and, eq, isNull, ne, not, or, sql } from "drizzle-orm";
import { randomInt } from "node:crypto";
import type { Queries } from "../../database/migrate.ts";
import { loginNeeded, Refusal } from "../../http/refusal.ts";
import { isAvatar } from "./avatars.ts";
import { refuseFaults } from "./names.ts";
import { accounts, loginCodes, sessions } from "./tables.ts";

export type Slot = "a" | "b";

const newNumber = () => String(randomInt(100_000_000, 1_000_000_000));

/** The learner with that number; a number that nobody has yet makes a new one. */
export async function accountOf(db: Queries, mobile: string, inviteCode = "") {
  const mainWith = and(eq(accounts.mobile, mobile), isNull(accounts.mainId));
  for (;;) {
    const [known] = await db.select().from(accounts).where(mainWith);
    if (known?.mobileLeaves) await db.update(accounts).set({ mobileLeaves: false }).where(eq(accounts.id, known.id));
    if (known) return known;
    // Somebody else may have taken the number, or she herself on another phone: then look again.
    const [inviter] = inviteCode
      ? await db.select({ id: accounts.id }).from(accounts).where(eq(accounts.inviteCode, inviteCode))
      : [];
    await db
      .insert(accounts)
      .values({ userNo: newNumber(), mobile, inviterId: inviter?.id ?? null })
      .onConflictDoNothing();
  }
}

/** The learner whom a chat app knows by that id; one whom nobody has seen yet gets an account. */
export async function accountOfChatApp(db: Queries, openId: string) {
  for (;;) {
    const [known] = await db.select().from(accounts).where(eq(accounts.openId, openId));
    if (known) return known;
    await db.insert(accounts).values({ userNo: newNumber(), openId }).onConflictDoNothing();
  }
}

/** A main account's second self, which studies under a number of its own. */
export async function addSubAccount(db: Queries, main: { id: number; userNo: string }, slot: Slot) {
  await holdLearner(db, main.id);
  await db
    .insert(accounts)
    .values({ userNo: main.userNo + slot, mainId: main.id, slot })
    .onConflictDoUpdate({ target: [accounts.mainId, accounts.slot], set: { isOff: false } });
}

/** Nobody signs in to it any more, and who is signed in is out at once. What was learned there stays. */
export async function switchOff(db: Queries, mainId: number, slot: Slot) {
  const [sub] = await db
    .update(accounts)
    .set({ isOff: true })
    .where(and(eq(accounts.mainId, mainId), eq(accounts.slot, slot)))
    .returning({ id: accounts.id });
  if (sub) await db.delete(sessions).where(eq(sessions.accountId, sub.id));
}

/** Phone, sub-accounts and invitations are the main account's affair. */
export async function mainAccount(db: Queries, learnerId: number) {
  const [account] = await db.select().from(accounts).where(eq(accounts.id, learnerId));
  if (!account) throw loginNeeded();
  if (account.mainId !== null) throw new Refusal("请用主账号操作");
  return account;
}

/** A number that somebody else has is refused without a word about her. */
export async function bindMobile(db: Queries, learnerId: number, mobile: string) {
  const { mobile: bound, mobileLeaves } = await mainAccount(db, learnerId);
  if (bound && bound !== mobile && !mobileLeaves) throw new Refusal("请先解绑旧手机号");
  const isTaken = sql`exists (select 1 from accounts other where other.mobile = ${mobile} and other.main_id is null and other.id <> ${learnerId})`;
  // Two learners who bind the same number at the same moment take turns.
  await db.execute(sql`select pg_advisory_xact_lock(hashtextextended(${`mobile ${mobile}`}, 0))`);
  await db
    .update(accounts)
    .set({ mobile: null, mobileLeaves: false })
    .where(and(eq(accounts.mobile, mobile), eq(accounts.mobileLeaves, true), ne(accounts.id, learnerId)));
  const bind = await db
    .update(accounts)
    .set({ mobile, mobileLeaves: false })
    .where(and(eq(accounts.id, learnerId), not(isTaken)))
    .returning({ id: accounts.id });
  if (!bind.length) throw new Refusal("这个手机号不能绑定，请换一个");
}

export async function numbersOf(db: Queries, account: { id: number; userNo: string }): Promise<AccountNumbers> {
  const subs = await db
    .select({ userNo: accounts.userNo, slot: accounts.slot })
    .from(accounts)
    .where(and(eq(accounts.mainId, account.id), eq(accounts.isOff, false)));
  const inSlot = (slot: Slot) => subs.find((sub) => sub.slot === slot)?.userNo ?? "";
  return { userNo: account.userNo, userNoA: inSlot("a"), userNoB: inSlot("b") };
}

/** The sub-account of that number, if it belongs to the learner. A child doesn't get into her brother's. */
export async function ownSubAccount(db: Queries, learnerId: number, userNo: string) {
  const [sub] = await db
    .select({ id: accounts.id })
    .from(accounts)
    .where(and(eq(accounts.userNo, userNo), eq(accounts.isOff, false), eq(accounts.mainId, learnerId)));
  return sub;
}

/** One change at a time to what a learner has once: two phones of hers take turns. Her answers don't wait for it. */
export async function holdLearner(db: Queries, learnerId: number) {
  const [learner] = await db
    .select({ id: accounts.id })
    .from(accounts)
    .where(eq(accounts.id, learnerId))
    .for("no key update");
  if (!learner) throw loginNeeded();
}

/** Several learners, always in one order: two who hold each other would wait in a circle. */
export async function holdLearners(db: Queries, learnerIds: readonly number[]) {
  for (const id of learnerIds.toSorted((one, other) => one - other)) await holdLearner(db, id);
}

export async function profileOf(db: Queries, learnerId: number): Promise<UserProfile> {
  const [account] = await db.select().from(accounts).where(eq(accounts.id, learnerId));
  if (!account) throw loginNeeded(); // deleted on another phone
  const { mobile, mobileLeaves, nickname, headPortrait, mainId } = account;
  return {
    ...(await numbersOf(db, account)),
    mobile: (!mobileLeaves && mobile) || "",
    mobileBack: mobile ?? "",
    nickname,
    headPortrait,
    source: mainId === null ? "" : "sub",
    proxy: mainId === null,
  };
}

export const isNameless = async (db: Queries, learnerId: number) =>
  (await db.$count(accounts, and(eq(accounts.id, learnerId), eq(accounts.nickname, "")))) > 0;

export async function changeProfile(
  db: Queries,
  learnerId: number,
  { headUrl, nickname }: { headUrl?: string; nickname?: string },
) {
  if (headUrl === undefined && nickname === undefined) return;
  if (headUrl !== undefined && !isAvatar(headUrl)) throw new Refusal("请选择一个头像");
  if (nickname !== undefined && !nickname.trim()) throw new Refusal("昵称不能为空");
  refuseFaults(nickname ?? "", "名字");
  await db
    .update(accounts)
    .set({ headPortrait: headUrl, nickname: nickname?.trim() })
    .where(eq(accounts.id, learnerId));
}

/** What a learner has stored anywhere goes with her account. */
export async function deleteAccount(db: Queries, learnerId: number) {
  const [account] = await db.select().from(accounts).where(eq(accounts.id, learnerId));
  if (!account) throw loginNeeded();
  if (account.mainId !== null) throw new Refusal("子账号不能注销");
  await db.delete(accounts).where(or(eq(accounts.id, learnerId), eq(accounts.mainId, learnerId)));
  if (account.mobile) await db.delete(loginCodes).where(eq(loginCodes.mobile, account.mobile));
}

const codeSigns = "23456789ABCDEFGHJKLMNPQRSTUVWXYZ";

/** Made when it is first asked for, and the same ever after. */
export async function inviteCodeOf(db: Queries, learnerId: number): Promise<string> {
  const me = eq(accounts.id, learnerId);
  for (;;) {
    const [{ code } = { code: null }] = await db.select({ code: accounts.inviteCode }).from(accounts).where(me);
    if (code) return code;
    const fresh = Array.from({ length: 6 }, () => codeSigns[randomInt(codeSigns.length)]).join("");
    if (await db.$count(accounts, eq(accounts.inviteCode, fresh))) continue;
    await db
      .update(accounts)
      .set({ inviteCode: fresh })
      .where(and(me, isNull(accounts.inviteCode)));
  }
}

import { status, type Tokens } from "@velmo/protocol";
import { and, eq, gt, sql } from "drizzle-orm";
import { createHash, randomBytes } from "node:crypto";
import type { Queries } from "../../database/migrate.ts";
import { Refusal } from "../../http/refusal.ts";
import type { Learner } from "./learner.ts";
import { accounts, sessions } from "./tables.ts";

const day = 24 * 60 * 60 * 1000;

export const hashOf = (secret: string) => createHash("sha256").update(secret).digest("hex");
const newToken = () => randomBytes(24).toString("base64url");
const accessEnds = (now: Date) => new Date(now.getTime() + 7 * day);
/** Whoever comes now and then never has to sign in again. */
const refreshEnds = (now: Date) => new Date(now.getTime() + 180 * day);

/** A new pair of tokens. Only their hashes stay here. */
export async function signIn(db: Queries, accountId: number, now: Date): Promise<Tokens> {
  const tokens = { accessToken: newToken(), refreshToken: newToken() };
  await db.insert(sessions).values({
    accountId,
    accessHash: hashOf(tokens.accessToken),
    refreshHash: hashOf(tokens.refreshToken),
    accessEnds: accessEnds(now),
    refreshEnds: refreshEnds(now),
  });
  return tokens;
}

/** A child first reads what to tap on the phone's warning. */
const passMs = 3 * 60_000;
/** No token of a session can be taken for one. */
const passHash = (pass: string) => hashOf(`pass ${pass}`);

/** Signs her in at another address of this server, once and soon. It lies among the sessions, and opens nothing else. */
export async function newPass(db: Queries, accountId: number, now: Date) {
  const pass = newToken();
  const ends = new Date(now.getTime() + passMs);
  const session = { accountId, accessHash: passHash(newToken()), refreshHash: passHash(pass) };
  await db.insert(sessions).values({ ...session, accessEnds: now, refreshEnds: ends });
  return pass;
}
export async function signInByPass(db: Queries, pass: string, now: Date) {
  const [used] = await db
    .delete(sessions)
    .where(and(eq(sessions.refreshHash, passHash(pass)), gt(sessions.refreshEnds, now)))
    .returning({ accountId: sessions.accountId });
  if (!used) throw new Refusal("请重新登录");
  const [account] = await db.select({ userNo: accounts.userNo }).from(accounts).where(eq(accounts.id, used.accountId));
  return { tokenInfo: await signIn(db, used.accountId, now), userNo: account!.userNo };
}

/** A new access token in place of the old one, which is worth nothing from then on. */
export async function refresh(db: Queries, refreshToken: string, now: Date) {
  const accessToken = newToken();
  const [renewed] = await db
    .update(sessions)
    .set({ accessHash: hashOf(accessToken), accessEnds: accessEnds(now), refreshEnds: refreshEnds(now) })
    .where(and(eq(sessions.refreshHash, hashOf(refreshToken)), gt(sessions.refreshEnds, now)))
    .returning({ id: sessions.id });
  if (!renewed) throw new Refusal("登录已失效，请重新登录", status.refreshInvalid);
  return { accessToken };
}

export async function signOut(db: Queries, refreshToken: string) {
  await db.delete(sessions).where(eq(sessions.refreshHash, hashOf(refreshToken)));
}

/** Asked with every call: written once for each server, and planned once by the database. */
const named = (db: Queries) =>
  db
    .select({ id: accounts.id, userNo: accounts.userNo, ends: sessions.accessEnds })
    .from(sessions)
    .innerJoin(accounts, eq(accounts.id, sessions.accountId))
    .where(eq(sessions.accessHash, sql.placeholder("hash")))
    .prepare("whom a token names");
const questions = new WeakMap<Queries, ReturnType<typeof named>>();

/** Whom a token names: nobody without one. */
export async function learnerOf(db: Queries, token: unknown, now: Date): Promise<Learner | undefined> {
  if (typeof token !== "string" || !token) return undefined;
  const question = questions.get(db) ?? named(db);
  questions.set(db, question);
  const [found] = await question.execute({ hash: hashOf(token) });
  if (!found || found.ends <= now) throw new Refusal("登录已过期", status.tokenExpired);
  return { id: found.id, userNo: found.userNo };
}

import { status, type Tokens } from "@velmo/protocol";
import { eq } from "drizzle-orm";
import { createHash, randomBytes } from "node:crypto";
import type { Database, Queries } from "../../database/migrate.ts";
import { Refusal } from "../../http/refusal.ts";
import type { Learner } from "../../http/server.ts";
import { accounts, sessions } from "./tables.ts";

const day = 24 * 60 * 60 * 1000;

export const hashOf = (secret: string) => createHash("sha256").update(secret).digest("hex");

/** A new pair of tokens. Only their hashes stay here. */
export async function signIn(db: Queries, accountId: number, now: Date): Promise<Tokens> {
  const tokens = { accessToken: randomBytes(24).toString("base64url"), refreshToken: randomBytes(24).toString("base64url") };
  await db.insert(sessions).values({
    accountId,
    accessHash: hashOf(tokens.accessToken),
    refreshHash: hashOf(tokens.refreshToken),
    accessEnds: new Date(now.getTime() + 7 * day),
    refreshEnds: new Date(now.getTime() + 180 * day),
  });
  return tokens;
}

/** Whom a token names: nobody without one. */
export async function learnerOf(db: Database, token: unknown, now: Date): Promise<Learner | undefined> {
  if (typeof token !== "string" || !token) return undefined;
  const [found] = await db
    .select({ id: accounts.id, userNo: accounts.userNo, ends: sessions.accessEnds })
    .from(sessions)
    .innerJoin(accounts, eq(accounts.id, sessions.accountId))
    .where(eq(sessions.accessHash, hashOf(token)));
  if (!found || found.ends <= now) throw new Refusal("登录已过期", status.tokenExpired);
  return { id: found.id, userNo: found.userNo };
}

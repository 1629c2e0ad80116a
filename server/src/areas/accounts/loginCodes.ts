import { refusal } from "@velmo/rules";
import { and, count, desc, eq, gt, isNull, lt, or, sql } from "drizzle-orm";
import { randomBytes, randomInt, scrypt, timingSafeEqual } from "node:crypto";
import { promisify } from "node:util";
import { studyDay } from "../../clock.ts";
import type { Database } from "../../database/migrate.ts";
import { Refusal } from "../../http/refusal.ts";
import type { Settings } from "../../settings.ts";
import { hideCode, showCode } from "./shownCodes.ts";
import { codeTries, loginCodes } from "./tables.ts";

type Limits = Settings["loginCodes"];
export const codeFor = { binding: 2, login: 3 } as const;

const before = (now: Date, seconds: number) => new Date(now.getTime() - seconds * 1000);

// Four digits are soon tried out, so the hash is a slow one.
const slowHash = promisify(scrypt) as (code: string, salt: string, length: number) => Promise<Buffer>;
const hashed = async (code: string, salt: string) => `${salt}:${(await slowHash(code, salt, 32)).toString("hex")}`;

export async function sendCode(
  db: Database,
  limits: Limits,
  wish: { mobile: string; codeType: number; address: string; now: Date },
) {
  const { mobile, codeType, address, now } = wish;
  const code = String(randomInt(10_000)).padStart(4, "0");
  const codeHash = await hashed(code, randomBytes(8).toString("hex"));
  const id = await db.transaction(async (turn) => {
    // Requests that come at the same moment are counted one after the other.
    for (const key of [address, mobile])
      await turn.execute(sql`select pg_advisory_xact_lock(hashtextextended(${`login code ${key}`}, 0))`);
    const today = `${studyDay(now)}T00:00:00+08:00`;
    const sentTo = and(eq(loginCodes.mobile, mobile), gt(loginCodes.sentAt, before(now, 86_400)));
    const [number] = await turn
      .select({
        sent: sql<number>`count(*) filter (where used_at is null and sent_at >= ${today}::timestamptz)::int`,
        sentFromHere: sql<number>`count(*) filter (where used_at is null and address = ${address} and sent_at >= ${today}::timestamptz)::int`,
        // Who has just signed in needs another code to change her number.
        latest: sql<Date | null>`max(sent_at) filter (where code_type = ${codeType})`.mapWith(loginCodes.sentAt),
      })
      .from(loginCodes)
      .where(sentTo);
    const waited = number!.latest ? (now.getTime() - number!.latest.getTime()) / 1000 : Infinity;
    if (waited < limits.secondsBetween)
      throw new Refusal(refusal("codeSent", Math.ceil(limits.secondsBetween - waited)));
    if (number!.sent >= limits.perNumberADay || number!.sentFromHere >= limits.perNumberAndAddressADay)
      throw new Refusal("今天的验证码次数已用完，请明天再试");
    const fromHere = await turn.$count(
      loginCodes,
      and(eq(loginCodes.address, address), gt(loginCodes.sentAt, before(now, 3600))),
    );
    if (fromHere >= limits.perAddressAnHour) throw new Refusal("获取验证码过于频繁，请稍后再试");
    await turn.delete(loginCodes).where(lt(loginCodes.sentAt, before(now, 2 * 86_400)));
    const [row] = await turn
      .insert(loginCodes)
      .values({ mobile, codeType, codeHash, address, sentAt: now })
      .returning({ id: loginCodes.id });
    return row!.id;
  });
  if (!limits.service) {
    console.log(`login code ${mobile} ${code}`);
    showCode(mobile, code, now.getTime() + limits.minutes * 60_000);
    return;
  }
  const sent = await fetch(limits.service, {
    method: "POST",
    headers: { "content-type": "application/json" },
    body: JSON.stringify({ mobile, code }),
    signal: AbortSignal.timeout(10_000),
  }).catch(() => undefined);
  if (sent?.ok) return;
  await db.delete(loginCodes).where(eq(loginCodes.id, id)); // nothing reached her, so she may ask again at once
  throw new Refusal("验证码发送失败，请稍后再试");
}

type Given = { mobile: string; codeType: number; code: string; address: string; now: Date };

/** A class that signs in at the same moment. */
const mostAtOnce = 100;

/** Passes once for the newest code of a number. A wrong try counts even when the caller's work is undone, so hand in the database itself. */
export async function useCode(db: Database, limits: Limits, given: Given) {
  const { mobile, address, now } = given;
  // Each try is written down before the code is looked at, so that a thousand at the same moment count.
  const [mine] = await db.insert(codeTries).values({ mobile, address, triedAt: now }).returning({ id: codeTries.id });
  const fromHere = and(eq(codeTries.address, address), gt(codeTries.triedAt, before(now, 3600)));
  const [tries] = await db
    .select({ all: count(), wrong: sql<number>`count(*) filter (where wrong)::int` })
    .from(codeTries)
    .where(fromHere);
  const areGuesses = tries!.wrong >= limits.wrongPerAddressAnHour && !(await hasUntriedCode(db, limits, given));
  if (areGuesses || tries!.all > mostAtOnce) {
    await db.delete(codeTries).where(eq(codeTries.id, mine!.id));
    throw new Refusal("验证码错误次数过多，请一小时后再试");
  }
  try {
    await checkCode(db, limits, given);
  } catch (error) {
    await db.update(codeTries).set({ wrong: true }).where(eq(codeTries.id, mine!.id));
    throw error;
  }
  hideCode(mobile);
  const old = lt(codeTries.triedAt, before(now, 3600));
  await db.delete(codeTries).where(or(old, and(eq(codeTries.address, address), eq(codeTries.mobile, mobile))));
}

/** Behind one address stands a whole class: whoever has just got her code may use it, whatever the others typed. */
const hasUntriedCode = async (db: Database, { minutes }: Limits, { mobile, codeType, now }: Given) =>
  (await db.$count(
    loginCodes,
    and(
      eq(loginCodes.mobile, mobile),
      eq(loginCodes.codeType, codeType),
      gt(loginCodes.sentAt, before(now, minutes * 60)),
      eq(loginCodes.tries, 0),
    ),
  )) > 0;

async function checkCode(db: Database, limits: Limits, given: Given) {
  const { mobile, codeType, code, now } = given;
  const wrong = new Refusal("验证码错误或已过期");
  const [newest] = await db
    .select({ id: loginCodes.id })
    .from(loginCodes)
    .where(
      and(
        eq(loginCodes.mobile, mobile),
        eq(loginCodes.codeType, codeType),
        gt(loginCodes.sentAt, before(now, limits.minutes * 60)),
      ),
    )
    .orderBy(desc(loginCodes.id))
    .limit(1);
  if (!newest) throw wrong;
  const open = and(eq(loginCodes.id, newest.id), isNull(loginCodes.usedAt));
  const [tried] = await db
    .update(loginCodes)
    .set({ tries: sql`tries + 1` })
    .where(and(open, lt(loginCodes.tries, limits.tries)))
    .returning();
  if (!tried) throw wrong;
  const ours = await hashed(code, tried.codeHash.split(":", 1)[0]!);
  if (!timingSafeEqual(Buffer.from(ours), Buffer.from(tried.codeHash))) throw wrong;
  const [used] = await db.update(loginCodes).set({ usedAt: now }).where(open).returning({ id: loginCodes.id });
  if (!used) throw wrong;
}

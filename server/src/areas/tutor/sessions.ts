import type { SocraticHistoryItem, SocraticSession } from "@velmo/protocol";
import { and, asc, desc, eq, sql } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";
import { Refusal } from "../../http/refusal.ts";
import { tutorReadings, tutorSessions } from "./tables.ts";

export type Stored = typeof tutorSessions.$inferSelect;

const isId = (id: string) => /^[0-9a-f-]{36}$/.test(id);

/** Somebody else's is as unknown as none. */
export async function sessionOf(db: Queries, accountId: number, id: string): Promise<Stored> {
  const [found] = isId(id)
    ? await db
        .select()
        .from(tutorSessions)
        .where(and(eq(tutorSessions.id, id), eq(tutorSessions.accountId, accountId)))
    : [];
  if (!found) throw new Refusal("没有找到这次学习记录");
  return found;
}

export async function sessionBegunBy(db: Queries, accountId: number, requestId: string): Promise<Stored | undefined> {
  const [found] = await db
    .select()
    .from(tutorSessions)
    .where(and(eq(tutorSessions.accountId, accountId), eq(tutorSessions.requestId, requestId)));
  return found;
}

/** A request that comes twice begins one session. */
export async function beginSession(
  db: Queries,
  session: Pick<Stored, "accountId" | "requestId" | "talk" | "startedAt">,
): Promise<Stored> {
  const [begun] = await db.insert(tutorSessions).values(session).onConflictDoNothing().returning();
  return begun ?? (await sessionBegunBy(db, session.accountId, session.requestId))!;
}

type Step = {
  requestId: string;
  /** The question that it is about. */
  turnId: string;
};
type Change = Partial<Pick<Stored, "talk" | "voiceDraft">>;

const mostTries = 5;

/**
 * Changes a session once for each request id, as long as the question is open that the request is about. Where two
 * phones answer at the same moment, the second finds it closed. `change` may take its time: nobody waits for it but
 * who asked.
 */
export async function takeStep(
  db: Queries,
  accountId: number,
  id: string,
  { requestId, turnId }: Step,
  change: (session: Stored) => Promise<Change>,
): Promise<Stored> {
  for (let tries = 0; tries < mostTries; tries++) {
    const held = await sessionOf(db, accountId, id);
    if (held.taken.includes(requestId)) return held;
    if (held.talk.question?.id !== turnId) throw new Refusal("这道题已经答过了，请看看现在的题目");
    const [changed] = await db
      .update(tutorSessions)
      .set({ ...(await change(held)), version: held.version + 1, taken: [...held.taken, requestId] })
      .where(and(eq(tutorSessions.id, id), eq(tutorSessions.version, held.version)))
      .returning();
    if (changed) return changed;
  }
  throw new Refusal("两台手机同时在学这一课，请再试一次");
}

/** A session as the app knows it: without what the tutor means to ask, which holds the answers. */
export async function shown(db: Queries, { id, version, talk, voiceDraft }: Stored): Promise<SocraticSession> {
  const readings = await db
    .select()
    .from(tutorReadings)
    .where(eq(tutorReadings.sessionId, id))
    .orderBy(asc(tutorReadings.readAt));
  const { plan: _, ...open } = talk;
  return {
    id,
    version,
    ...open,
    ...(voiceDraft && { voiceDraft }),
    assessments: readings.map(({ attemptId, target, scores }) => ({ attemptId, target, scores })),
    assessmentSummary: summaryOf(readings),
  };
}

function summaryOf(readings: (typeof tutorReadings.$inferSelect)[]) {
  const summary = new Map<string, SocraticSession["assessmentSummary"][number]>();
  for (const { mode, target, scores } of readings) {
    const { overall = 0 } = scores;
    const best = Math.max(overall, summary.get(`${mode} ${target}`)?.best ?? 0);
    summary.set(`${mode} ${target}`, { mode, target, latest: overall, best });
  }
  return [...summary.values()];
}

const pageLength = 10;
const shanghaiMinute = new Intl.DateTimeFormat("sv-SE", {
  timeZone: "Asia/Shanghai",
  dateStyle: "short",
  timeStyle: "short",
});

/** The newest first, without their long talks. */
export async function pastSessions(db: Queries, accountId: number, page: number) {
  const rows = await db
    .select({
      id: tutorSessions.id,
      startedAt: tutorSessions.startedAt,
      status: sql<string>`talk ->> 'status'`,
      count: sql<number>`(talk ->> 'count')::int`,
      beginning: sql<string>`left(talk ->> 'lessonText', 400)`,
    })
    .from(tutorSessions)
    .where(eq(tutorSessions.accountId, accountId))
    .orderBy(desc(tutorSessions.startedAt), desc(tutorSessions.id))
    .limit(pageLength + 1)
    .offset((page - 1) * pageLength);
  const items = rows.slice(0, pageLength).map(({ id, startedAt, status, count, beginning }): SocraticHistoryItem => {
    const preview = beginning.replace(/\s+/g, " ").trim().slice(0, 120);
    return { id, createdAt: shanghaiMinute.format(startedAt), status, count, ...(preview && { preview }) };
  });
  return { items, hasMore: rows.length > pageLength };
}

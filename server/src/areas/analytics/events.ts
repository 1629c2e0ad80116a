import type { AnalyticsEvent, BatchAnswer, FeatureUsage } from "@velmo/protocol";
import { and, eq, gt, inArray, isNull, lt, or, sql } from "drizzle-orm";
import { randomBytes } from "node:crypto";
import { isDeepStrictEqual } from "node:util";
import type { Queries } from "../../database/migrate.ts";
import { Refusal } from "../../http/refusal.ts";
import { hashOf } from "../accounts/sessions.ts";
import { refusalOf } from "./rules.ts";
import { analyticsEvents, anonymousWindows } from "./tables.ts";

type Owner = { accountId: number; userNo: string } | { windowId: number };
type Result = BatchAnswer["results"][number];

const ttlMillis = 7 * 24 * 60 * 60 * 1000;

/** Stores each event once and answers for each. */
export async function storeEvents(
  db: Queries,
  owner: Owner,
  app: string,
  events: { eventId: string }[],
  now: Date,
): Promise<Result[]> {
  const userNo = "userNo" in owner ? owner.userNo : undefined;
  const results = new Map<string, Result["status"]>();
  const sound: AnalyticsEvent[] = [];
  for (const event of events as AnalyticsEvent[]) {
    // The phone changed hands while the batch was on its way: the event stays there until its owner is back.
    const others = event.userNo !== undefined && event.userNo !== userNo;
    const status = others ? "OTHER_OWNER" : userNo && !event.userNo ? "MISSING_FIELD" : refusalOf(event, app, now);
    if (!status && !sound.some((other) => other.eventId === event.eventId)) sound.push(event);
    results.set(event.eventId, status ?? "ACCEPTED");
  }
  if (sound.length) {
    const row = "userNo" in owner ? { accountId: owner.accountId } : owner;
    const stored = await db
      .insert(analyticsEvents)
      .values(
        sound.map((event) => ({
          ...row,
          eventId: event.eventId,
          name: event.eventName,
          feature: event.featureCode,
          happenedAt: new Date(event.eventTime),
          event,
        })),
      )
      .onConflictDoNothing()
      .returning({ eventId: analyticsEvents.eventId });
    // What was stored before came again because our answer got lost; then it says the same.
    const again = new Map(sound.map((event) => [event.eventId, event]));
    for (const { eventId } of stored) again.delete(eventId);
    for (const { eventId, event } of await eventsWithIds(db, owner, [...again.keys()])) {
      if (!isDeepStrictEqual(event, again.get(eventId))) results.set(eventId, "EVENT_CONFLICT");
    }
  }
  return [...results].map(([eventId, status]) => ({ eventId, status }));
}

async function eventsWithIds(db: Queries, owner: Owner, ids: string[]) {
  if (!ids.length) return [];
  const hers =
    "userNo" in owner ? eq(analyticsEvents.accountId, owner.accountId) : eq(analyticsEvents.windowId, owner.windowId);
  return db
    .select()
    .from(analyticsEvents)
    .where(and(hers, inArray(analyticsEvents.eventId, ids)));
}

export async function openWindow(db: Queries, now: Date) {
  await db.delete(anonymousWindows).where(and(isNull(anonymousWindows.accountId), lt(anonymousWindows.ends, now)));
  const token = randomBytes(24).toString("base64url");
  const [window] = await db
    .insert(anonymousWindows)
    .values({ tokenHash: hashOf(token), ends: new Date(now.getTime() + ttlMillis) })
    .returning({ id: anonymousWindows.id });
  return { anonymousId: String(window!.id), token, ttlMillis };
}

const openWith = (token: unknown, now: Date) =>
  and(eq(anonymousWindows.tokenHash, hashOf(String(token))), gt(anonymousWindows.ends, now));

export async function windowOf(db: Queries, token: unknown, now: Date) {
  const [window] = await db
    .select({ id: anonymousWindows.id })
    .from(anonymousWindows)
    .where(and(openWith(token, now), isNull(anonymousWindows.accountId)));
  if (!window) throw new Refusal("访客记录已过期");
  return { windowId: window.id };
}

/** The first learner who claims a window has it for good. */
export async function linkWindow(db: Queries, token: unknown, accountId: number, now: Date) {
  const free = or(isNull(anonymousWindows.accountId), eq(anonymousWindows.accountId, accountId));
  const linked = await db
    .update(anonymousWindows)
    .set({ accountId })
    .where(and(openWith(token, now), free))
    .returning({ id: anonymousWindows.id });
  if (!linked.length) throw new Refusal("访客记录已过期");
}

/**
 * How long each feature was in front of a learner on a day, and how long she was at it, what she did as a
 * visitor included. Time on two screens at once counts once, and what crosses midnight is cut there.
 */
export async function usageOn(db: Queries, accountId: number, day: string): Promise<FeatureUsage[]> {
  const { rows } = await db.execute<{ feature: FeatureUsage["featureCode"]; evidence: string; millis: number }>(sql`
    with day as (select ${day}::date::timestamp at time zone 'Asia/Shanghai' as begins),
    hers as (
      select feature, event->>'evidence' as evidence,
        int8range((event->>'segmentStart')::int8, (event->>'segmentEnd')::int8)
          * int8range((extract(epoch from begins) * 1000)::int8, (extract(epoch from begins + interval '1 day') * 1000)::int8) as span
      from ${analyticsEvents}, day
      where name = 'module_usage' and happened_at >= begins and happened_at < begins + interval '2 days'
        and (account_id = ${accountId} or window_id in (select id from ${anonymousWindows} where account_id = ${accountId}))
    )
    select feature, evidence, sum(upper(part) - lower(part))::float8 as millis
    from (select feature, evidence, unnest(range_agg(span)) as part from hers where not isempty(span) group by 1, 2) as parts
    group by 1, 2 order by 1`);
  const usage = new Map<string, FeatureUsage>();
  for (const { feature, evidence, millis } of rows) {
    const sum = usage.get(feature) ?? { featureCode: feature, frontMillis: 0, usedMillis: 0 };
    if (evidence === "module_engaged") sum.usedMillis = millis;
    else sum.frontMillis = millis;
    usage.set(feature, sum);
  }
  return [...usage.values()];
}

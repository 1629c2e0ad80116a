import type { DiaryDay, DiaryEvent, DiaryReply } from "@velmo/protocol";
import { sql } from "drizzle-orm";
import { studyDay } from "../../clock.ts";
import type { Queries } from "../../database/migrate.ts";
import { noteDeed } from "../pet/deeds.ts";
import { diaryLine, type Values } from "./lines.ts";
import { petChatSummaries } from "./tables.ts";

/** Of what was done, the part that he writes about. */
const told: DiaryEvent["kind"][] = [
  "feed",
  "play",
  "touch",
  "milestone",
  "level",
  "win",
  "outfit",
  "furniture",
  "purchase",
  "blind_box",
];
const daysAPage = 7;

/** His latest days, newest first, or those before a day. Days on which nothing happened have no page. */
export async function diaryOf(db: Queries, accountId: number, before = ""): Promise<DiaryReply> {
  const { rows } = await db.execute<DiaryDay>(sql`
    with pages as (
      select day from (
        select day from pet_deeds where account_id = ${accountId} and kind = any(${sql.param(told)}::text[])
        union select day from pet_chat_summaries where account_id = ${accountId}) days
      where ${before} = '' or day < ${before} order by day desc limit ${daysAPage + 1})
    select day date,
      coalesce((select json_agg(json_build_object('kind', kind, 'item', item, 'count', count) order by at, item) from pet_deeds deed
        where account_id = ${accountId} and deed.day = pages.day and kind = any(${sql.param(told)}::text[])), '[]') events,
      array(select line from pet_chat_summaries talk where account_id = ${accountId} and talk.day = pages.day order by kind) "chatSummaries"
    from pages order by day desc`);
  const entries = rows.slice(0, daysAPage);
  return { entries, nextBefore: rows.length > daysAPage ? entries.at(-1)!.date : "" };
}

/** Keeps a line about a talk; a later one of the same kind and day takes its place. */
export async function writeAboutTalk(
  turn: Queries,
  accountId: number,
  { kind, values }: { kind: string; values: Values },
  now: Date,
) {
  const line = diaryLine(kind, values);
  if (!line) return false;
  await turn
    .insert(petChatSummaries)
    .values({ accountId, day: studyDay(now), kind, line })
    .onConflictDoUpdate({
      target: [petChatSummaries.accountId, petChatSummaries.day, petChatSummaries.kind],
      set: { line },
    });
  await noteDeed(turn, accountId, { kind: "milestone", item: "chat" }, now);
  return true;
}

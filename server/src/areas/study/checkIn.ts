import type { CheckInDay, CheckInMonth, CheckInWeek, CheckInWord } from "@velmo/protocol";
import { sql } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";
import { addDays, daysBetween, weekday } from "./days.ts";

type DayWord = CheckInWord & { day: string; kind: "new" | "review" };

/** `20260302` for 2026-03-02: the last two characters are shown as the day. */
export const tagOf = (day: string) => day.replaceAll("-", "");

/** The day that a tag names; without one, today. */
export function dayOf(tag: string | undefined, today: string) {
  return tag ? tag.replaceAll("-", "").replace(/^(....)(..)(..)$/, "$1-$2-$3") : today;
}

/** The words of some days, each once a day, in the order in which they were first answered. */
export async function answeredWords(db: Queries, learnerId: number, from: string, to: string) {
  const { rows } = await db.execute<DayWord>(sql`
    select a.day, a.kind, a.word_id id, w.word, case when (array_agg(a.star order by a.id desc))[1] <= 2 then -1 else 1 end flag
    from answers a join words w on w.id = a.word_id
    where a.account_id = ${learnerId} and a.day between ${from} and ${to} and not a.skip
    group by a.day, a.kind, a.word_id, w.word
    order by min(a.id)`);
  return rows;
}

function checkInDays(words: DayWord[], from: string, to: string, today: string): CheckInDay[] {
  const listed = new Map<string, CheckInWord[]>();
  for (const { day, kind, id, word, flag } of words) {
    const list = listed.get(day + kind);
    if (list) list.push({ id, word, flag });
    else listed.set(day + kind, [{ id, word, flag }]);
  }
  return Array.from({ length: daysBetween(from, to) + 1 }, (_, dayIdx) => {
    const day = addDays(from, dayIdx);
    const [studyWords = [], reviewWords = []] = [listed.get(`${day}new`), listed.get(`${day}review`)];
    return {
      dayIdx,
      weekIdx: weekday(day) + 1,
      dateTag: tagOf(day),
      current: day === today,
      studyFlag: studyWords.length > 0,
      reviewFlag: reviewWords.length > 0,
      studyWords,
      reviewWords,
    };
  });
}

export async function checkInWeek(db: Queries, learnerId: number, day: string, today: string): Promise<CheckInWeek> {
  const monday = addDays(day, -weekday(day));
  const sunday = addDays(monday, 6);
  return {
    list: checkInDays(await answeredWords(db, learnerId, monday, sunday), monday, sunday, today),
    preWeek: tagOf(addDays(monday, -7)),
    nextWeek: tagOf(addDays(monday, 7)),
  };
}

export async function checkInMonth(db: Queries, learnerId: number, day: string, today: string): Promise<CheckInMonth> {
  const first = `${day.slice(0, 8)}01`;
  const nextMonth = `${addDays(first, 31).slice(0, 8)}01`;
  const last = addDays(nextMonth, -1);
  const words = await answeredWords(db, learnerId, first, last);
  const list = checkInDays(words, first, last, today);
  // A month that is over opens on its last study day.
  const shown = list.find(({ current }) => current) ?? list.findLast((one) => one.studyFlag || one.reviewFlag);
  (shown ?? list[0]!).current = true;
  // From one study day to the next over the index, so that years of answers don't make it slower.
  const { rows } = await db.execute<{ days: number; words: number }>(sql`
    with recursive studied as (
      select min(day) from answers where account_id = ${learnerId} and not skip
      union all select (select min(day) from answers where account_id = ${learnerId} and day > studied.min and not skip) from studied where studied.min is not null)
    select (select count(min)::int from studied) days, (select count(*)::int from word_states where account_id = ${learnerId} and repetition > 0) words`);
  return {
    list,
    monthDakaCount: new Set(words.map((word) => word.day)).size,
    monthWordIds: [...new Set(words.map((word) => word.id))],
    allDakaCount: rows[0]!.days,
    allWordIdsCount: rows[0]!.words,
    preMonth: tagOf(`${addDays(first, -1).slice(0, 8)}01`),
    nextMonth: tagOf(nextMonth),
  };
}

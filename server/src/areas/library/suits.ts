import type { ContentKind } from "@velmo/protocol";
import { sql } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";
import { dayPlan } from "../study/dayPlan.ts";
import { todaysNewWords } from "../study/todaysWords.ts";

/** A learner's words that a text is looked through for: those of today, and what she learned last. */
export type Words = { today: ReadonlySet<string>; newest: ReadonlySet<string> };
const mostNewest = 40;

/** What a text is worth to her: a word of today counts three times. */
export const scoreOf = (held: readonly string[], { today, newest }: Words) =>
  held.reduce((sum, word) => sum + (today.has(word) ? 3 : newest.has(word) ? 1 : 0), 0);

type About = { score: number; isDone: boolean };

/** A shelf as she finds it: the text with most of her words first, then the others in their order, and at the end what she has been through. */
export function shelfFor<Text>(texts: readonly Text[], about: (text: Text) => About): Text[] {
  const known = texts.map((text) => ({ text, ...about(text) }));
  const open = known.filter(({ isDone }) => !isDone);
  const best = open.reduce<(typeof open)[number] | undefined>(
    (best, one) => (one.score > (best?.score ?? 0) ? one : best),
    undefined,
  );
  const others = open.filter((one) => one !== best);
  return [...(best ? [best] : []), ...others, ...known.filter(({ isDone }) => isDone)].map(({ text }) => text);
}

async function wordsOf(db: Queries, accountId: number, today: string): Promise<Words> {
  const { mainBookId, dayCount } = await dayPlan(db, accountId, today);
  const planned = mainBookId ? await todaysNewWords(db, accountId, mainBookId, dayCount, today, false) : [];
  const ids = planned.map(({ wordId }) => wordId);
  const { rows } = await db.execute<{ word: string; isToday: boolean }>(sql`
    select lower(word) word, id = any(${sql.param(ids)}::int[]) "isToday" from words where id = any(${sql.param(ids)}::int[])
      or id in (select word_id from word_states where account_id = ${accountId} and learned_on is not null order by learned_on desc, word_id limit ${mostNewest})`);
  const spelled = (which: (row: { isToday: boolean }) => boolean) =>
    new Set(rows.filter(which).map(({ word }) => word));
  return { today: spelled(({ isToday }) => isToday), newest: spelled(() => true) };
}

/** How well each film, article or book of these kinds suits a learner, by its id. A visitor has no words yet. */
export async function scoresFor(
  db: Queries,
  accountId: number | undefined,
  kinds: readonly ContentKind[],
  today: string,
): Promise<(id: string) => number> {
  if (accountId === undefined) return () => 0;
  const words = await wordsOf(db, accountId, today);
  const wanted = sql`${sql.param([...words.newest])}::text[]`;
  const { rows } = await db.execute<{ id: string; held: string[] }>(sql`
    select id, array(select unnest(terms) intersect select unnest(${wanted})) held from library_cards
    where kind = any(${sql.param([...kinds])}::text[]) and terms && ${wanted}`);
  const scores = new Map(rows.map(({ id, held }) => [id, scoreOf(held, words)]));
  return (id) => scores.get(id) ?? 0;
}

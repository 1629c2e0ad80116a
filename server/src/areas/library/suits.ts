import type { ContentItem, ContentKind } from "@velmo/protocol";
import { sql } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";
import { addDays } from "../study/days.ts";
import { dayPlan } from "../study/dayPlan.ts";
import { todaysNewWords } from "../study/todaysWords.ts";
import { asItem, itemColumns, type CardRow } from "./lists.ts";
import { marks } from "./tables.ts";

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
  const day = await dayPlan(db, accountId, today);
  const planned = day.mainBookId ? await todaysNewWords(db, accountId, day.mainBookId, day, false) : [];
  const ids = planned.map(({ wordId }) => wordId);
  const { rows } = await db.execute<{ word: string; isToday: boolean }>(sql`
    select lower(word) word, id = any(${sql.param(ids)}::int[]) "isToday" from words where id = any(${sql.param(ids)}::int[])
      or id in (select word_id from word_states where account_id = ${accountId} and learned_on is not null order by learned_on desc, word_id limit ${mostNewest})`);
  const spelled = (which: (row: { isToday: boolean }) => boolean) =>
    new Set(rows.filter(which).map(({ word }) => word));
  return { today: spelled(({ isToday }) => isToday), newest: spelled(() => true) };
}

/** How well each film, article or graded book of these kinds suits a learner, by its id. A book holds what its chapters hold. A visitor has no words yet. */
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
    select coalesce(fields->>'bookId', id) id, array_agg(distinct word) held from library_cards
    cross join lateral (select unnest(terms) word intersect select unnest(${wanted})) common
    where kind = any(${sql.param([...kinds])}::text[]) and terms && ${wanted} group by 1`);
  const scores = new Map(rows.map(({ id, held }) => [id, scoreOf(held, words)]));
  return (id) => scores.get(id) ?? 0;
}

/** One word proves nothing: "house" stands in most of them. */
const fewest = 2;

/** `articles`: those that she can read; `hardest`: how hard a book may be. */
type Range = { articles: readonly string[]; hardest: number };
export type Holder = ContentItem & { heldWords: string[] };

/** What she has left alone for a day isn't offered again for a month. */
const restDays = 30;

/**
 * The film or article that holds most of these words. At the end of a day (`evening`) it is one that she hasn't finished, or
 * the beginning of a graded book, and the same all evening.
 */
export async function textWith(
  db: Queries,
  accountId: number,
  words: readonly string[],
  { articles, hardest }: Range,
  evening?: string,
): Promise<Holder | undefined> {
  const wanted = sql`${sql.param(words.map((word) => word.toLowerCase()))}::text[]`;
  const firstChapter = sql`c.kind = 'CHAPTER_PASSAGE' and not exists (select from library_cards before
      where before.kind = c.kind and before.fields->>'bookId' = c.fields->>'bookId' and before.place < c.place)
    and exists (select from library_cards book left join library_marks begun
        on begun.account_id = ${accountId} and begun.kind = book.kind and begun.id = book.id
      where book.kind = 'CHAPTER_BOOK' and book.id = c.fields->>'bookId' and begun.studied_at is null
        and (book.fields->>'difficultyMin')::int <= ${hardest})`;
  const { rows } = await db.execute<CardRow & { held: string[] }>(sql`
    select ${itemColumns(accountId)}, held from library_cards c
    cross join lateral (select array(select unnest(c.terms) intersect select unnest(${wanted})) held) common
    left join library_marks m on m.account_id = ${accountId} and m.kind = c.kind and m.id = c.id
    where c.terms && ${wanted} and cardinality(held) >= ${fewest}
      and (c.kind = 'VIDEO' or c.kind = 'READING' and c.id = any(${sql.param([...articles])}::text[])
        ${
          evening
            ? sql`or ${firstChapter}) and coalesce(m.percent, 0) < 100
              and (m.offered_on is null or m.offered_on = ${evening} or m.offered_on < ${addDays(evening, -restDays)})`
            : sql`)`
        }
    order by ${evening ? sql`m.offered_on is not distinct from ${evening} desc,` : sql``} cardinality(held) desc, array_position('{VIDEO,READING}', c.kind), c.place limit 1`);
  const [found] = rows;
  if (found && evening)
    await db
      .insert(marks)
      .values({ accountId, kind: found.kind, id: found.id, offeredOn: evening })
      .onConflictDoUpdate({ target: [marks.accountId, marks.kind, marks.id], set: { offeredOn: evening } });
  return found && { ...asItem(found), heldWords: found.held };
}

/** What she learned and reviewed today. */
export async function wordsOfDay(db: Queries, accountId: number, today: string) {
  const { rows } = await db.execute<{ word: string }>(sql`
    select word from word_states join words on id = word_id where account_id = ${accountId} and answered_on = ${today}`);
  return rows.map(({ word }) => word);
}

import type { Body, ContentPage } from "@velmo/protocol";
import { sql } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";
import { nearest } from "../words/spelling.ts";
import { asItem, itemColumns, kindsMeant, type CardRow } from "./lists.ts";
import { typedTerms } from "./searchTerms.ts";

/** What has all that was typed; titles first. A wrong character may stand among Chinese ones, where nothing has them all. */
export async function searchCards(
  db: Queries,
  accountId: number | undefined,
  asked: Body<"/kq/seed/media/search">,
): Promise<ContentPage> {
  const { pageSize = 20, cursorMode, mixedCursor } = asked;
  const start = cursorMode
    ? Number(/^\d{1,6}$/.exec(mixedCursor ?? "")?.[0] ?? 0)
    : ((asked.pageNum ?? 1) - 1) * pageSize;
  const { words, chinese } = await typedTerms(asked.keyword);
  const wanted = { words: await wordsMeant(db, words), chinese, start, pageSize };
  const all = await hits(db, accountId, asked, { ...wanted, enough: chinese.length });
  const half = Math.ceil(chinese.length / 2);
  const { rows, total } =
    all.total || half === chinese.length ? all : await hits(db, accountId, asked, { ...wanted, enough: half });
  const hasMore = start + rows.length < total;
  return {
    list: rows.map(asItem),
    pageNum: Math.floor(start / pageSize) + 1,
    pageSize,
    total,
    pages: Math.ceil(total / pageSize),
    ...(cursorMode && { hasMore, nextCursor: hasMore ? String(start + rows.length) : null }),
  };
}

type Wanted = {
  /** For each typed word those that it may mean. */
  words: string[][];
  chinese: string[];
  /** So many of the Chinese ones must be there. */
  enough: number;
  start: number;
  pageSize: number;
};

async function hits(
  db: Queries,
  accountId: number | undefined,
  asked: Body<"/kq/seed/media/search">,
  { words, chinese, enough, start, pageSize }: Wanted,
) {
  if (!words.length && !chinese.length) return { rows: [], total: 0 };
  const list = (terms: string[]) => sql`${sql.param(terms)}::text[]`;
  const has = words.map((terms) => sql`terms && ${list(terms)}`);
  if (enough && enough === chinese.length) has.push(sql`terms @> ${list(chinese)}`);
  else if (enough) has.push(sql`terms && ${list(chinese)}`, sql`${shared("terms", chinese)} >= ${enough}`);
  const inTitle = [...words.map((terms) => sql`(title_terms && ${list(terms)})::int`), shared("title_terms", chinese)];
  const typed = asked.keyword.trim().toLowerCase();
  const { rows } = await db.execute<CardRow & { total: number }>(sql`
    with found as (
      select kind, id, count(*) over ()::int total, row_number() over (order by
        (lower(title) = ${typed} or lower(title_en) = ${typed}) desc, ${sql.join(inTitle, sql` + `)} desc, place, kind, id) rank
      from library_cards where kind = any(${kindsMeant(asked)}) and kind <> 'THEME_EPISODE' and ${sql.join(has, sql` and `)}
      order by rank limit ${pageSize} offset ${start})
    select ${itemColumns}, total from found join library_cards c using (kind, id)
    left join library_marks m on m.account_id = ${accountId ?? 0} and m.kind = c.kind and m.id = c.id order by rank`);
  return { rows, total: rows[0]?.total ?? 0 };
}

const shared = (column: "terms" | "title_terms", terms: string[]) =>
  sql`cardinality(array(select unnest(${sql.raw(column)}) intersect select unnest(${sql.param(terms)}::text[])))`;

const mostMeant = 60;

/**
 * For each typed word those of the catalogue that it may mean: itself, what begins with it, what it is a form of, and
 * where there is none of them, those that are spelled nearly so.
 */
async function wordsMeant(db: Queries, typed: string[]) {
  if (!typed.length) return [];
  const { rows } = await db.execute<{ typed: string; word: string }>(sql`
    select typed, word from unnest(${sql.param(typed)}::text[]) typed, lateral (
      (select word from library_words where word like typed || '%' order by length(word) limit ${mostMeant})
      union select lower(w.word) from word_forms f join words w on w.id = f.word_id where f.form = typed) begins
    where word in (select word from library_words)`);
  const known = new Set(rows.map((row) => row.typed));
  const unknown = typed.filter((word) => !known.has(word));
  const near = unknown.length
    ? await db.execute<{ typed: string; word: string }>(sql`
      select typed, word from unnest(${sql.param(unknown)}::text[]) typed, lateral (
        (select word from library_words where word % typed order by similarity(word, typed) desc limit 20)
        union select word from library_words
          where word like left(typed, 1) || '%' and length(word) between length(typed) - 2 and length(typed) + 2) alike`)
    : { rows: [] };
  return typed.map((word) => {
    const exact = rows.filter((row) => row.typed === word);
    const meant = exact.length
      ? exact
      : nearest(
          near.rows.filter((row) => row.typed === word),
          word,
        ).slice(0, 5);
    return [word, ...meant.map((row) => row.word)];
  });
}

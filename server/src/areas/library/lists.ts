import type { Body, ContentFields, ContentItem, ContentKind, ContentPage, MediaHome } from "@velmo/protocol";
import { sql, type SQL } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";

export type PageAsked = Body<"/kq/seed/media/recent/list">;

const kindsOf: Record<NonNullable<PageAsked["contentType"]>, ContentKind[]> = {
  ALL: ["VIDEO", "READING", "THEME_SERIES", "THEME_CASE", "THEME_EPISODE", "CHAPTER_BOOK", "CHAPTER_PASSAGE"],
  VIDEO: ["VIDEO"],
  READING: ["READING"],
  THEME: ["THEME_SERIES", "THEME_CASE", "THEME_EPISODE"],
  CHAPTER: ["CHAPTER_BOOK", "CHAPTER_PASSAGE"],
};
export const kindsMeant = ({ contentType = "ALL" }: PageAsked) => sql`${sql.param(kindsOf[contentType])}::text[]`;

export type CardRow = {
  kind: ContentKind;
  id: string;
  title: string;
  titleEn: string;
  coverUrl: string;
  fields: ContentFields;
  percent: number | null;
  favoured: boolean | null;
  place: Record<string, unknown> | null;
  at?: Date | string | null;
};

/** What a row of `library_cards c` and `library_marks m` gives for `asItem`. A chapter has its book's heart. */
export const itemColumns = (accountId = 0) => sql`
  c.kind, c.id, c.title, c.title_en "titleEn", c.cover_url "coverUrl", c.fields, m.percent, m.place,
  case when c.kind = 'CHAPTER_PASSAGE' then exists (select from library_marks book
    where book.account_id = ${accountId} and book.kind = 'CHAPTER_BOOK' and book.id = c.fields->>'bookId' and book.favoured_at is not null)
  else m.favoured_at is not null end favoured`;

export const asItem = (row: CardRow): ContentItem => ({
  ...row.fields,
  ...row.place,
  contentType: row.kind,
  contentId: row.id,
  title: row.title,
  titleEn: row.titleEn,
  coverUrl: row.coverUrl,
  progressPercent: row.percent ?? 0,
  favoriteFlag: row.favoured ? 1 : 0,
  updateTime: String(row.fields.updateTime ?? ""),
});

/**
 * What a learner studied or marked, the newest first. While she turns the pages, one may move to the top: by the
 * cursor, which says where the last page ended, none is left out then.
 */
async function marked(db: Queries, accountId: number, by: SQL, asked: PageAsked): Promise<ContentPage> {
  const { pageNum = 1, pageSize = 20, cursorMode, mixedCursor } = asked;
  const from = sql`from library_marks m join library_cards c using (kind, id)
    where m.account_id = ${accountId} and ${by} is not null and kind = any(${kindsMeant(asked)})`;
  const last = cursorMode ? placeIn(mixedCursor) : undefined;
  const { rows } = await db.execute<CardRow & { at: string }>(sql`
    select ${itemColumns(accountId)}, ${by} at ${from}
    ${last ? sql`and (${by}, kind, id) < (${last.at}::timestamptz, ${last.kind}, ${last.id})` : sql``}
    order by ${by} desc, kind desc, id desc limit ${pageSize + 1} ${cursorMode ? sql`` : sql`offset ${(pageNum - 1) * pageSize}`}`);
  const counted = await db.execute<{ total: number }>(sql`select count(*)::int total ${from}`);
  const total = counted.rows[0]!.total;
  const shown = rows.slice(0, pageSize);
  const hasMore = rows.length > pageSize;
  return {
    list: shown.map(asItem),
    pageNum,
    pageSize,
    total,
    pages: Math.ceil(total / pageSize),
    ...(cursorMode && { hasMore, nextCursor: hasMore ? cursorAfter(shown.at(-1)!) : null }),
  };
}

const cursorAfter = ({ at, kind, id }: CardRow) => `${new Date(at!).toISOString()} ${kind} ${id}`;
/** None for a text that no reply of ours gave: the list begins anew. */
function placeIn(cursor: string | null | undefined) {
  const [, at, kind, id] = /^(\d{4}-\d\d-\d\dT[\d:.]+Z) ([A-Z_]+) (.+)$/.exec(cursor ?? "") ?? [];
  return at && !Number.isNaN(Date.parse(at)) ? { at, kind, id } : undefined;
}

export const recentList = (db: Queries, accountId: number, asked: PageAsked) =>
  marked(db, accountId, sql`m.studied_at`, asked);
export const favouriteList = (db: Queries, accountId: number, asked: PageAsked) =>
  marked(db, accountId, sql`m.favoured_at`, asked);

const mostToGoOnWith = 10;

/**
 * Whoever has seen a film to its end goes on with the next of its column, and whoever has finished a graded book with the
 * next on the shelf, which is no easier. What she is in the middle of stands there already.
 */
async function whatFollows(db: Queries, accountId: number) {
  const { rows } = await db.execute<CardRow>(sql`
    with seen as (
      select distinct on (kind, row) kind, row, place, at from (
        select kind, coalesce(c.fields->>'channelId', '') row, c.place, m.studied_at at from library_marks m join library_cards c using (kind, id)
        where m.account_id = ${accountId} and kind in ('VIDEO', 'CHAPTER_BOOK') and m.percent = 100 and m.studied_at is not null) done
      order by kind, row, at desc)
    select ${itemColumns(accountId)}, seen.at from seen
    join lateral (select * from library_cards card where card.kind = seen.kind and card.place > seen.place
      and coalesce(card.fields->>'channelId', '') = seen.row
      and not exists (select from library_marks where account_id = ${accountId} and kind = card.kind and id = card.id and percent = 100)
      order by card.place limit 1) c on true
    left join library_marks m on m.account_id = ${accountId} and m.kind = c.kind and m.id = c.id
    where m.studied_at is null order by seen.at desc limit ${mostToGoOnWith}`);
  return rows;
}

/** Of the media tab: kinds that have content, and what this learner has begun. */
export async function mediaHome(db: Queries, accountId: number | undefined): Promise<Omit<MediaHome, "reading">> {
  const { rows: kinds } = await db.execute<{ kind: ContentKind }>(sql`select distinct kind from library_cards`);
  const has = (kind: ContentKind) => kinds.some((row) => row.kind === kind);
  const { rows: begun } = await db.execute<CardRow>(sql`
    select ${itemColumns(accountId)}, m.studied_at at from library_marks m join library_cards c using (kind, id)
    where m.account_id = ${accountId ?? 0} and m.studied_at is not null and m.percent < 100 and kind <> 'COLUMN'
    order by m.studied_at desc limit ${mostToGoOnWith}`);
  const next = accountId === undefined ? [] : await whatFollows(db, accountId);
  const { rows: series } = await db.execute<CardRow>(sql`
    select ${itemColumns(accountId)} from library_cards c
    left join library_marks m on m.account_id = ${accountId ?? 0} and m.kind = c.kind and m.id = c.id
    where c.kind = 'THEME_SERIES' order by c.place`);
  return {
    modes: [
      { type: "READING", available: has("READING") },
      { type: "THEME", available: has("THEME_SERIES") },
      { type: "CHAPTER", available: has("CHAPTER_BOOK") },
    ],
    continueLearning: [...begun, ...next]
      .sort((a, b) => new Date(b.at!).getTime() - new Date(a.at!).getTime())
      .slice(0, mostToGoOnWith)
      .map(asItem),
    themeSeries: series.map(asItem),
  };
}

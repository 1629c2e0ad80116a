import type { Body, ChapterBookDetail, ChapterBookSummary } from "@velmo/protocol";
import { and, asc, count, eq } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";
import { marksOf } from "../library/marks.ts";
import { scoresFor, shelfFor } from "../library/suits.ts";
import { bookOf, versionIdOf } from "./places.ts";
import { entriesOf } from "./readings.ts";
import { chapterBooks, chapterLevels } from "./tables.ts";

export const levelsOf = (db: Queries) =>
  db
    .select({ code: chapterLevels.code, title: chapterLevels.title })
    .from(chapterLevels)
    .orderBy(asc(chapterLevels.position));

export async function seriesOf(db: Queries, { libraryLevelCode }: Body<"/kq/seed/chapter-reading/series/list">) {
  const [level] = await db.select().from(chapterLevels).where(eq(chapterLevels.code, libraryLevelCode));
  const counts = await db
    .select({ series: chapterBooks.series, books: count() })
    .from(chapterBooks)
    .where(eq(chapterBooks.level, libraryLevelCode))
    .groupBy(chapterBooks.series);
  return (level?.series ?? []).map(({ id, title }) => ({
    seriesId: id,
    title,
    bookCount: counts.find(({ series }) => series === id)?.books ?? 0,
  }));
}

const summary = { id: chapterBooks.id, version: chapterBooks.version, card: chapterBooks.card };
type Listed = Pick<typeof chapterBooks.$inferSelect, keyof typeof summary>;

async function summariesOf(db: Queries, accountId: number | undefined, books: Listed[]): Promise<ChapterBookSummary[]> {
  const marks = await marksOf(
    db,
    accountId,
    "CHAPTER_BOOK",
    books.map(({ id }) => id),
  );
  return books.map((book) => ({
    ...book.card,
    versionId: versionIdOf(book),
    progressPercent: marks.get(book.id)?.progressPercent ?? 0,
    favoriteFlag: marks.get(book.id)?.favoriteFlag ?? 0,
  }));
}

export async function bookList(
  db: Queries,
  accountId: number | undefined,
  { libraryLevelCode, seriesId, pageNum = 1, pageSize = 20 }: Body<"/kq/seed/chapter-reading/book/list">,
  today: string,
) {
  const meant = and(eq(chapterBooks.level, libraryLevelCode), seriesId ? eq(chapterBooks.series, seriesId) : undefined);
  const books = await db.select(summary).from(chapterBooks).where(meant).orderBy(asc(chapterBooks.position));
  const [summaries, suits] = await Promise.all([
    summariesOf(db, accountId, books),
    scoresFor(db, accountId, ["CHAPTER_PASSAGE"], today),
  ]);
  const shelf = shelfFor(summaries, ({ bookId, progressPercent }) => ({
    score: suits(bookId),
    isDone: progressPercent === 100,
  }));
  return { list: shelf.slice((pageNum - 1) * pageSize, pageNum * pageSize), total: shelf.length };
}

export async function bookDetail(
  db: Queries,
  accountId: number,
  { bookId }: Body<"/kq/seed/chapter-reading/book/detail">,
): Promise<ChapterBookDetail> {
  const book = await bookOf(db, bookId);
  const [[card], entries] = await Promise.all([summariesOf(db, accountId, [book]), entriesOf(db, accountId, book)]);
  return {
    book: card!,
    articles: entries,
    directory: entries.map(({ sentenceCount, maxSentenceNo }) => ({ sentenceCount, maxSentenceNo })),
  };
}

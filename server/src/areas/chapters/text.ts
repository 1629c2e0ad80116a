import type { Body, ChapterFavoriteSentence, ChapterLocation, ChapterPassage } from "@velmo/protocol";
import { and, count, desc, eq, sql } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";
import { Refusal } from "../../http/refusal.ts";
import type { Learner } from "../accounts/learner.ts";
import { setFavourite } from "../library/marks.ts";
import { changeSentence, sentenceMarks } from "../library/sentences.ts";
import { sentences as kept } from "../library/tables.ts";
import { tokenMarks } from "../sentences/reading.ts";
import { bookOf, passageMeant, passageOfSentence, versionIdOf } from "./places.ts";
import { entriesOf, heardAt } from "./readings.ts";
import { chapterPassages } from "./tables.ts";

/** One piece of a chapter, with all that a reader needs to fetch the others. */
export async function passageDetail(
  db: Queries,
  learner: Learner,
  asked: ChapterLocation & { articleId: string },
): Promise<ChapterPassage> {
  const { articleId } = asked;
  const named = asked.passageId || asked.sentenceId;
  const passage = await passageMeant(db, articleId, asked);
  const book = await bookOf(db, passage.bookId);
  const entries = await entriesOf(db, learner.id, book);
  const entry = entries.find((one) => one.articleId === articleId)!;
  // Who names no place goes on where she stopped.
  if (!named && entry.resumePassageId !== passage.id)
    return passageDetail(db, learner, { articleId, passageId: entry.resumePassageId });
  const marks = await sentenceMarks(db, learner.id, "CHAPTER_SENTENCE", articleId);
  const chapter = book.articles.find((article) => article.articleId === articleId)!;
  const marked = await tokenMarks(
    db,
    learner.id,
    passage.sentences.map(({ tokens }) => tokens),
  );
  return {
    accountId: learner.userNo,
    book: {
      bookId: book.id,
      versionId: versionIdOf(book),
      articleId,
      passageId: passage.id,
      title: book.card.title,
      coverUrl: book.card.coverUrl,
    },
    article: {
      articleId,
      articleTitle: chapter.title,
      chapterTitle: chapter.chapterTitle,
      sentenceCount: entry.sentenceCount,
      pageCount: chapter.passages.at(-1)!.pages[1],
    },
    chunks: chapter.passages.map(({ id, sentences, pages }) => ({ passageId: id, sentenceCount: sentences, pages })),
    paragraphs: passage.paragraphs,
    sentences: passage.sentences.map((sentence) => ({
      ...sentence,
      tokens: marked(sentence.tokens),
      favoriteFlag: marks.get(sentence.sentenceId)?.favoriteFlag ?? 0,
    })),
    audioSpans: passage.spans,
    audioTracks: chapter.tracks ?? [],
    capabilities: { tts: true },
    progress: { lastSentenceId: entry.lastSentenceId },
    listening: await heardAt(db, learner.id, articleId),
    articles: entries.map(({ articleId: id, title, passageId, resumePassageId, lastSentenceId }) => ({
      articleId: id,
      title,
      passageId,
      resumePassageId,
      lastSentenceId,
    })),
  };
}

/** For links that know nothing but a piece of a chapter. */
export async function chapterOfPassage(db: Queries, passageId: string) {
  const [passage] = await db
    .select({ articleId: chapterPassages.articleId })
    .from(chapterPassages)
    .where(eq(chapterPassages.id, passageId));
  if (!passage) throw new Refusal("内容已更新，请重新打开这本书");
  return passage.articleId;
}

export async function favour(
  db: Queries,
  accountId: number,
  { targetType, bookId, sentenceId = "", favoriteFlag }: Body<"/kq/seed/chapter-reading/favorite/update">,
  now: Date,
): Promise<{ favoriteFlag: number }> {
  if (!targetType) {
    const { id } = await bookOf(db, bookId ?? "");
    return setFavourite(db, accountId, { kind: "CHAPTER_BOOK", id }, favoriteFlag, now);
  }
  const place = await passageOfSentence(db, sentenceId);
  if (!place) return letGo(db, accountId, sentenceId, favoriteFlag);
  const [book, passage] = await Promise.all([
    bookOf(db, place.bookId),
    passageMeant(db, place.articleId, { sentenceId }),
  ]);
  const sentence = passage.sentences.find((one) => one.sentenceId === sentenceId)!;
  const { articleId } = place;
  const { title } = book.articles.find((article) => article.articleId === articleId)!;
  return changeSentence(
    db,
    accountId,
    {
      contentType: "CHAPTER_SENTENCE",
      contentId: articleId,
      sentenceId,
      place: {
        bookId: book.id,
        versionId: versionIdOf(book),
        articleId,
        passageId: place.id,
        chapterSentenceId: sentenceId,
        seriesId: book.series,
        bookTitle: book.card.title,
        articleTitle: title,
      },
      sentence: sentence.text,
      sentenceCn: sentence.translation,
      tokens: sentence.tokens,
      programTitle: book.card.titleZh,
      coverUrl: book.card.coverUrl,
    },
    { favoriteFlag },
    now,
  );
}

/** A sentence whose book has changed can't be kept any more, but let go. */
async function letGo(db: Queries, accountId: number, sentenceId: string, favoriteFlag: number) {
  if (favoriteFlag) throw new Refusal("原文已更新，请重新打开这本书");
  await db
    .update(kept)
    .set({ favorite: false })
    .where(
      and(eq(kept.accountId, accountId), eq(kept.contentType, "CHAPTER_SENTENCE"), eq(kept.sentenceId, sentenceId)),
    );
  return { favoriteFlag: 0 };
}

/** The sentences that she keeps from one chapter, or from all books of a series. */
export async function keptInBooks(
  db: Queries,
  accountId: number,
  { articleId, seriesId, pageNum = 1, pageSize = 20 }: Body<"/kq/seed/chapter-reading/sentence/favorite/list">,
) {
  const meant = and(
    eq(kept.accountId, accountId),
    eq(kept.contentType, "CHAPTER_SENTENCE"),
    kept.favorite,
    articleId ? eq(kept.contentId, articleId) : undefined,
    seriesId ? eq(sql`${kept.place} ->> 'seriesId'`, seriesId) : undefined,
  );
  const rows = await db
    .select()
    .from(kept)
    .where(meant)
    .orderBy(desc(kept.keptAt), desc(kept.id))
    .limit(pageSize)
    .offset((pageNum - 1) * pageSize);
  const [all] = await db.select({ total: count() }).from(kept).where(meant);
  return {
    list: rows.map(({ place, sentence, sentenceCn, sentenceId }) => ({
      ...(place as Omit<ChapterFavoriteSentence, "text" | "translation" | "sentenceId">),
      sentenceId,
      text: sentence,
      translation: sentenceCn,
    })),
    total: all!.total,
    ttsEnabled: true,
  };
}

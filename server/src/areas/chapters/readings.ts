import type { Body, ChapterEntry } from "@velmo/protocol";
import { and, eq, sql } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";
import { Refusal } from "../../http/refusal.ts";
import type { Learner } from "../accounts/learner.ts";
import { marksOf, noteStudy } from "../library/marks.ts";
import { bookOf, passageOfSentence, passagesWith, versionIdOf, type PassagePlace } from "./places.ts";
import { chapterReadings, type chapterBooks } from "./tables.ts";

type Book = typeof chapterBooks.$inferSelect;

const sentencesIn = ({ passages }: Book["articles"][number]) =>
  passages.reduce((sum, { sentences }) => sum + sentences, 0);

/** The chapters of a book in their order, and how far she is in each. */
export async function entriesOf(db: Queries, accountId: number, book: Book) {
  const readings = await db
    .select()
    .from(chapterReadings)
    .where(and(eq(chapterReadings.accountId, accountId), eq(chapterReadings.bookId, book.id)));
  const last = readings.map(({ lastSentence }) => lastSentence);
  const passages = last.length ? await passagesWith(db, { bookId: book.id }, last) : [];
  return book.articles.map((article): ChapterEntry => {
    const { articleId, title, titleZh, chapterTitle, wordCount } = article;
    const sentenceCount = sentencesIn(article);
    const reading = readings.find((one) => one.articleId === articleId);
    const resume = passages.find(({ sentenceIds }) => sentenceIds.includes(reading?.lastSentence ?? ""));
    const passageId = article.passages[0]!.id;
    const maxSentenceNo = Math.min(sentenceCount, reading?.maxSentenceNo ?? 0);
    return {
      articleId,
      title,
      titleZh,
      chapterTitle,
      wordCount,
      passageId,
      sentenceCount,
      maxSentenceNo,
      progressPercent: Math.floor((100 * maxSentenceNo) / sentenceCount),
      progressUpdatedAt: reading?.updatedAt.toISOString() ?? "",
      lastSentenceId: resume ? reading!.lastSentence : "",
      resumePassageId: resume?.id ?? passageId,
    };
  });
}

/** Where she stopped listening to a recording of this chapter. */
export async function heardAt(db: Queries, accountId: number, articleId: string) {
  const [reading] = await db
    .select({ audioTrackId: chapterReadings.audioTrack, audioPositionMs: chapterReadings.audioMs })
    .from(chapterReadings)
    .where(and(eq(chapterReadings.accountId, accountId), eq(chapterReadings.articleId, articleId)));
  const { audioTrackId, audioPositionMs } = reading ?? {};
  return audioTrackId ? { audioTrackId, audioPositionMs: audioPositionMs ?? 0 } : undefined;
}

const numberIn = ({ before, sentenceIds }: PassagePlace, sentenceId: string) =>
  before + sentenceIds.indexOf(sentenceId) + 1;

/** Seconds are added, the furthest sentence never comes nearer, and where she stopped is where she was last. */
export async function noteChapter(
  db: Queries,
  learner: Learner,
  body: Body<"/kq/seed/chapter-reading/progress/update">,
  now: Date,
) {
  if (body.expectedUserNo !== learner.userNo) throw new Refusal("阅读进度属于另一个账号");
  const { sentenceId, furthestSentenceId = sentenceId, activeSeconds, progressKind } = body;
  const passage = await passageOfSentence(db, sentenceId);
  // The sentence has been corrected meanwhile; nothing can be said of her place, and nothing is lost by it.
  if (!passage) return null;
  const { articleId, bookId } = passage;
  const furthest = (await passagesWith(db, { articleId }, [furthestSentenceId]))[0];
  const maxSentenceNo = Math.max(numberIn(passage, sentenceId), furthest ? numberIn(furthest, furthestSentenceId) : 0);
  const [readSeconds, listenSeconds] = progressKind === "READ" ? [activeSeconds, 0] : [0, activeSeconds];
  const at = new Date(now.getTime() - (body.msAgo ?? 0));
  const isNewer = sql`excluded.updated_at >= ${chapterReadings.updatedAt}`;
  const heard = body.audioTrackId ? { audioTrack: body.audioTrackId, audioMs: body.audioPositionMs ?? 0 } : {};
  await db
    .insert(chapterReadings)
    .values({
      accountId: learner.id,
      articleId,
      bookId,
      lastSentence: sentenceId,
      maxSentenceNo,
      readSeconds,
      listenSeconds,
      updatedAt: at,
      ...heard,
    })
    .onConflictDoUpdate({
      target: [chapterReadings.accountId, chapterReadings.articleId],
      set: {
        // What a phone tells late takes her back to nowhere.
        lastSentence: sql`case when ${isNewer} then excluded.last_sentence else ${chapterReadings.lastSentence} end`,
        updatedAt: sql`greatest(${chapterReadings.updatedAt}, excluded.updated_at)`,
        ...(body.audioTrackId && {
          audioTrack: sql`case when ${isNewer} then excluded.audio_track else ${chapterReadings.audioTrack} end`,
          audioMs: sql`case when ${isNewer} then excluded.audio_ms else ${chapterReadings.audioMs} end`,
        }),
        maxSentenceNo: sql`greatest(${chapterReadings.maxSentenceNo}, excluded.max_sentence_no)`,
        readSeconds: sql`${chapterReadings.readSeconds} + excluded.read_seconds`,
        listenSeconds: sql`${chapterReadings.listenSeconds} + excluded.listen_seconds`,
      },
    });
  const book = await bookOf(db, bookId);
  const place = { articleId, passageId: passage.id, versionId: versionIdOf(book), lastSentenceId: sentenceId };
  const percent = percentOf(await entriesOf(db, learner.id, book));
  const last = (await marksOf(db, learner.id, "CHAPTER_BOOK", [bookId])).get(bookId)?.touchedAt;
  const isNewest = !last || last <= at;
  await noteStudy(
    db,
    learner.id,
    { kind: "CHAPTER_BOOK", id: bookId, percent, ...(isNewest && { place }) },
    isNewest ? at : last,
  );
  return null;
}

function percentOf(entries: { sentenceCount: number; maxSentenceNo: number }[]) {
  const sum = (key: "sentenceCount" | "maxSentenceNo") => entries.reduce((total, entry) => total + entry[key], 0);
  return Math.floor((100 * sum("maxSentenceNo")) / sum("sentenceCount"));
}

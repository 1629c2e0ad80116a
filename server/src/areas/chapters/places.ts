import type { ChapterLocation } from "@velmo/protocol";
import { and, arrayOverlaps, asc, eq, sql } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";
import { Refusal } from "../../http/refusal.ts";
import { chapterBooks, chapterPassages } from "./tables.ts";

export const versionIdOf = ({ id, version }: { id: string; version: number }) => `${id}:${version}`;

export async function bookOf(db: Queries, bookId: string) {
  const [book] = await db.select().from(chapterBooks).where(eq(chapterBooks.id, bookId));
  if (!book) throw new Refusal("这本书已经下架");
  return book;
}

/** Where something stands, without the text itself. */
const place = {
  id: chapterPassages.id,
  bookId: chapterPassages.bookId,
  articleId: chapterPassages.articleId,
  before: chapterPassages.before,
  sentenceIds: chapterPassages.sentenceIds,
};
export type PassagePlace = Pick<typeof chapterPassages.$inferSelect, keyof typeof place>;

/** The passages that hold these sentences of one chapter or book. */
export const passagesWith = (db: Queries, within: { articleId: string } | { bookId: string }, sentenceIds: string[]) =>
  db
    .select(place)
    .from(chapterPassages)
    .where(
      and(
        "articleId" in within
          ? eq(chapterPassages.articleId, within.articleId)
          : eq(chapterPassages.bookId, within.bookId),
        arrayOverlaps(chapterPassages.sentenceIds, sentenceIds),
      ),
    );

/** The passage of a sentence, of whatever book. Its id begins with that of its chapter. */
export async function passageOfSentence(db: Queries, sentenceId: string): Promise<PassagePlace | undefined> {
  const [, articleId] = /^(.+-\d+)-[0-9a-f]+$/.exec(sentenceId) ?? [];
  return articleId === undefined ? undefined : (await passagesWith(db, { articleId }, [sentenceId]))[0];
}

async function firstPassage(db: Queries, { passageId, articleId }: ChapterLocation) {
  for (const which of [
    passageId && eq(chapterPassages.id, passageId),
    articleId && and(eq(chapterPassages.articleId, articleId), eq(chapterPassages.position, 0)),
  ]) {
    const [found] = which ? await db.select(place).from(chapterPassages).where(which) : [];
    if (found) return found;
  }
  return undefined;
}

/**
 * A place in the book as it is now. A sentence that was corrected away leads to its passage, a passage to its chapter,
 * a chapter to the book's first one, and the learner is told.
 */
export async function resolveLocation(
  db: Queries,
  asked: ChapterLocation,
): Promise<{ location: ChapterLocation; contentUpdated: boolean }> {
  const isOfBook = !asked.articleId && !asked.passageId && !asked.sentenceId;
  const ofSentence = asked.sentenceId ? await passageOfSentence(db, asked.sentenceId) : undefined;
  const passage = ofSentence ?? (isOfBook ? undefined : await firstPassage(db, asked));
  const book = await bookOf(db, passage?.bookId ?? asked.bookId ?? (asked.versionId ?? "").replace(/:\d+$/, ""));
  const versionId = versionIdOf(book);
  const isPassageThere = !!passage && passage.id === asked.passageId;
  const isMoved = asked.sentenceId
    ? !ofSentence
    : asked.passageId
      ? !isPassageThere
      : asked.articleId
        ? !passage
        : !!asked.versionId && asked.versionId !== versionId;
  return {
    location: {
      bookId: book.id,
      versionId,
      articleId: passage?.articleId ?? book.articles[0]!.articleId,
      // Who names only a chapter goes on where she stopped.
      ...((ofSentence || isPassageThere) && { passageId: passage!.id }),
      ...(ofSentence && { sentenceId: asked.sentenceId }),
    },
    contentUpdated: isMoved,
  };
}

/** Which piece of a chapter is meant: the one named, else that of the sentence, else the first. */
export async function passageMeant(db: Queries, articleId: string, { passageId, sentenceId }: ChapterLocation) {
  const passages = db
    .select()
    .from(chapterPassages)
    .where(eq(chapterPassages.articleId, articleId))
    .orderBy(
      sql`${chapterPassages.id} = ${passageId ?? ""} desc`,
      sql`${sentenceId ?? ""} = any(${chapterPassages.sentenceIds}) desc`,
      asc(chapterPassages.position),
    )
    .limit(1);
  const [passage] = await passages;
  if (!passage) throw new Refusal("内容已更新，请重新打开这本书");
  return passage;
}

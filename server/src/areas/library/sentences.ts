import type { Body, FavouritePage, FavouriteRecord, SentenceKind, SentenceMarks, SentenceToken } from "@velmo/protocol";
import { and, count, desc, eq, inArray, sql } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";
import { sentences } from "./tables.ts";

/** A sentence of whatever kind, with all that its lists show of it. */
export type StudiedSentence = {
  contentType: SentenceKind;
  contentId: string;
  /** Unique in its content: `filmLineId` for a film's. */
  sentenceId: string;
  /** What leads back to it, by the names that its lists send. */
  place: Record<string, unknown>;
  sentence: string;
  sentenceCn: string;
  programTitle: string;
  coverUrl: string;
  tokens?: SentenceToken[];
};
export type SentenceChange = {
  favoriteFlag?: number;
  practice?: { score: number; scoreInfo: string; ossUrl?: string; stUrl?: string };
};

/** Two lines of a film may say the same. */
export const filmLineId = ({ sentenceMd5, sentenceIndex }: { sentenceMd5: string; sentenceIndex: number }) =>
  `${sentenceMd5}:${sentenceIndex}`;

/** Keeping names the state that is wished for. Each reading counts, and only the best score stays the best. */
export async function changeSentence(
  db: Queries,
  accountId: number,
  sentence: StudiedSentence,
  { favoriteFlag, practice }: SentenceChange,
  now: Date,
): Promise<{ favoriteFlag: 0 | 1 }> {
  const { place, sentence: english, sentenceCn, programTitle, coverUrl, tokens } = sentence;
  const reading = practice && {
    latestScore: practice.score,
    scoreInfo: practice.scoreInfo,
    ossUrl: practice.ossUrl ?? "",
    stUrl: practice.stUrl ?? "",
    practisedAt: now,
  };
  const kept = favoriteFlag === undefined ? undefined : favoriteFlag === 1;
  const [row] = await db
    .insert(sentences)
    .values({
      accountId,
      ...sentence,
      ...(kept && { favorite: true, keptAt: now }),
      ...(reading && { ...reading, bestScore: practice.score, practiceCount: 1 }),
    })
    .onConflictDoUpdate({
      target: [sentences.accountId, sentences.contentType, sentences.contentId, sentences.sentenceId],
      set: {
        place,
        sentence: english,
        sentenceCn,
        programTitle,
        coverUrl,
        tokens,
        ...(kept !== undefined && { favorite: kept }),
        // Whoever reads a kept sentence aloud says once more that she keeps it; it stays in its day.
        ...(kept && {
          keptAt: sql`case when ${sentences.favorite} then ${sentences.keptAt} else excluded.kept_at end`,
        }),
        ...(reading && {
          ...reading,
          bestScore: sql`greatest(${sentences.bestScore}, ${practice.score})`,
          practiceCount: sql`${sentences.practiceCount} + 1`,
        }),
      },
    })
    .returning({ favorite: sentences.favorite });
  return { favoriteFlag: row!.favorite ? 1 : 0 };
}

type Row = typeof sentences.$inferSelect;
const marksOf = (row: Row): SentenceMarks => ({
  favoriteFlag: row.favorite ? 1 : 0,
  practiceCount: row.practiceCount,
  bestScore: row.bestScore,
  latestScore: row.latestScore,
  scoreInfo: row.scoreInfo,
  latestOssUrl: row.ossUrl,
  latestStUrl: row.stUrl,
  lastPracticeTime: row.practisedAt?.toISOString() ?? "",
});

/** What she did with the sentences of one film, article, chapter or episode, by their ids; nothing for a visitor. */
export async function sentenceMarks(
  db: Queries,
  accountId: number | undefined,
  contentType: SentenceKind,
  contentId: string,
): Promise<Map<string, SentenceMarks>> {
  if (accountId === undefined) return new Map();
  const rows = await db
    .select()
    .from(sentences)
    .where(
      and(
        eq(sentences.accountId, accountId),
        eq(sentences.contentType, contentType),
        eq(sentences.contentId, contentId),
      ),
    );
  return new Map(rows.map((row) => [row.sentenceId, marksOf(row)]));
}

const kindsOf = { VIDEO: "VIDEO", READING: "READING", THEME: "THEME_EPISODE", CHAPTER: "CHAPTER_SENTENCE" } as const;

/** The kinds that a list means by its filter; older pages, which ask for films alone, could do nothing with others. */
function kindsMeant({
  contentType = "ALL",
  includeReading,
  includeChapter,
}: Body<"/kq/seed/youtube/sentence/favorite/list">): SentenceKind[] {
  if (contentType !== "ALL") return [kindsOf[contentType]];
  return [
    "VIDEO",
    ...(includeReading ? (["READING", "THEME_EPISODE"] as const) : []),
    ...(includeChapter ? (["CHAPTER_SENTENCE"] as const) : []),
  ];
}

export async function keptSentences(
  db: Queries,
  accountId: number,
  body: Body<"/kq/seed/youtube/sentence/favorite/list">,
): Promise<FavouritePage> {
  const { pageNum = 1, pageSize = 20, videoId } = body;
  const meant = and(
    eq(sentences.accountId, accountId),
    sentences.favorite,
    videoId
      ? and(eq(sentences.contentType, "VIDEO"), eq(sentences.contentId, videoId))
      : inArray(sentences.contentType, kindsMeant(body)),
  );
  const rows = await db
    .select()
    .from(sentences)
    .where(meant)
    .orderBy(desc(sentences.keptAt), desc(sentences.id))
    .limit(pageSize)
    .offset((pageNum - 1) * pageSize);
  const [all] = await db.select({ total: count() }).from(sentences).where(meant);
  const total = all!.total;
  return { list: rows.map(record), total, pageNum, pageSize, pages: Math.ceil(total / pageSize) };
}

const record = (row: Row): FavouriteRecord => ({
  ...row.place,
  ...marksOf(row),
  contentType: row.contentType,
  relationId: row.id,
  sentence: row.sentence,
  sentenceCn: row.sentenceCn,
  programTitle: row.programTitle,
  coverUrl: row.coverUrl,
  detailJson: row.tokens ?? "",
  updateTime: row.keptAt?.toISOString() ?? "",
});

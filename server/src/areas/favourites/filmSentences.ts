import type { Body, FavouritePage, FavouriteRecord } from "@velmo/protocol";
import { and, count, desc, eq, sql } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";
import { filmSentences } from "./tables.ts";

type Row = typeof filmSentences.$inferSelect;
const record = (row: Row): FavouriteRecord => ({
  contentType: "VIDEO",
  relationId: row.id,
  channelId: row.channelId,
  videoId: row.videoId,
  sentenceMd5: row.sentenceMd5,
  sentenceIndex: row.sentenceIndex,
  sentence: row.enContent,
  sentenceCn: row.meaning,
  favoriteFlag: row.favorite ? 1 : 0,
  practiceCount: row.practiceCount,
  bestScore: row.bestScore,
  latestScore: row.latestScore,
  scoreInfo: row.scoreInfo,
  latestOssUrl: row.ossUrl,
  latestStUrl: row.stUrl,
  lastPracticeTime: row.practisedAt?.toISOString() ?? "",
  updateTime: row.updatedAt.toISOString(),
});

export async function keptSentences(
  db: Queries,
  accountId: number,
  { pageNum = 1, pageSize = 20, videoId }: Body<"/kq/seed/youtube/sentence/favorite/list">,
): Promise<FavouritePage> {
  const kept = and(
    eq(filmSentences.accountId, accountId),
    eq(filmSentences.favorite, 1),
    videoId ? eq(filmSentences.videoId, videoId) : undefined,
  );
  const rows = await db
    .select()
    .from(filmSentences)
    .where(kept)
    .orderBy(desc(filmSentences.id))
    .limit(pageSize)
    .offset((pageNum - 1) * pageSize);
  const [all] = await db.select({ total: count() }).from(filmSentences).where(kept);
  const total = all!.total;
  return { list: rows.map(record), total, pageNum, pageSize, pages: Math.ceil(total / pageSize) };
}

/** Keeping names the state that is wished for. Each reading counts, and only the best score stays the best. */
export async function updateRelation(
  db: Queries,
  accountId: number,
  body: Body<"/kq/seed/youtube/sentence/relation/update">,
  now: Date,
) {
  const { videoId, sentenceMd5, sentenceIndex, favoriteFlag, score = 0 } = body;
  const text = {
    channelId: body.channelId ?? "",
    enContent: body.sentence,
    meaning: body.sentenceCn ?? "",
    updatedAt: now,
    ...(favoriteFlag !== undefined && { favorite: favoriteFlag }),
  };
  const reading = body.actionType === "practice" && {
    latestScore: score,
    scoreInfo: body.scoreInfo ?? "",
    ossUrl: body.ossUrl ?? "",
    stUrl: body.stUrl ?? "",
    practisedAt: now,
  };
  const [row] = await db
    .insert(filmSentences)
    .values({
      accountId,
      videoId,
      sentenceMd5,
      sentenceIndex,
      ...text,
      ...(reading && { ...reading, bestScore: score, practiceCount: 1 }),
    })
    .onConflictDoUpdate({
      target: [filmSentences.accountId, filmSentences.videoId, filmSentences.sentenceMd5, filmSentences.sentenceIndex],
      set: {
        ...text,
        ...(reading && {
          ...reading,
          bestScore: sql`greatest(${filmSentences.bestScore}, ${score})`,
          practiceCount: sql`${filmSentences.practiceCount} + 1`,
        }),
      },
    })
    .returning({ favoriteFlag: filmSentences.favorite });
  return row!;
}

import type { ProgramDetail, ProgramLine } from "@velmo/protocol";
import { eq } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";
import { Refusal } from "../../http/refusal.ts";
import { marksOf } from "../library/marks.ts";
import { programmeCalled } from "../library/programmes.ts";
import { filmLineId, sentenceMarks } from "../library/sentences.ts";
import { tokenMarks } from "../sentences/reading.ts";
import { programmes } from "./tables.ts";

/** A programme with all its lines, what the learner did with them, and where she stopped. */
export async function programmeOf(
  db: Queries,
  accountId: number | undefined,
  videoId: string,
  now: Date,
): Promise<ProgramDetail> {
  const [stored] = await db.select().from(programmes).where(eq(programmes.id, videoId));
  const card = stored && (await programmeCalled(db, accountId, videoId));
  if (!card) throw new Refusal("没有找到这个节目");
  const studied = (await marksOf(db, accountId, "VIDEO", [videoId])).get(videoId);
  const marks = await sentenceMarks(db, accountId, "VIDEO", videoId);
  const marked = await tokenMarks(
    db,
    accountId,
    stored.lines.map((line) => line.tokens),
  );
  return {
    video: {
      ...card,
      positionSecond: Number(studied?.place?.positionSecond ?? 0),
      ...(studied?.touchedAt && { stoppedMsAgo: now.getTime() - studied.touchedAt.getTime() }),
    },
    sentences: stored.lines.map((line, at): ProgramLine => {
      const name = { sentenceMd5: line.sentenceMd5, sentenceIndex: at + 1 };
      const {
        favoriteFlag = 0,
        practiceCount = 0,
        bestScore = 0,
        latestScore = 0,
        scoreInfo = "",
      } = marks.get(filmLineId(name)) ?? {};
      const hers = { favoriteFlag, practiceCount, bestScore, latestScore, scoreInfo };
      return { ...line, ...name, ...hers, tokens: marked(line.tokens) };
    }),
  };
}

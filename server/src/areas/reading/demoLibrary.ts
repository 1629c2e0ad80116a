import { sql } from "drizzle-orm";
import type { Database } from "../../database/migrate.ts";
import type { Learner } from "../accounts/learner.ts";
import { setFavourite } from "../library/marks.ts";
import { changeLine, noteProgress } from "../media/study.ts";
import { programmes } from "../media/tables.ts";
import { changeArticleSentence, textOf } from "./articles.ts";
import { noteReading } from "./progress.ts";

const dayMs = 86_400_000;

/** What the learner of `addDemoLearner` has seen and read: one film to its end, one begun, a story, and lines that she kept. */
export async function addDemoLibrary(db: Database, { id }: Learner, now: Date) {
  const ago = (days: number) => new Date(now.getTime() - days * dayMs);
  await db.transaction(async (turn) => {
    const films = await turn
      .select({ videoId: programmes.id, lines: programmes.lines })
      .from(programmes)
      .orderBy(sql`(select place from library_cards c where c.kind = 'VIDEO' and c.id = ${programmes.id})`)
      .limit(2);
    for (const [place, { videoId, lines }] of films.entries()) {
      const at = ago(2 - place);
      const heard = lines.map((_, index) => index + 1).slice(0, place ? lines.length / 3 : undefined);
      const positionSecond = lines[heard.length - 1]?.start ?? 0;
      await noteProgress(turn, id, { videoId, actionType: "progress", positionSecond, heard, msAgo: 0 }, at);
      const sentenceIndex = Math.ceil(heard.length / 2);
      const { english: sentence, sentenceMd5 } = lines[sentenceIndex - 1]!;
      await changeLine(turn, id, { videoId, sentenceMd5, sentenceIndex, sentence, favoriteFlag: 1 }, at);
    }
    if (films[0]) await setFavourite(turn, id, { kind: "VIDEO", id: films[0].videoId }, 1, ago(2));

    const { rows } = await turn.execute<{ articleUid: string }>(
      sql`select id "articleUid" from library_cards where kind = 'READING' order by place limit 1`,
    );
    if (!rows[0]) return;
    const { paragraphs } = await textOf(turn, rows[0]);
    const read = paragraphs.flat()[4] ?? paragraphs[0]![0]!;
    const { sentenceUid } = read;
    const reading = { ...rows[0], sentenceUid, maxScrollPercent: 40, activeSeconds: 50, completedFlag: 0 };
    await noteReading(turn, id, reading, ago(0.5));
    await changeArticleSentence(turn, id, { ...rows[0], sentenceUid, favoriteFlag: 1 }, ago(0.5));
    await setFavourite(turn, id, { kind: "READING", id: rows[0].articleUid }, 1, ago(0.5));
  });
}

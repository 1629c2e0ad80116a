import type { Body, SentenceEvalScore, SentenceRecord } from "@velmo/protocol";
import { sql } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";
import { Refusal } from "../../http/refusal.ts";
import { knownText, withMarks, type StoredSentence } from "./reading.ts";
import { sentenceReadings } from "./tables.ts";

export async function keepReading(
  db: Queries,
  accountId: number,
  { scoreInfo, bookId, sentence }: Body<"/kq/seed/sentence/study/record/add">,
  day: string,
) {
  await db.insert(sentenceReadings).values({
    accountId,
    bookId: String(bookId ?? ""),
    enContent: sentence,
    score: readScore(scoreInfo),
    day,
  });
}

function readScore(json: string): SentenceEvalScore {
  try {
    const score = JSON.parse(json) as SentenceEvalScore | null;
    if (Array.isArray(score?.scoreInfo) && Array.isArray(score.scoreDetail)) return score;
  } catch {
    // Refused below.
  }
  throw new Refusal("评分格式有误");
}

/** What a learner read aloud on a day, each sentence once, with the score that it ended on. */
export async function readOn(db: Queries, learnerId: number, day: string): Promise<SentenceRecord[]> {
  const { rows } = await db.execute<StoredSentence & { scoreInfo: SentenceEvalScore }>(sql`
    select id, said."enContent", coalesce(meaning, '') meaning, coalesce(tokens, '[]') tokens, "scoreInfo"
    from (select max(id) id, en_content "enContent", (array_agg(score order by id desc))[1] "scoreInfo"
      from sentence_readings where account_id = ${learnerId} and day = ${day} group by en_content) said
    left join lateral ${knownText(learnerId, sql`said."enContent"`)} text on true
    order by id`);
  const sentences = await withMarks(db, learnerId, rows);
  return sentences.map((sentence, at) => ({ ...sentence, scoreInfo: rows[at]!.scoreInfo }));
}

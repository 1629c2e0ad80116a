import type { Body, SentenceEvalScore, SentenceRecord } from "@velmo/protocol";
import { sql } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";
import { Refusal } from "../../http/refusal.ts";
import { inParts, type Parts } from "../../parts.ts";
import { knownText, withMarks, type StoredSentence } from "./reading.ts";
import { sentenceReadings } from "./tables.ts";

/** Each with the score of every sound in it. */
const aPart = 50;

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
export async function readOn(db: Queries, learnerId: number, day: string): Promise<Parts<SentenceRecord>> {
  const { rows: last } = await db.execute<{ id: number }>(sql`
    select max(id) id from sentence_readings where account_id = ${learnerId} and day = ${day} group by en_content order by 1`);
  const ids = last.map(({ id }) => id);
  return inParts(
    ids,
    async (part) => {
      const { rows } = await db.execute<StoredSentence & { scoreInfo: SentenceEvalScore }>(sql`
      select id, en_content "enContent", coalesce(meaning, '') meaning, coalesce(tokens, '[]') tokens, score "scoreInfo"
      from sentence_readings said left join lateral ${knownText(learnerId, sql`said.en_content`)} text on true
      where id = any(${sql.param(part)}::int[]) order by id`);
      const sentences = await withMarks(db, learnerId, rows);
      return sentences.map((sentence, at) => ({ ...sentence, scoreInfo: rows[at]!.scoreInfo }));
    },
    aPart,
  );
}

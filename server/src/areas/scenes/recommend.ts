import type { Body, SceneCandidate, SceneRecommendation } from "@velmo/protocol";
import { and, count, desc, eq, inArray, lt, notInArray, sql } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";
import type { SceneWord, Way } from "../../providers/storyteller/index.ts";
import { wordRecords } from "../words/rows.ts";
import { words } from "../words/tables.ts";
import { scenes, sceneSessions } from "./tables.ts";

/** The first story explains everything; then they take turns. */
const ways: Way[] = ["guided", "audio", "mission"];
const toldLately = 8;

/** Makes a story of the words, for one learner. Those that no story can be made of are named. */
export async function recommendScene(
  db: Queries,
  accountId: number,
  { candidates }: Pick<Body<"/kq/scene-vocabulary/recommend">, "candidates">,
  now: Date,
): Promise<SceneRecommendation> {
  // It reads a megabyte of texts, which a server without this wish can do without.
  const { composeScene, canBeTold, fewestWords } = await import("../../providers/storyteller/index.ts");
  const known = await sceneWords(db, accountId, candidates);
  const told = known.filter((word) => word.meaning && canBeTold(word));
  const isTold = ({ wordId }: SceneCandidate, at: number) =>
    told.some(({ id }) => id === wordId) && at === candidates.findIndex((other) => other.wordId === wordId);
  const reply = {
    candidateCount: told.length,
    coveredWords: candidates.filter(isTold),
    uncoveredWords: candidates.filter((candidate, at) => !isTold(candidate, at)),
  };
  if (told.length < fewestWords) {
    const lackMeaning = known.filter((word) => !word.meaning).length + told.length >= fewestWords;
    const noMatchReason = lackMeaning ? "INSUFFICIENT_EXACT_SENSE_COVERAGE" : "INSUFFICIENT_DYNAMIC_CANDIDATES";
    return { ...reply, matchStatus: "NO_MATCH", noMatchReason };
  }

  const [begun] = await db
    .select({ scenes: count() })
    .from(sceneSessions)
    .where(eq(sceneSessions.accountId, accountId));
  const lately = await db
    .select({ adventure: scenes.adventure })
    .from(scenes)
    .where(eq(scenes.accountId, accountId))
    .orderBy(desc(scenes.madeAt), desc(scenes.id))
    .limit(toldLately);
  const { rows } = await db.execute<{ id: number }>(sql`select nextval('scenes_id_seq')::int as id`);
  const { id } = rows[0]!;
  const { adventureId, ...preview } = composeScene({
    words: told,
    way: ways[begun!.scenes % ways.length]!,
    seed: id,
    told: lately.map(({ adventure }) => adventure),
    versionId: id,
  });
  await db.insert(scenes).values({ id, accountId, adventure: adventureId, preview, madeAt: now });
  return { ...reply, matchStatus: "MATCHED", sceneId: id, sceneVersionId: id };
}

async function sceneWords(db: Queries, accountId: number, candidates: SceneCandidate[]): Promise<SceneWord[]> {
  const { sceneWord } = await import("../../providers/storyteller/index.ts");
  const ids = [...new Set(candidates.map(({ wordId }) => wordId))];
  const records = await wordRecords(db, accountId, ids);
  const asked = await db.select({ id: words.id, question: words.question }).from(words).where(inArray(words.id, ids));
  return records.map((record) => {
    const { question } = asked.find(({ id }) => id === record.id)!;
    const senseKey = candidates.find(({ wordId }) => wordId === record.id)!.intendedSenseKey;
    const wrong = question?.options.map((option) => option.word);
    return { ...sceneWord(record, wrong), senseKey, isWeak: record.studyFlag === -1 };
  });
}

/** Stories that were made and never opened. */
export const forgetUnread = (db: Queries, before: Date) =>
  db
    .delete(scenes)
    .where(
      and(
        lt(scenes.madeAt, before),
        notInArray(scenes.id, db.select({ id: sceneSessions.sceneId }).from(sceneSessions)),
      ),
    );

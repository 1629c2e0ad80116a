import type { PersonalExamples, PersonalExamplesByWord } from "@velmo/protocol";
import { and, asc, eq, sql } from "drizzle-orm";
import { among } from "../../database/among.ts";
import type { Queries } from "../../database/migrate.ts";
import { Refusal } from "../../http/refusal.ts";
import { firstExamples, ownExamples } from "./tables.ts";

const most = 50;

/** The examples that a learner wrote and the one that she put first, by word; a word without either is left out. */
export async function personalExamples(
  db: Queries,
  learnerId: number | undefined,
  wordIds: number[],
): Promise<PersonalExamplesByWord> {
  if (!learnerId || !wordIds.length) return {};
  const own = await db
    .select()
    .from(ownExamples)
    .where(and(eq(ownExamples.accountId, learnerId), among(ownExamples.wordId, wordIds)))
    .orderBy(asc(ownExamples.id));
  const first = await db
    .select()
    .from(firstExamples)
    .where(and(eq(firstExamples.accountId, learnerId), among(firstExamples.wordId, wordIds)));
  const byWord: PersonalExamplesByWord = {};
  const of = (wordId: number) => (byWord[wordId] ??= { custom: [], preferred: null });
  for (const { wordId, customId, sentence, meaning } of own) of(wordId).custom.push({ customId, sentence, meaning });
  for (const { wordId, customId, sentence, meaning } of first)
    of(wordId).preferred = { ...(customId && { customId }), sentence, meaning };
  return byWord;
}

export async function examplesOf(db: Queries, learnerId: number, wordId: number): Promise<PersonalExamples> {
  return (await personalExamples(db, learnerId, [wordId]))[wordId] ?? { custom: [], preferred: null };
}

/** One change at a time for a word: two phones of one learner take turns. */
export async function holdExamples(db: Queries, learnerId: number, wordId: number) {
  const { rowCount } = await db.execute(
    sql`select id, pg_advisory_xact_lock(${learnerId}, id) from words where id = ${wordId}`,
  );
  if (!rowCount) throw new Refusal("没有找到这个单词");
}

type Change = { action: "add" | "edit"; customId: string; sentence: string; meaning: string; pin?: boolean };

/** A phone that lost our reply sends the same `customId` again, and it stays one example. */
export async function saveExample(
  db: Queries,
  learnerId: number,
  wordId: number,
  { action, customId, pin, ...texts }: Change,
) {
  const { custom, preferred } = await examplesOf(db, learnerId, wordId);
  const known = custom.some((own) => own.customId === customId);
  if (!known && action === "edit") throw new Refusal("这条例句已被删除");
  if (!known && custom.length >= most) throw new Refusal(`每个单词最多保存${most}条例句`);
  const example = { sentence: texts.sentence.trim(), meaning: texts.meaning.trim() };
  await db
    .insert(ownExamples)
    .values({ accountId: learnerId, wordId, customId, ...example })
    .onConflictDoUpdate({ target: [ownExamples.accountId, ownExamples.wordId, ownExamples.customId], set: example });
  if (pin || preferred?.customId === customId) await putFirst(db, learnerId, wordId, { customId, ...example });
}

export async function deleteExample(db: Queries, learnerId: number, wordId: number, customId: string) {
  const its = (table: typeof ownExamples | typeof firstExamples) =>
    and(eq(table.accountId, learnerId), eq(table.wordId, wordId), eq(table.customId, customId));
  await db.delete(firstExamples).where(its(firstExamples));
  await db.delete(ownExamples).where(its(ownExamples));
}

export async function pinOwnExample(db: Queries, learnerId: number, wordId: number, customId: string) {
  const example = (await examplesOf(db, learnerId, wordId)).custom.find((own) => own.customId === customId);
  if (!example) throw new Refusal("这条例句已被删除");
  await putFirst(db, learnerId, wordId, example);
}

/** One of the learner's own, with its `customId`, or one of the word's. */
export async function putFirst(
  db: Queries,
  accountId: number,
  wordId: number,
  { customId = null, sentence, meaning }: { customId?: string | null; sentence: string; meaning: string },
) {
  const first = { customId, sentence, meaning };
  await db
    .insert(firstExamples)
    .values({ accountId, wordId, ...first })
    .onConflictDoUpdate({ target: [firstExamples.accountId, firstExamples.wordId], set: first });
}

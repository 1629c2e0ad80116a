import type { SentenceRecord } from "@velmo/protocol";
import { and, eq, inArray, isNull, sql } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";
import type { Tagger } from "../../providers/tagger/tagger.ts";
import { knownText, withMarks } from "./reading.ts";
import { sentenceLists, sentences } from "./tables.ts";
import { append, listOfSaved, readTyped, storedTokens, type NewSentence } from "./writing.ts";

const plain = (sentence: string) =>
  sentence
    .replace(/<[^<>]*>/g, "")
    .replace(/\s+/g, " ")
    .trim();

/** A sentence from anywhere. One that a textbook has comes with its Chinese and its grammar. */
async function takenApart(db: Queries, learnerId: number, tagger: Tagger, enContent: string): Promise<NewSentence> {
  const { rows } = await db.execute<Pick<NewSentence, "meaning" | "tokens">>(
    sql`select * from ${knownText(learnerId, sql`${enContent}::text`)} known`,
  );
  if (rows[0]) return { enContent, ...rows[0] };
  const [tokens] = await storedTokens(db, await tagger.tokensOf([enContent]));
  return { enContent, meaning: "", tokens: tokens! };
}

const savedBy = (db: Queries, learnerId: number) =>
  db
    .select({ id: sentenceLists.id })
    .from(sentenceLists)
    .where(and(eq(sentenceLists.accountId, learnerId), isNull(sentenceLists.unitId)));

export async function sentenceDetail(
  db: Queries,
  learnerId: number,
  tagger: Tagger,
  asked: string,
): Promise<{ id: number; sentence: SentenceRecord | null }> {
  const enContent = plain(asked);
  if (!/[a-z]/i.test(enContent)) return { id: 0, sentence: null };
  const [copy] = await db
    .select({ id: sentences.id })
    .from(sentences)
    .where(and(inArray(sentences.listId, savedBy(db, learnerId)), eq(sentences.enContent, enContent)));
  const found = await takenApart(db, learnerId, tagger, enContent);
  const [sentence] = await withMarks(db, learnerId, [{ id: 0, ...found }]);
  return { id: copy?.id ?? 0, sentence: sentence! };
}

type Asked = { enContent: string; passage?: string; autoSplit?: boolean };

export const toSave = async (
  db: Queries,
  learnerId: number,
  tagger: Tagger,
  { enContent, passage, autoSplit }: Asked,
) =>
  passage ? readTyped(db, tagger, { passage, autoSplit }) : [await takenApart(db, learnerId, tagger, plain(enContent))];

/** Each sentence once. */
export async function saveSentences(db: Queries, learnerId: number, written: NewSentence[]) {
  const listId = await listOfSaved(db, learnerId);
  const there = await db.select({ enContent: sentences.enContent }).from(sentences).where(eq(sentences.listId, listId));
  const fresh = written.filter(({ enContent }) => !there.some((other) => other.enContent === enContent));
  if (fresh.length) await append(db, listId, fresh);
}

export async function removeSaved(db: Queries, learnerId: number, id: number) {
  await db.delete(sentences).where(and(eq(sentences.id, id), inArray(sentences.listId, savedBy(db, learnerId))));
}

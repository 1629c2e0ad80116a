import type { CardSession } from "@velmo/protocol";
import { and, eq, sql } from "drizzle-orm";
import { studyDay } from "../../clock.ts";
import type { Database, Queries } from "../../database/migrate.ts";
import { Refusal } from "../../http/refusal.ts";
import { holdLearner } from "../accounts/accounts.ts";
import { storeAnswers } from "../study/storeAnswers.ts";
import { cardSessions } from "./tables.ts";

type Stored = typeof cardSessions.$inferSelect;

const lost = () => new Refusal("没有找到这次学习，请返回词书重新开始");

/** The session as a page joins it: with the words that are still to be learned. */
function shown({ id, cardBookId, mode, wordIds, done }: Stored): CardSession {
  const left = wordIds.filter((wordId) => !done.includes(wordId));
  return {
    sessionId: id,
    revision: done.length,
    wordIds: left,
    mode,
    finished: !left.length,
    resumeNotice: done.length ? `接着上次学，还有 ${left.length} 个单词` : `这次学 ${left.length} 个单词`,
    book: { cardBookId, bookId: "" },
  };
}

/**
 * Goes on with the same words where they were left. Whoever begins with another word than last time, one that is done,
 * wants that one again: a new run.
 */
export async function startSession(
  db: Queries,
  session: Pick<Stored, "accountId" | "cardBookId" | "mode" | "wordIds" | "at">,
) {
  const { accountId, cardBookId, mode, at } = session;
  await holdLearner(db, accountId); // or two taps begin two runs, and one is never finished
  const wordIds = [...new Set(session.wordIds)];
  const [left] = await db
    .select()
    .from(cardSessions)
    .where(
      and(
        eq(cardSessions.accountId, accountId),
        eq(cardSessions.cardBookId, cardBookId),
        eq(cardSessions.mode, mode),
        sql`word_ids @> ${sql.param(wordIds)}::int[] and word_ids <@ ${sql.param(wordIds)}::int[]`,
        sql`cardinality(done) < cardinality(word_ids) and (${wordIds[0]} <> all(done) or ${wordIds[0]} = word_ids[1])`,
      ),
    )
    .orderBy(sql`at desc`)
    .limit(1);
  const [kept] = left
    ? await db.update(cardSessions).set({ wordIds, at }).where(eq(cardSessions.id, left.id)).returning()
    : await db.insert(cardSessions).values({ accountId, cardBookId, mode, wordIds, at }).returning();
  return shown(kept!);
}

const isId = (id: string) => /^[0-9a-f-]{36}$/.test(id);

export async function loadSession(db: Queries, accountId: number, id: string) {
  const [session] = isId(id)
    ? await db
        .select()
        .from(cardSessions)
        .where(and(eq(cardSessions.id, id), eq(cardSessions.accountId, accountId)))
    : [];
  if (!session) throw lost();
  return shown(session);
}

type Commit = { accountId: number; sessionId: string; wordId: number; star?: number | null; at: Date };

/** A word is done once, however often a phone says so. In a quick run a weak one comes back after all others. */
async function markDone(db: Queries, { accountId, sessionId, wordId, star, at }: Commit) {
  if (!isId(sessionId)) throw lost();
  const own = and(eq(cardSessions.id, sessionId), eq(cardSessions.accountId, accountId));
  const comesBack = sql`mode = 'quick' and ${star ?? 3} < 3`;
  await db
    .update(cardSessions)
    .set({
      done: sql`case when ${comesBack} then done else done || ${wordId}::int end`,
      wordIds: sql`case when ${comesBack} then array_remove(word_ids, ${wordId}::int) || ${wordId}::int else word_ids end`,
      at,
    })
    .where(and(own, sql`${wordId} = any(word_ids) and ${wordId} <> all(done)`));
  const [session] = await db.select().from(cardSessions).where(own);
  if (!session?.wordIds.includes(wordId)) throw lost();
  return { revision: session.done.length, finished: session.done.length === session.wordIds.length };
}

/** The answer to a word is stored together with its place in the session, or not at all. */
export const commitWord = (db: Pick<Database, "transaction">, commit: Commit) =>
  db.transaction(async (turn) => {
    const reached = await markDone(turn, commit);
    const { accountId, sessionId, wordId, star, at } = commit;
    // A run may go on on another day, and asks again what she got wrong.
    const requestId = `card ${sessionId} ${wordId} ${studyDay(at)}`;
    // A word that was only read, or skipped, says nothing about how well it is known.
    if (star)
      await storeAnswers(turn, [
        { accountId, wordId, bookId: "", star, feature: "WORD_STUDY", durationMs: null, requestId, at },
      ]);
    return reached;
  });

/** Which of these words the learner has learned, here or in any book, or passed in a run through a card book. */
export async function wordsDone(db: Queries, accountId: number, wordIds: readonly number[]) {
  const { rows } = await db.execute<{ id: number }>(sql`
    select word_id id from word_states
    where account_id = ${accountId} and word_id = any(${sql.param(wordIds)}::int[]) and (repetition > 0 or familiarity = 2)
    union select word from card_sessions, unnest(done) word where account_id = ${accountId}`);
  return new Set(rows.map(({ id }) => id));
}

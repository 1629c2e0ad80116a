import { and, eq, inArray, isNotNull, sql, type SQL } from "drizzle-orm";
import type { Database, Queries } from "../../database/migrate.ts";
import { wordStates } from "../words/tables.ts";
import { wordsOf } from "../books/wordsOf.ts";
import { planOf, type Plan } from "./plan.ts";
import { neverMet, nextReview } from "./schedule.ts";
import { plans } from "../books/tables.ts";

/** What isn't named stays as it is. Another model gives every learned word its next day anew. */
export async function changePlan(
  db: Pick<Database, "transaction">,
  learnerId: number,
  wish: Partial<Omit<Plan, "mainBookId" | "doneOn">>,
) {
  if (Object.values(wish).every((value) => value === undefined)) return;
  await db.transaction(async (turn) => {
    const before = await planOf(turn, learnerId);
    // Whoever asks for another number on a finished day wants to go on.
    const set = wish.dayCount && wish.dayCount !== before.dayCount ? { ...wish, doneOn: null } : wish;
    await turn
      .insert(plans)
      .values({ accountId: learnerId, ...set })
      .onConflictDoUpdate({ target: plans.accountId, set });
    if (wish.studyModel !== undefined && wish.studyModel !== before.studyModel)
      await reschedule(turn, learnerId, wish.studyModel);
  });
}

/** Takes the rows in the order in which answers take them, so that nobody waits in a circle. */
const holdWords = (turn: Queries, which: SQL | undefined) =>
  turn.select().from(wordStates).where(which).orderBy(wordStates.wordId).for("update");

async function reschedule(turn: Queries, learnerId: number, studyModel: number) {
  const learned = await holdWords(turn, and(eq(wordStates.accountId, learnerId), isNotNull(wordStates.learnedOn)));
  const next = learned.map((memory) => ({ wordId: memory.wordId, dueOn: nextReview(memory, studyModel) }));
  await turn.execute(sql`
    update word_states s set due_on = next."dueOn"
    from json_to_recordset(${JSON.stringify(next)}) next ("wordId" int, "dueOn" text)
    where s.account_id = ${learnerId} and s.word_id = next."wordId"`);
}

/** Begins a book anew: its words are as if never met. Favourites, own meanings and the record of past days stay. */
export async function restartBook(db: Pick<Database, "transaction">, learnerId: number, bookId: string) {
  const inBook = and(
    eq(wordStates.accountId, learnerId),
    inArray(wordStates.wordId, sql`(select word_id from ${wordsOf(learnerId, bookId)} book)`),
  );
  await db.transaction(async (turn) => {
    await turn.update(plans).set({ doneOn: null }).where(eq(plans.accountId, learnerId)); // she wants words today
    await holdWords(turn, inBook);
    await turn
      .update(wordStates)
      .set({ ...neverMet, familiarity: 0, dueOn: null })
      .where(inBook);
    await turn.execute(sql`
      update study_days d set learned = (
        select count(*) from word_states s where s.account_id = d.account_id and s.learned_on = d.day and s.repetition > 0)
      where account_id = ${learnerId} and learned > 0`);
  });
}

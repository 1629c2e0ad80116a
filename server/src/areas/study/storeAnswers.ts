import { sql } from "drizzle-orm";
import type { Database, Queries } from "../../database/migrate.ts";
import { prepared } from "../../database/prepared.ts";
import { studyDay } from "../../clock.ts";
import { Refusal } from "../../http/refusal.ts";
import { entriesSeenBy } from "../books/wordsOf.ts";
import { afterAnswer, models, nextReview, type Memory } from "./schedule.ts";

export type Answer = {
  accountId: number;
  wordId: number;
  /** As the practice named it; without one the main book counts. */
  bookId: string;
  /** Null: the word was skipped, and nothing was learned. */
  star: number | null;
  feature: string | null;
  durationMs: number | null;
  /** One for each answer: a phone that lost our reply sends the same answer again, and it counts once. */
  requestId: string;
  at: Date;
};

type Stored = Memory & { accountId: number; wordId: number; dueOn: string | null };

/** Stores answers to different words in one transaction. Those to words that don't exist come back. */
export function storeAnswers(db: Pick<Database, "transaction">, answers: Answer[]) {
  return db.transaction(async (turn) => {
    const before = await lockMemories(turn, answers);
    const known = answers.flatMap((answer) => {
      const memory = before.get(keyOf(answer));
      return memory ? [{ answer, memory }] : [];
    });
    const states = known.map(({ answer, memory }) => {
      // An answer that waited on one phone may arrive after a later one from another: a word's days only go forward.
      const given = studyDay(answer.at);
      const day = memory.answeredOn && memory.answeredOn > given ? memory.answeredOn : given;
      const after = answer.star === null ? memory : afterAnswer(memory, answer.star, day);
      const dueUnder = (model: number) => (answer.star === null ? memory.dueOn : nextReview(after, model));
      // Practice on the day of the first learning is still learning.
      const kind = (memory.learnedOn ?? day) === day ? "new" : "review";
      return {
        ...answer,
        ...after,
        day,
        kind,
        isFirst: answer.star !== null && memory.learnedOn === null,
        isReview: answer.star !== null && kind === "review" && memory.answeredOn !== day,
        isTested: memory.answeredOn !== memory.learnedOn,
        wasDue: answer.star !== null && memory.dueOn !== null && memory.dueOn <= day,
        dueSpaced: dueUnder(models.spaced),
        dueEbbinghaus: dueUnder(models.ebbinghaus),
      };
    });
    await write(turn, states);
    return answers.filter((answer) => !before.has(keyOf(answer)));
  });
}

const keyOf = ({ accountId, wordId }: { accountId: number; wordId: number }) => `${accountId} ${wordId}`;

/** Another device's answer to the same word waits until ours is stored. All take the rows in one order, so nobody waits in a circle. */
async function lockMemories(turn: Queries, answers: Answer[]) {
  const accountIds = sql.param(answers.map((answer) => answer.accountId));
  const wordIds = sql.param(answers.map((answer) => answer.wordId));
  const query = sql`
    insert into word_states (account_id, word_id)
    select given.account_id, w.id
    from unnest(${accountIds}::int[], ${wordIds}::int[]) given (account_id, word_id)
    join words w on w.id = given.word_id
    order by 1, 2
    on conflict (account_id, word_id) do update set account_id = excluded.account_id
    returning account_id "accountId", word_id "wordId", repetition, known, wrong, learned_on "learnedOn", answered_on "answeredOn", due_on "dueOn",
      stability, difficulty, lapses, stage`;
  const rows = await prepared<Stored>(turn, query);
  return new Map(rows.map((row) => [keyOf(row), row]));
}

type NewState = Answer &
  Memory & {
    day: string;
    kind: string;
    /** The word counts among those that she learned or reviewed on that day. */
    isFirst: boolean;
    isReview: boolean;
    isTested: boolean;
    wasDue: boolean;
    dueSpaced: string | null;
    dueEbbinghaus: string | null;
  };

/** The answers of one turn as rows that a query can join. */
const rowsOf = (states: NewState[]) => sql`
  select * from json_to_recordset(${JSON.stringify(states)}) as given (
    "accountId" int, "wordId" int, "bookId" text, star int, feature text, "durationMs" int, "requestId" text,
    at timestamptz, day text, kind text, "isFirst" boolean, "isReview" boolean, "isTested" boolean, "wasDue" boolean,
    repetition int, known int, wrong boolean, "learnedOn" text, "answeredOn" text, "dueSpaced" text,
    "dueEbbinghaus" text, stability real, difficulty real, lapses int, stage int)`;

/** Into the log, once each, under the book that the learner can see the word in. */
const logged = sql`
  insert into answers (account_id, word_id, book_id, star, skip, kind, feature, duration_ms, day, request_id, at)
  select "accountId", "wordId", (
      select b.book_id from ${entriesSeenBy(sql`given."accountId"`)} b
      left join plans p on p.account_id = given."accountId"
      where b.word_id = given."wordId" and b.book_id in (given."bookId", p.main_book_id)
      order by b.book_id = given."bookId" desc limit 1),
    star, star is null, kind, feature, "durationMs", day, "requestId", at
  from given
  on conflict (account_id, request_id) do nothing
  returning account_id, word_id`;

/** What the day has brought. A book that was begun anew makes its words new, but a day pays once for each. */
const countedByDay = sql`
  insert into study_days (account_id, day, learned, reviewed, due, tested, kept, coins)
  select account_id, day,
    count(*) filter (where "isFirst"),
    count(*) filter (where "isReview"),
    count(*) filter (where "wasDue"),
    count(*) filter (where "isReview" and "isTested"),
    count(*) filter (where "isReview" and "isTested" and not wrong),
    count(*) filter (where not exists (
      select 1 from answers a
      where a.account_id = given."accountId" and a.day = given.day and a.word_id = given."wordId" and not a.skip))
  from given join stored on account_id = "accountId" and word_id = "wordId"
  where "isFirst" or "isReview" group by 1, 2 order by 1, 2
  on conflict (account_id, day) do update set
    learned = study_days.learned + excluded.learned,
    reviewed = study_days.reviewed + excluded.reviewed,
    due = study_days.due + excluded.due,
    tested = study_days.tested + excluded.tested,
    kept = study_days.kept + excluded.kept,
    coins = study_days.coins + excluded.coins`;

/** The model is asked for here, when the words are ours: a learner may have changed it while we waited for them. */
const remembered = sql`
  update word_states s
  set repetition = given.repetition, known = given.known, wrong = given.wrong,
    learned_on = given."learnedOn", answered_on = given."answeredOn",
    due_on = case (select study_model from plans p where p.account_id = s.account_id)
      when ${models.ebbinghaus} then given."dueEbbinghaus" else given."dueSpaced" end,
    stability = given.stability, difficulty = given.difficulty, lapses = given.lapses, stage = given.stage
  from given join stored on stored.account_id = given."accountId" and stored.word_id = given."wordId"
  where s.account_id = stored.account_id and s.word_id = stored.word_id`;

/** Only an answer that is new to the log counts and changes its word. */
async function write(turn: Queries, states: NewState[]) {
  if (!states.length) return;
  await prepared(
    turn,
    sql`with given as (${rowsOf(states)}), stored as (${logged}), counted as (${countedByDay}) ${remembered}`,
  );
}

type Waiting = { answer: Answer; stored: () => void; failed: (error: unknown) => void };

const answersATurn = 100;
/** While the database brings one turn to the disk it can work on the next. */
const turnsAtOnce = 3;

/**
 * Answers that arrive while others are being stored wait for the next transaction and share it: a class that
 * answers at the same moment costs little more than one learner. Nobody is told "stored" before it is true.
 */
export function answerDesk(db: Database) {
  let waiting: Waiting[] = [];
  let turns = 0;
  /** Each word and each request id is in one turn at a time: the next answer to it must see what the first one did. */
  const atWork = new Set<string>();
  const keysOf = ({ answer }: Waiting) => [keyOf(answer), `${answer.accountId} id ${answer.requestId}`];

  function nextTurn() {
    const turn: Waiting[] = [];
    waiting = waiting.filter((one) => {
      const keys = keysOf(one);
      if (turn.length === answersATurn || keys.some((key) => atWork.has(key))) return true;
      for (const key of keys) atWork.add(key);
      turn.push(one);
      return false;
    });
    return turn;
  }

  async function store(turn: Waiting[]): Promise<void> {
    try {
      const answers = turn.map((one) => one.answer);
      const unknown = new Set(await storeAnswers(db, answers));
      for (const one of turn) {
        if (unknown.has(one.answer)) one.failed(new Refusal("没有找到这个单词"));
        else one.stored();
      }
    } catch (error) {
      // One answer that can't be stored must not take the others with it.
      if (turn.length > 1) for (const one of turn) await store([one]);
      else turn[0]!.failed(error);
    }
  }

  async function work() {
    if (turns === turnsAtOnce) return;
    turns++;
    for (let turn = nextTurn(); turn.length; turn = nextTurn()) {
      await store(turn);
      for (const key of turn.flatMap(keysOf)) atWork.delete(key);
    }
    turns--;
  }

  return (answer: Answer) =>
    new Promise<void>((stored, failed) => {
      waiting.push({ answer, stored, failed });
      void work();
    });
}

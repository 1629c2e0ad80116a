import { breathsIn } from "@velmo/rules";
import { inArray, sql } from "drizzle-orm";
import { dayPlan } from "../areas/study/dayPlan.ts";
import { newWordsToLearn } from "../areas/study/todaysWords.ts";
import { words } from "../areas/words/tables.ts";
import { studyDay } from "../clock.ts";
import { log } from "../log.ts";
import type { Speech } from "../providers/voice/engine.ts";
import type { Server } from "./shared/server.ts";

const lookMs = 10_000;
/** So long nobody has asked for anything. */
const quietMs = 60_000;
/** Whoever comes meanwhile waits behind no more than these. */
const atOnce = 10;
const againMs = 3_600_000;
/** As the app asks for them. */
const oneBreath = 90;
const daysAhead = 3;
const mostLearners = 200;

type Speak = (text: string, asked: { type: string }) => Promise<Speech>;

/**
 * While nobody is there, the voice says the examples of the words that people here come to next, in whatever books: a whole
 * class that taps them in the same minute would have to wait for most of them.
 */
export function rehearse({ http, db, clock, providers: { voice } }: Server, accents: Set<string>, speak: Speak) {
  let askedAt = Date.now();
  let lookedAt = 0;
  let coming: { text: string; type: string }[] = [];

  /** Of the learners who were here last. */
  async function comingExamples() {
    const today = studyDay(clock());
    const { rows: learners } = await db.execute<{ id: number; book: string }>(sql`
      select account_id id, main_book_id book from plans where main_book_id is not null
      order by (select max(day) from study_days where study_days.account_id = plans.account_id) desc nulls first, account_id desc
      limit ${mostLearners}`);
    const ids = new Set<number>();
    for (const { id, book } of learners) {
      const day = await dayPlan(db, id, today);
      const coming = { ...day, dayCount: daysAhead * day.dayCount };
      for (const word of await newWordsToLearn(db, id, book, coming)) ids.add(word);
    }
    if (!ids.size) return [];
    const found = await db
      .select({ record: words.record })
      .from(words)
      .where(inArray(words.id, [...ids]));
    const examples = found.flatMap(({ record }) => JSON.parse(record?.sentences ?? "[]") as { sentence: string }[]);
    const breaths = examples.flatMap(({ sentence }) =>
      sentence.length > oneBreath ? breathsIn(sentence).map(({ text }) => text) : [sentence],
    );
    return [...new Set(breaths)].flatMap((text) => [...accents].map((type) => ({ text, type })));
  }

  async function look() {
    if (Date.now() - askedAt < quietMs || voice.isBusy()) return;
    if (!coming.length && Date.now() - lookedAt > againMs) {
      lookedAt = Date.now();
      coming = await comingExamples();
    }
    const next = coming.splice(0, atOnce);
    voice.ahead(await Promise.all(next.map(({ text, type }) => speak(text, { type }))));
  }

  let looking: NodeJS.Timeout | undefined;
  const fail = (err: Error) => log.warn({ err }, "no examples could be said ahead");
  http.addHook("onRequest", async ({ url }) => {
    if (url !== "/health") askedAt = Date.now();
  });
  http.addHook("onListen", async () => void (looking = setInterval(() => void look().catch(fail), lookMs).unref()));
  http.addHook("preClose", async () => clearInterval(looking));
}

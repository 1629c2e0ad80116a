import type { SentenceEvalScore } from "@velmo/protocol";
import { sql } from "drizzle-orm";
import { randomInt } from "node:crypto";
import { studyDay } from "../../clock.ts";
import type { Queries } from "../../database/migrate.ts";
import type { Learner } from "../accounts/learner.ts";
import { createBook } from "../books/shelf.ts";
import { books } from "../books/tables.ts";
import { addUnit } from "../books/units.ts";
import { keepReading } from "../sentences/recordings.ts";
import { saveSentences } from "../sentences/saved.ts";
import type { StoredToken } from "../sentences/tables.ts";
import { importSentences, type NewSentence } from "../sentences/writing.ts";

/** Sentences out of the textbooks: in books of her own, among her saved ones, and read aloud on several days. */
export async function addDemoSentences(turn: Queries, learner: Learner, now: Date) {
  const { rows } = await turn.execute<NewSentence>(sql`
    select en_content "enContent", meaning, tokens from sentences join sentence_lists list on list.id = list_id
    join units on units.id = unit_id join books on books.id = book_id
    where owner_id is null and kind = 'sentence' and account_id is null order by books.position, units.position, sentences.position limit 80`);
  if (!rows.length) return;
  const part = (from: number, to: number) => rows.slice(from, to).map((one) => ({ ...one, title: "", page: null }));

  const ownBook = await createBook(turn, learner.id, { name: "英语角", kind: "sentence" });
  const tagBook = String(randomInt(1e14, 2e14));
  await turn.insert(books).values({
    id: tagBook,
    ownerId: learner.id,
    name: "每周背诵",
    kind: "sentence",
    createdAt: sql`now() - interval '20 days'`,
  });
  const contents = [
    [ownBook, "见面聊什么", part(0, 9)],
    [ownBook, "下次想说的", part(9, 15)],
    [tagBook, "第一周", part(15, 22)],
    [tagBook, "第二周", part(22, 29)],
    [tagBook, "第三周", part(29, 34)],
  ] as const;
  for (const [bookId, name, written] of contents)
    await importSentences(turn, learner, { bookId, unitId: await addUnit(turn, bookId, name) }, written);
  await saveSentences(turn, learner.id, part(34, 44));

  for (const [at, { enContent, tokens }] of rows.slice(0, 18).entries()) {
    const day = studyDay(new Date(now.getTime() - 2 * Math.floor(at / 3) * 86_400_000));
    const scoreInfo = JSON.stringify(await scoreFor(turn, tokens, at));
    await keepReading(turn, learner.id, { bookId: ownBook, sentence: enContent, scoreInfo }, day);
  }
}

/** Nobody said it, so there is nothing to hear. */
async function scoreFor(turn: Queries, tokens: StoredToken[], at: number): Promise<SentenceEvalScore> {
  const spoken = tokens.filter(({ text }) => /[a-z]/i.test(text));
  const { rows } = await turn.execute<{ id: number; uk: string }>(
    sql`select id, "row"->>'uk' uk from words where id = any(${sql.param(spoken.map(({ id }) => id))}::int[])`,
  );
  const sounds = new Map(rows.map(({ id, uk }) => [id, uk]));
  const scores = spoken.map((_, place) => [96, 88, 91, 72, 94, 85, 98, 64][(place + at) % 8]!);
  const overall = Math.round(scores.reduce((sum, score) => sum + score, 0) / scores.length);
  return {
    scoreInfo: [overall, overall - 4, 100, overall, overall - 7],
    scoreDetail: spoken.map(({ text, id }, place) => ({
      newPhonics: [
        {
          spell: text,
          phonic: sounds.get(id) ?? "",
          score: scores[place],
          color: scores[place]! >= 80 ? "#3cc728" : "#ffc107",
        },
      ],
      start: 40 * place,
      end: 40 * place + 36,
      score: scores[place]!,
    })),
    url: "",
    audioUrl: "",
  };
}

import { optionsFrom } from "@velmo/content";
import type { BattleWord } from "@velmo/protocol";
import { inArray } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";
import {
  asOption,
  asTarget,
  compareOf,
  explained,
  fewestWrong,
  likeWords,
  ownMeaning,
  toChooseFrom,
} from "../words/question.ts";
import { wordRecords } from "../words/rows.ts";
import { words } from "../words/tables.ts";

const mostWrong = 7;
/** As many others as it takes to find some that tempt. */
const enough = 60;
/** A whole book of ten thousand would keep everybody else waiting, and nobody fights that long. */
const mostCards = 500;
/** From all over a long list, and always the same ones: a battle is gone on with tomorrow. */
const spread = (ids: number[]) =>
  ids.length <= mostCards
    ? ids
    : Array.from({ length: mostCards }, (_, at) => ids[Math.floor((at * ids.length) / mostCards)]!);

/** Words as cards, each with its options: those that the content has found for it, else the battle's other words. */
export async function battleWords(db: Queries, learnerId: number, ids: number[]): Promise<BattleWord[]> {
  const records = await wordRecords(db, learnerId, spread([...new Set(ids)]));
  if (!records.length) return [];
  const stored = await db
    .select({ id: words.id, question: words.question })
    .from(words)
    .where(
      inArray(
        words.id,
        records.map(({ id }) => id),
      ),
    );
  const questions = new Map(stored.map(({ id, question }) => [id, question]));
  const others = records.slice(0, enough).map(asOption);
  const cards: BattleWord[] = [];
  for (const record of records) {
    const stored = questions.get(record.id)?.options;
    const near = [...others, ...(stored ?? []).map(toChooseFrom)];
    // The stored ones know nothing of a meaning of her own.
    let wrong = stored && !ownMeaning(record).length ? stored : optionsFrom(asTarget(record), near, mostWrong);
    // A few imported words don't tempt one another.
    if (wrong.length < fewestWrong)
      wrong = optionsFrom(asTarget(record), [...near, ...(await likeWords(db, record))], mostWrong);
    const { id, word, audio, ukAudio } = record;
    const compare = JSON.stringify(compareOf(record, wrong));
    cards.push({ id, title: word, word, wordExplain: explained(record), compare, audio, ukAudio });
  }
  return cards;
}

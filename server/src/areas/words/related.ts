import type { PhonicsSegment, RelatedWord } from "@velmo/protocol";
import { sql } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";
import { wordsOf } from "../study/bookWords.ts";
import { wordRecords } from "./rows.ts";
import type { wordParts } from "./tables.ts";

export type PartKind = (typeof wordParts.$inferSelect)["kind"];

const mostOfEach = 100;

/** Words that share a part with another, those of the learner's book apart from the rest. */
export async function wordsSharing(
  db: Queries,
  learnerId: number | undefined,
  { kind, key, except, bookId }: { kind: PartKind; key: string; except: number; bookId: string },
) {
  const { rows } = await db.execute<{ id: number; inBook: boolean }>(sql`
    select id, "inBook" from (
      select part.word_id id, book.word_id is not null "inBook",
        row_number() over (partition by book.word_id is not null order by book.place, length(w.word), w.word) turn
      from word_parts part join words w on w.id = part.word_id
      left join ${wordsOf(learnerId ?? 0, bookId)} book on book.word_id = part.word_id
      where part.kind = ${kind} and part.key = ${key} and part.word_id <> ${except}) sharing
    where turn <= ${mostOfEach} order by turn`);
  const idsOf = (inBook: boolean) => rows.filter((row) => row.inBook === inBook).map(({ id }) => id);
  return { bookWords: await relatedWords(db, idsOf(true)), otherBookWords: await relatedWords(db, idsOf(false)) };
}

async function relatedWords(db: Queries, ids: number[]): Promise<RelatedWord[]> {
  const records = await wordRecords(db, null, ids);
  return records.map(({ word, wordId, uk, wordExplain, phonics, phonetics, cigen }) => ({
    word,
    wordId,
    uk,
    wordExplain,
    zrpd: soundsWithLetters(word, phonics),
    phonetics,
    cigen,
  }));
}

/** "m+m|eɪ+a-e|k+k" */
function soundsWithLetters(word: string, phonics: string) {
  const parts = JSON.parse(phonics || "[]") as PhonicsSegment[];
  return parts.map(({ sound, position }) => `${sound}+${lettersAt(word, position)}`).join("|");
}

function lettersAt(word: string, [first = 0, second, ...more]: number[]) {
  const isSplitVowel = second === first + 2 && !more.length && word[second] === "e";
  if (isSplitVowel) return `${word[first]}-e`;
  return [first, ...(second === undefined ? [] : [second]), ...more].map((at) => word[at]).join("");
}

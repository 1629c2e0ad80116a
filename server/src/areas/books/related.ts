import type { PhonicsSegment, RelatedWord } from "@velmo/protocol";
import { sql } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";
import { wordsOf } from "./wordsOf.ts";
import type { wordParts } from "../words/tables.ts";

export type PartKind = (typeof wordParts.$inferSelect)["kind"];

const mostOfEach = 100;

type Sharing = Omit<RelatedWord, "zrpd"> & { phonics: string; inBook: boolean };

/** Words that share a part with another, those of the learner's book apart from the rest. */
export async function wordsSharing(
  db: Queries,
  learnerId: number | undefined,
  { kind, key, except, bookId }: { kind: PartKind; key: string; except: number; bookId: string },
) {
  // "cur" is one root in "curious" and another in "occur": the word says which is meant.
  const ownRoot = sql`(select own.key from word_parts own
    where own.word_id = ${except} and own.kind = ${kind} and split_part(own.key, ' ', 1) = ${key})`;
  const { rows } = await db.execute<Sharing>(sql`
    select w.id "wordId", w.word, "inBook", w."row"->>'uk' uk, w."row"->>'wordExplain' "wordExplain", w."row"->>'phonics' phonics,
      w.record->>'phonetics' phonetics, w.record->>'cigen' cigen
    from (
      select part.word_id id, book.word_id is not null "inBook",
        row_number() over (partition by book.word_id is not null order by book.place, length(w.word), w.word) turn
      from word_parts part join words w on w.id = part.word_id
      left join ${wordsOf(learnerId ?? 0, bookId)} book on book.word_id = part.word_id
      where part.kind = ${kind} and part.key = ${kind === "stem" ? ownRoot : key} and part.word_id <> ${except}) sharing
    join words w using (id)
    where turn <= ${mostOfEach} order by turn`);
  const [bookWords, otherBookWords] = [true, false].map((inBook) =>
    rows.filter((row) => row.inBook === inBook).map(relatedWord),
  );
  return { bookWords: bookWords!, otherBookWords: otherBookWords! };
}

function relatedWord({ wordId, word, uk, wordExplain, phonics, phonetics, cigen }: Sharing): RelatedWord {
  return { wordId, word, uk, wordExplain, zrpd: soundsWithLetters(word, phonics), phonetics, cigen };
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

import type { WordRecord, WordRow } from "@velmo/protocol";
import { sql, type SQL } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";
import { inParts, wholeList, type Parts } from "../../parts.ts";
import { soundAddress } from "../../providers/addresses.ts";
import { emptyRecord, type StoredRecord, type StoredRow } from "./stored.ts";

/** A whole record is some times as long as a row. */
const aPartOfRecords = 100;

type Found = {
  id: number;
  word: string;
  row: StoredRow;
  familiarity: WordRow["type"] | null;
  repetition: number | null;
  known: number | null;
  wrong: boolean | null;
  lapses: number | null;
  word_no: number | null;
  own_meaning: string | null;
  /** Read for full records only. */
  record?: StoredRecord | null;
  brief?: string;
};

/** Words as lists draw them, in the order asked and with this learner's marks; a visitor's words have none. Unknown ids are left out. */
export const wordRows = (db: Queries, learnerId: number | null | undefined, wordIds: number[]): Promise<WordRow[]> =>
  wholeList(rowsInParts(db, learnerId, wordIds));

/** The same for a list that may be long. */
export const rowsInParts = (db: Queries, learnerId: number | null | undefined, wordIds: number[]): Parts<WordRow> =>
  inParts(wordIds, async (part) => (await wordsWith(db, learnerId, part, sql``)).map(rowOf));

/** Everything that is known about each word, in the order asked. `advance` gives the dictionary's wider meanings. */
export const wordRecords = (
  db: Queries,
  learnerId: number | null | undefined,
  wordIds: number[],
  advance = false,
): Promise<WordRecord[]> => wholeList(recordsInParts(db, learnerId, wordIds, advance));

export const recordsInParts = (
  db: Queries,
  learnerId: number | null | undefined,
  wordIds: number[],
  advance = false,
): Parts<WordRecord> =>
  inParts(
    wordIds,
    async (part) =>
      (await wordsWith(db, learnerId, part, sql`, w.record, w.brief`)).map((word) => {
        const record = Object.assign(word.record ?? { ...emptyRecord }, rowOf(word));
        if (advance) record.tranMemo = meaningLines(word.brief!);
        return record;
      }),
    aPartOfRecords,
  );

async function wordsWith(db: Queries, learnerId: number | null | undefined, wordIds: number[], more: SQL) {
  const { rows } = await db.execute<Found>(sql`
    select w.id, w.word, w."row", s.familiarity, s.repetition, s.known, s.wrong, s.lapses, s.word_no, coalesce(nullif(s.own_meaning, ''), s.lent_meaning) own_meaning ${more}
    from words w left join word_states s on s.word_id = w.id and s.account_id = ${learnerId ?? null}
    where w.id = any(${sql.param(wordIds)}::int[])`);
  const byId = new Map(rows.map((row) => [row.id, row]));
  return wordIds.flatMap((id) => byId.get(id) ?? []);
}

/** Forgotten so often, a word doesn't stay by being asked. */
const stubbornAfter = 4;

/** Fills up what came from the database: copying objects of this size takes longer than everything else in a long list. */
function rowOf({ id, word, row, familiarity, repetition, known, wrong, lapses, word_no, own_meaning }: Found): WordRow {
  return Object.assign(row, {
    id,
    wordId: id,
    word,
    ukAudio: soundAddress(word, "uk"),
    audio: soundAddress(word, "us"),
    trans: own_meaning ?? "",
    studyType: familiarity ?? 0,
    type: familiarity ?? 0,
    studyFlag: wrong ? -1 : 0,
    repetition: repetition ?? 0,
    known: known ?? 0,
    collect: word_no === null ? 0 : 1,
    wordNo: word_no ?? 0,
    ...((lapses ?? 0) >= stubbornAfter && { stubborn: true as const }),
  });
}

function meaningLines(brief: string) {
  const groups = JSON.parse(brief) as { pos: string; meaning: string[] }[];
  return JSON.stringify(groups.map(({ pos, meaning }) => `${pos} ${meaning.join("；")}`));
}

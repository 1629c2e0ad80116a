import type { WordFamiliarity } from "@velmo/protocol";
import { sql, type SQL } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";

/** Makes words favourites, each keeping the number that it has; gives the ids of those that exist with their numbers. */
export async function addFavourites(db: Queries, learnerId: number, wordIds: number[]) {
  // Numbered in the order asked, stored in the order in which everybody takes the rows: so nobody waits in a circle.
  const { rows } = await db.execute<{ id: number; no: number }>(sql`
    with numbered as materialized (
      select id, nextval('favourite_numbers') no from (
        select id from unnest(${sql.param([...new Set(wordIds)])}::int[]) with ordinality asked (id, place) join words using (id) order by place) asked)
    insert into word_states as s (account_id, word_id, word_no) select ${learnerId}, id, no from numbered order by id
    on conflict (account_id, word_id) do update set word_no = coalesce(s.word_no, excluded.word_no)
    returning word_id id, word_no no`);
  return new Map(rows.map(({ id, no }) => [id, no]));
}

/** The favourite's number, 0 when the word is none afterwards. */
export async function setFavourite(db: Queries, learnerId: number, wordId: number, favourite: boolean) {
  if (favourite) return (await addFavourites(db, learnerId, [wordId])).get(wordId) ?? 0;
  await db.execute(sql`update word_states set word_no = null where account_id = ${learnerId} and word_id = ${wordId}`);
  return 0;
}

export async function setFamiliarity(
  db: Queries,
  learnerId: number,
  wordIds: number[],
  familiarity: WordFamiliarity,
  now: Date,
) {
  await db.execute(sql`
    insert into word_states (account_id, word_id, familiarity, marked_at)
    select ${learnerId}::int, id, ${familiarity}::smallint, ${now}::timestamptz from words where id = any(${sql.param(wordIds)}::int[]) order by id
    on conflict (account_id, word_id) do update set familiarity = excluded.familiarity, marked_at = excluded.marked_at`);
}

/** Takes 很熟 back; a word that stands on another step stays there. */
export async function unmarkMastered(db: Queries, learnerId: number, wordIds: number[]) {
  await db.execute(sql`
    update word_states s set familiarity = 0 from (
      select word_id from word_states where account_id = ${learnerId} and familiarity = 2 and word_id = any(${sql.param(wordIds)}::int[])
      order by word_id for update) mastered
    where account_id = ${learnerId} and s.word_id = mastered.word_id`);
}

/** Meanings that she wrote beside words of a list. */
export async function keepMeanings(db: Queries, learnerId: number, meanings: Map<number, string>) {
  const given = [...meanings]
    .filter(([, meaning]) => meaning)
    .map(([id, meaning]) => ({ id, lines: JSON.stringify([meaning]) }));
  if (given.length) await takeMeanings(db, learnerId, sql`json_to_recordset(${JSON.stringify(given)})`);
}

/** Gives her words these meanings, as records of an id and a JSON list of lines. One that she gave a word before stays. */
export const takeMeanings = (db: Queries, learnerId: number, records: SQL) =>
  db.execute(sql`
    insert into word_states as s (account_id, word_id, own_meaning)
    select ${learnerId}::int, id, lines from ${records} given (id int, lines text) order by id
    on conflict (account_id, word_id) do update set own_meaning = excluded.own_meaning where s.own_meaning = ''`);

/** Her own words for a word stay; `records` are as above. */
export const lendMeanings = (db: Queries, learnerId: number, records: SQL) =>
  db.execute(sql`
    insert into word_states as s (account_id, word_id, lent_meaning)
    select ${learnerId}::int, id, lines from ${records} order by id
    on conflict (account_id, word_id) do update set lent_meaning = excluded.lent_meaning where s.lent_meaning <> excluded.lent_meaning`);

/** The learner's own meaning as a JSON list of lines; "" brings the dictionary's back, or her teacher's as soon as she opens the teacher's book again. */
export async function setOwnMeaning(db: Queries, learnerId: number, wordId: number, lines: string) {
  await db.execute(sql`
    insert into word_states (account_id, word_id, own_meaning) select ${learnerId}::int, id, ${lines}::text from words where id = ${wordId}
    on conflict (account_id, word_id) do update set own_meaning = excluded.own_meaning, lent_meaning = ''`);
}

import { phraseWays } from "@velmo/content";
import { sql } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";

/** How a spelling leads to a word: as it is written, with other capitals (may: May), or as one of its forms (went: go). */
export type Hit = { id: number; word: string; by: "exact" | "capitals" | "form" };

/** All words that each spelling can mean, best first. A hyphen, a blank and nothing at all count as one another. */
export async function meantBy(db: Queries, spellings: string[]): Promise<Map<string, Hit[]>> {
  const asked = spellings.map((spelling) => ({ spelling, tries: triesFor(spelling) }));
  const tries = asked.flatMap((one) => one.tries);
  const lowered = sql.param(tries.map((one) => one.toLowerCase()));
  const { rows } = await db.execute<{ id: number; word: string; form: string | null }>(sql`
    select id, word, null form from words where lower(word) = any(${lowered}::text[])
    union all
    select id, word, form from word_forms join words on id = word_id where form = any(${sql.param(tries)}::text[]) or form = any(${lowered}::text[])
    order by word`);
  const byKey = new Map<string, typeof rows>();
  for (const row of rows) {
    const key = (row.form ?? row.word).toLowerCase();
    byKey.set(key, [...(byKey.get(key) ?? []), row]);
  }

  const rank = { exact: 0, capitals: 1, form: 2 };
  return new Map(
    asked.map(({ spelling, tries: forms }) => {
      const hits = forms.flatMap((tried) =>
        (byKey.get(tried.toLowerCase()) ?? []).map(({ id, word, form }): Hit => ({
          id,
          word,
          by: form ? "form" : word === tried ? "exact" : "capitals",
        })),
      );
      const best = hits.toSorted((a, b) => rank[a.by] - rank[b.by]);
      return [spelling, best.filter((hit, at) => best.findIndex(({ id }) => id === hit.id) === at)];
    }),
  );
}

/** The headword that each spelling means; one that nobody knows is left out. */
export async function findWords(db: Queries, spellings: string[]): Promise<Map<string, number>> {
  const found = new Map<string, number>();
  for (const [spelling, [best]] of await meantBy(db, spellings)) if (best) found.set(spelling, best.id);
  // No phrase is longer, and to look for the ways in which one is said takes time.
  const phrases = spellings.filter(
    (spelling) => !found.has(spelling) && spelling.length <= 100 && /^\S+( \S+){1,9}$/.test(spelling),
  );
  if (phrases.length) for (const { phrase, id } of await findPhrases(db, phrases)) found.set(phrase, id);
  return found;
}

/** A phrase has many spellings: "took care of his dog", "(be) good at sth." The headword that is nearest is meant. */
async function findPhrases(db: Queries, phrases: string[]) {
  const firsts = phrases.map((phrase) => phrase.split(" ")[0]!.toLowerCase());
  const { rows: bases } = await db.execute<{ form: string; word: string }>(sql`
    select form, word from word_forms join words on id = word_id where form = any(${sql.param([...new Set(firsts)])}::text[])`);
  const asked = phrases.flatMap((phrase, at) => {
    const based = bases.filter(({ form }) => form === firsts[at]).map(({ word }) => phrase.replace(/^\S+/, word));
    return [phrase, ...based].flatMap((one) => phraseWays(one).map((way, cost) => ({ phrase, way, cost })));
  });
  const { rows } = await db.execute<{ phrase: string; id: number; isPhrase: boolean }>(sql`
    with asked as materialized (select * from jsonb_to_recordset(${JSON.stringify(asked)}::jsonb) as listed (phrase text, way text, cost int))
    select distinct on (phrase) phrase, id, "isPhrase" from (
      select phrase, word_id id, asked.cost + known.cost cost, true "isPhrase" from asked join phrase_ways known using (way)
      union all select phrase, id, cost, word like '% %' from asked join words on lower(word) = way) found
    order by phrase, cost, id`);
  return rows;
}

/** Where nobody knows a phrase, the longest one that it begins with: "be good for" in "be good for your teeth". */
export async function phrasesWithin(db: Queries, phrases: string[]): Promise<Map<string, number>> {
  const beginnings = (phrase: string) => {
    const words = phrase.split(" ");
    return words.slice(2).map((_, less) => words.slice(0, words.length - 1 - less).join(" "));
  };
  const found = await findPhrases(db, [...new Set(phrases.flatMap(beginnings))]);
  const known = new Map(found.flatMap(({ phrase, id, isPhrase }) => (isPhrase ? [[phrase, id]] : [])));
  return new Map(
    phrases.flatMap((phrase) => {
      const beginning = beginnings(phrase).find((one) => known.has(one));
      return beginning ? [[phrase, known.get(beginning)!]] : [];
    }),
  );
}

const longestHeadword = 60;

function triesFor(spelling: string) {
  const plain = spelling
    .trim()
    .replace(/\s+/g, " ")
    .replace(/(?<=\w)[!?]$/, "")
    .replaceAll("’", "'");
  if (!plain || plain.length > longestHeadword) return [];
  const tries = [plain, plain.replaceAll("-", " "), plain.replaceAll(" ", "-"), plain.replaceAll("-", "")];
  // "P.E." and "PE"
  if (/^(?:[A-Za-z]\.)+[A-Za-z]?$/.test(plain)) tries.push(plain.replaceAll(".", ""));
  return [...new Set(tries)];
}

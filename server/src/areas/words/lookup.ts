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
  // "took care of", "responsible for": the dictionary has the phrase with its verb, in the base form.
  const phrases = spellings.filter((spelling) => !found.has(spelling) && /^\S+( \S+){1,6}$/.test(spelling));
  if (!phrases.length) return found;
  const { rows } = await db.execute<{ phrase: string; id: number }>(sql`
    select phrase, whole.id from unnest(${sql.param(phrases)}::text[]) phrase
    join word_forms on form = lower(split_part(phrase, ' ', 1)) join words first on first.id = word_id
    join words whole on lower(whole.word) = lower(first.word || substr(phrase, strpos(phrase, ' ')))
    union all select phrase, id from unnest(${sql.param(phrases)}::text[]) phrase join words on lower(word) = 'be ' || lower(phrase)`);
  for (const { phrase, id } of rows) found.set(phrase, id);
  return found;
}

const longestHeadword = 60;

function triesFor(spelling: string) {
  const plain = spelling.trim().replace(/\s+/g, " ").replaceAll("’", "'");
  if (!plain || plain.length > longestHeadword) return [];
  const tries = [plain, plain.replaceAll("-", " "), plain.replaceAll(" ", "-"), plain.replaceAll("-", "")];
  // "P.E." and "PE"
  if (/^(?:[A-Za-z]\.)+[A-Za-z]?$/.test(plain)) tries.push(plain.replaceAll(".", ""));
  return [...new Set(tries)];
}

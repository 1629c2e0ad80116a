import type { WordBrief } from "@velmo/protocol";
import { inArray } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";
import { findWords, meantBy } from "./lookup.ts";
import { ownMeaning } from "./question.ts";
import { wordRows } from "./rows.ts";
import { words } from "./tables.ts";

type Meanings = { pos: string; meaning: string[] }[];

/**
 * The quick card of a tapped word. The app sends every word in small letters, and "left" can be a form of "leave", so
 * further words that the spelling can mean stand below, each behind its own name. What she wrote herself comes first.
 */
export async function quickCard(
  db: Queries,
  learnerId: number | undefined,
  spelling: string,
): Promise<WordBrief | null> {
  const hits = (await meantBy(db, [spelling])).get(spelling) ?? [];
  const ids = hits.length ? hits.slice(0, 3).map(({ id }) => id) : [...(await findWords(db, [spelling])).values()];
  const [row] = await wordRows(db, learnerId, ids.slice(0, 1));
  if (!row) return null;
  const stored = await db
    .select({ id: words.id, word: words.word, brief: words.brief })
    .from(words)
    .where(inArray(words.id, ids));
  const own = ownMeaning(row);
  const shown: Meanings = own.length ? [{ pos: "", meaning: [own.join("；")] }] : [];
  for (const id of ids) {
    const { word, brief } = stored.find((one) => one.id === id)!;
    for (const { pos, meaning } of JSON.parse(brief) as Meanings) {
      const text = meaning.join("；");
      const isNew = !shown.some((line) => line.meaning[0] === text);
      if (isNew) shown.push({ pos, meaning: [id === row.id ? text : `（${word}）${text}`] });
    }
  }
  const { id, word, uk, us, ukAudio, audio, collect, studyType } = row;
  return { id, word, uk, us, ukAudio, audio, trans: JSON.stringify(shown), collect, studyType };
}

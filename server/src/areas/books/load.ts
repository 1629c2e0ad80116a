import type { Content, ContentBook } from "@velmo/content";
import { and, eq, inArray, notInArray, sql } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";
import { words } from "../words/tables.ts";
import { addedWords, books, bookWords, units } from "./tables.ts";

/**
 * Brings the system books up to the content, in the transaction that has just loaded its words.
 * Books, units and entries keep their ids: links, plans and answers point to them.
 */
export async function loadBooks(db: Queries, content: Content) {
  const wordIds = await idsOf(db, [
    ...new Set(content.books.flatMap((book) => book.units.flatMap((unit) => unit.words))),
  ]);
  for (const [position, book] of inCatalogueOrder(content).entries()) {
    const row = {
      name: book.name,
      cover: book.cover && `/covers/${book.cover}.svg`,
      level: book.level,
      category: book.category,
      position,
      hasPage: book.units.some((unit) => unit.lesson),
    };
    await db
      .insert(books)
      .values({ id: String(book.id), ...row })
      .onConflictDoUpdate({ target: books.id, set: row });
    await loadUnits(db, book, wordIds);
  }
  // A book that the content no longer has leaves the catalogue; who is in the middle of it keeps it.
  const present = content.books.map((book) => String(book.id));
  await db
    .update(books)
    .set({ level: "" })
    .where(and(sql`${books.ownerId} is null`, notInArray(books.id, present)));
}

function inCatalogueOrder(content: Content) {
  const place = (book: ContentBook) => {
    const level = content.levels.findIndex(({ name }) => name === book.level);
    return level * 1000 + (content.levels[level]?.categories.indexOf(book.category) ?? 0);
  };
  return content.books.toSorted((a, b) => place(a) - place(b));
}

async function idsOf(db: Queries, headwords: string[]) {
  const found = await db.select({ id: words.id, word: words.word }).from(words).where(inArray(words.word, headwords));
  const ids = new Map(found.map(({ id, word }) => [word, id]));
  const missing = headwords.filter((word) => !ids.has(word));
  if (missing.length) throw new Error(`the books name words that the dictionary lacks: ${missing.join(", ")}`);
  return ids;
}

async function loadUnits(db: Queries, book: ContentBook, wordIds: Map<string, number>) {
  const bookId = String(book.id);
  const { kept, gone } = await keepUnits(
    db,
    bookId,
    book.units.map(({ name, passage, lesson }) => ({ name, passage, lesson })),
  );
  const entries = book.units.flatMap(({ words: inUnit }, at) =>
    inUnit.map((word, position) => ({ unitId: kept[at]!, wordId: wordIds.get(word)!, position })),
  );
  await loadEntries(db, bookId, entries);
  if (!gone.length) return;
  // What a learner added to a unit that is gone stands in the last one.
  const last = kept.at(-1)!;
  await db.execute(sql`
    update added_words added set unit_id = ${last} where ${inArray(sql`added.unit_id`, gone)}
    and not exists (select from added_words other where other.unit_id = ${last} and other.account_id = added.account_id and other.word_id = added.word_id)`);
  await db.delete(units).where(inArray(units.id, gone));
}

type UnitText = Pick<typeof units.$inferInsert, "name" | "passage" | "lesson">;

/** Brings a system book's units up to date; a renamed one keeps its id. Gives their ids in order, and those that the book no longer has. */
export async function keepUnits(db: Queries, bookId: string, wanted: UnitText[]) {
  const stored = await db
    .select({ id: units.id, name: units.name })
    .from(units)
    .where(eq(units.bookId, bookId))
    .orderBy(units.position);
  const renamed = stored.filter(({ name }) => !wanted.some((unit) => unit.name === name));
  const kept: number[] = [];
  for (const [position, unit] of wanted.entries()) {
    const known = stored.find(({ name }) => name === unit.name) ?? renamed.shift();
    const row = { bookId, position, ...unit };
    if (known) await db.update(units).set(row).where(eq(units.id, known.id));
    kept.push(known?.id ?? (await db.insert(units).values(row).returning({ id: units.id }))[0]!.id);
  }
  return { kept, gone: renamed.map(({ id }) => id) };
}

/** A word that changed its unit takes its entry along. */
async function loadEntries(
  db: Queries,
  bookId: string,
  entries: { unitId: number; wordId: number; position: number }[],
) {
  const listed = sql`jsonb_to_recordset(${JSON.stringify(entries)}::jsonb) as listed("unitId" int, "wordId" int, position int)`;
  await db.execute(sql`
    update book_words entry set unit_id = listed."unitId", position = listed.position from ${listed}
    where entry.book_id = ${bookId} and entry.word_id = listed."wordId"`);
  await db.execute(sql`
    insert into book_words (book_id, unit_id, word_id, position) select ${bookId}, "unitId", "wordId", position from ${listed}
    on conflict (unit_id, word_id) do nothing`);
  const wordIds = entries.map(({ wordId }) => wordId);
  await db.delete(bookWords).where(and(eq(bookWords.bookId, bookId), notInArray(bookWords.wordId, wordIds)));
  // The content took up a word that some learners had added: one row is enough.
  await db.delete(addedWords).where(and(eq(addedWords.bookId, bookId), inArray(addedWords.wordId, wordIds)));
}

import type { BookTags, BookTagWords, BookUnitWords, BookWordEntry } from "@velmo/protocol";
import { and, asc, eq, sql, type SQL } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";
import { inParts, wholeList, type Parts, type Sent } from "../../parts.ts";
import type { Learner } from "../accounts/learner.ts";
import { faultOf } from "../accounts/names.ts";
import { mainBookOf } from "./mainBook.ts";
import { lendMeanings } from "../words/marks.ts";
import { wordRows } from "../words/rows.ts";
import { wordStates } from "../words/tables.ts";
import { entriesOf, unitsOf, type Entry, type Unit } from "./contents.ts";
import type { ReadableBook } from "./rights.ts";
import { books, units } from "./tables.ts";

/** Books carry the Chinese that their makers gave the words: a class is tested on its teacher's. `which` tells of `b` and `entry`. */
export async function lendMakersMeanings(db: Queries, learnerId: number, which: SQL) {
  const { rows } = await db.execute<{ id: number; lines: string }>(sql`
    select distinct on (s.word_id) s.word_id id, s.own_meaning lines from books b join book_words entry on entry.book_id = b.id
    join word_states s on s.account_id = b.owner_id and s.word_id = entry.word_id
    left join word_states mine on mine.account_id = ${learnerId} and mine.word_id = s.word_id
    where b.owner_id <> ${learnerId} and ${which} and s.own_meaning <> coalesce(mine.lent_meaning, '')
    order by s.word_id, b.id`); // also what the maker has taken back
  const fit = JSON.stringify(rows.filter(({ lines }) => !faultOf(lines)));
  if (fit !== "[]") await lendMeanings(db, learnerId, sql`json_to_recordset(${fit}) fit (id int, lines text)`);
}

/** Entries as pages draw them, with the learner's marks. */
async function* bookWordEntries(
  db: Queries,
  learner: Learner,
  book: ReadableBook,
  entries: Entry[],
  inUnits: Unit[],
): Parts<BookWordEntry> {
  if (!book.own && !book.system) await lendMakersMeanings(db, learner.id, sql`b.id = ${book.id}`);
  const names = new Map(inUnits.map(({ id, name }) => [id, name]));
  const currentBook = (await mainBookOf(db, learner.id)) === book.id ? 1 : 0;
  yield* inParts(entries, async (part) => {
    const ids = [...new Set(part.map((entry) => entry.wordId))];
    const rows = new Map((await wordRows(db, learner.id, ids)).map((row) => [row.wordId, row]));
    return part.map(({ bookWordId, wordId, unitId, added }) => {
      const tag = names.get(unitId) ?? "";
      const place = {
        currentBook,
        bookWordId,
        tag,
        tagId: book.system ? 0 : unitId,
        unitId: book.system ? tag : unitId,
        userWord: book.own || added ? 1 : 0,
      };
      return Object.assign({}, rows.get(wordId)!, place);
    });
  });
}

/** Where the learner stands: the first unit with a word that she has neither learned nor marked as known. */
async function standingUnit(db: Queries, learnerId: number, bookId: string, inBook: Unit[]) {
  const entries = await entriesOf(db, learnerId, bookId);
  const done = await db
    .select({ wordId: wordStates.wordId })
    .from(wordStates)
    .where(
      and(
        eq(wordStates.accountId, learnerId),
        sql`${wordStates.wordId} = any(${sql.param(entries.map(({ wordId }) => wordId))}::int[])`,
        sql`(${wordStates.repetition} > 0 or ${wordStates.familiarity} = 2)`,
      ),
    );
  const finished = new Set(done.map(({ wordId }) => wordId));
  const next = entries.find(({ wordId }) => !finished.has(wordId));
  return inBook.find(({ id }) => id === next?.unitId) ?? inBook[0];
}

/** A unit by name; a name that the book doesn't have leads to where the learner stands. */
export async function unitWords(
  db: Queries,
  learner: Learner,
  book: ReadableBook,
  unitName = "",
): Promise<Sent<BookUnitWords>> {
  const inBook = await unitsOf(db, book.id);
  const unit = inBook.find(({ name }) => name === unitName) ?? (await standingUnit(db, learner.id, book.id, inBook));
  const [text] = unit?.id
    ? await db
        .select({ has: sql<boolean>`${units.passage} is not null` })
        .from(units)
        .where(eq(units.id, unit.id))
    : [];
  return {
    bookName: book.name,
    units: inBook.map(({ name }) => name),
    unitName: unit?.name ?? "",
    hasPage: book.hasPage,
    hasPassage: text?.has ? 2 : 1,
    list: unit ? bookWordEntries(db, learner, book, await entriesOf(db, learner.id, book.id, unit.id), inBook) : [],
  };
}

export async function tagWords(
  db: Queries,
  learner: Learner,
  book: ReadableBook,
  tagId: string | number = 0,
): Promise<Sent<BookTagWords>> {
  const inBook = await unitsOf(db, book.id);
  const unit = inBook.find(({ id }) => id === Number(tagId)) ?? (await standingUnit(db, learner.id, book.id, inBook));
  return {
    bookName: book.name,
    tags: inBook.map(({ id, name }) => ({ id, tag: name })),
    curTagId: unit?.id ?? 0,
    list: unit ? bookWordEntries(db, learner, book, await entriesOf(db, learner.id, book.id, unit.id), inBook) : [],
  };
}

export async function allWords(db: Queries, learner: Learner, book: ReadableBook) {
  return bookWordEntries(db, learner, book, await entriesOf(db, learner.id, book.id), await unitsOf(db, book.id));
}

export async function entryWords(db: Queries, learner: Learner, book: ReadableBook, bookWordId: number) {
  const entries = await entriesOf(db, learner.id, book.id);
  const asked = entries.filter((entry) => entry.bookWordId === bookWordId);
  return wholeList(bookWordEntries(db, learner, book, asked, await unitsOf(db, book.id)));
}

/** Where a word can be filed: the favourites, then her own word books. */
export async function placesFor(db: Queries, learnerId: number, wordId: number): Promise<BookTags[]> {
  const [state] = await db
    .select({ wordNo: wordStates.wordNo })
    .from(wordStates)
    .where(and(eq(wordStates.accountId, learnerId), eq(wordStates.wordId, wordId)));
  const favourites = {
    bookId: "0",
    bookName: "收藏",
    bookTags: [{ id: 0, tag: "收藏本", userAdded: state?.wordNo ? 1 : 0 }],
  };
  const found = await db
    .select({
      bookId: books.id,
      bookName: books.name,
      id: units.id,
      tag: units.name,
      userAdded: sql<number>`(exists (select from book_words where unit_id = ${units.id} and word_id = ${wordId}))::int`,
    })
    .from(books)
    .leftJoin(units, eq(units.bookId, books.id))
    .where(and(eq(books.ownerId, learnerId), eq(books.kind, "word")))
    .orderBy(sql`${books.createdAt} desc`, asc(books.id), asc(units.position), asc(units.id));
  const own = new Map<string, BookTags>();
  for (const { bookId, bookName, id, tag, userAdded } of found) {
    const book = own.get(bookId) ?? { bookId, bookName, bookTags: [] };
    if (id !== null && tag !== null) book.bookTags.push({ id, tag, userAdded });
    own.set(bookId, book);
  }
  return [favourites, ...own.values()];
}

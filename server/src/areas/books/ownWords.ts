import type { BookWordEntry } from "@velmo/protocol";
import { and, eq, inArray, sql } from "drizzle-orm";
import { among } from "../../database/among.ts";
import type { Queries } from "../../database/migrate.ts";
import { notYours, Refusal } from "../../http/refusal.ts";
import type { Learner } from "../accounts/learner.ts";
import { holdLearner } from "../accounts/accounts.ts";
import { findWords } from "../words/lookup.ts";
import { setFavourite } from "../words/marks.ts";
import { wordRows } from "../words/rows.ts";
import { entryWords } from "./reading.ts";
import { holdBook, readableBook } from "./rights.ts";
import { addedWords, books, bookWords } from "./tables.ts";
import { unitForTag } from "./units.ts";

/** Puts words at the end of an own book's unit, in this order. One that stands there already is not doubled. */
export async function fileWords(
  db: Queries,
  learner: Learner,
  bookId: string,
  tagId: string | number,
  wordIds: number[],
) {
  await holdBook(db, learner, bookId);
  const unitId = await unitForTag(db, learner, bookId, tagId);
  await db.execute(sql`
    insert into book_words (book_id, unit_id, word_id, position)
    select ${bookId}, ${unitId}, words.id, listed.position + (select coalesce(max(position), 0) from book_words where unit_id = ${unitId})
    from unnest(${sql.param(wordIds)}::int[]) with ordinality as listed(id, position) join words on words.id = listed.id
    on conflict (unit_id, word_id) do nothing`);
}

/** 1 when the word is a favourite afterwards. Two quick taps take turns on the learner's row. */
export async function switchFavourite(db: Queries, learnerId: number, wordId: number, wished?: 1 | 2) {
  await holdLearner(db, learnerId);
  const [word] = await wordRows(db, learnerId, [wordId]);
  if (!word) throw new Refusal("没有找到这个单词");
  return (await setFavourite(db, learnerId, wordId, wished ? wished === 1 : !word.collect)) ? 1 : 0;
}

/** Takes out what this learner may take out: entries of her own books, and words that she added to a system book. */
export async function removeEntries(db: Queries, learnerId: number, ids: number[]) {
  const hers = db.select({ id: books.id }).from(books).where(eq(books.ownerId, learnerId));
  await db.delete(bookWords).where(and(among(bookWords.id, ids), inArray(bookWords.bookId, hers)));
  await db.delete(addedWords).where(and(among(addedWords.id, ids), eq(addedWords.accountId, learnerId)));
  // A repeated removal finds nothing and is fine. Whatever is still there belongs to somebody else, and then none of it goes.
  const left =
    (await db.$count(bookWords, among(bookWords.id, ids))) + (await db.$count(addedWords, among(addedWords.id, ids)));
  if (left) throw notYours();
}

/** Another word in the same place. */
export async function respell(
  db: Queries,
  learner: Learner,
  askedBook: string,
  entryId: number,
  spelling: string,
): Promise<BookWordEntry> {
  const book = await readableBook(db, learner, askedBook);
  if (!book.own && !book.system) throw notYours();
  const wordId = (await findWords(db, [spelling.trim()])).get(spelling.trim());
  if (!wordId) throw new Refusal("没有查到这个单词，请检查拼写");
  const [entry] = book.own
    ? await db
        .select({ id: bookWords.id, unitId: bookWords.unitId })
        .from(bookWords)
        .where(and(eq(bookWords.id, entryId), eq(bookWords.bookId, book.id)))
    : await db
        .select({ id: addedWords.id, unitId: addedWords.unitId })
        .from(addedWords)
        .where(and(eq(addedWords.id, entryId), eq(addedWords.bookId, book.id), eq(addedWords.accountId, learner.id)));
  if (!entry) throw notYours();
  const twins = await db.execute(sql`
    select from book_words where unit_id = ${entry.unitId} and word_id = ${wordId} and id <> ${entryId}
    union all select from added_words where unit_id = ${entry.unitId} and word_id = ${wordId} and account_id = ${learner.id} and id <> ${entryId}`);
  if (twins.rowCount) throw new Refusal("这个单元里已经有这个单词");
  const table = book.own ? bookWords : addedWords;
  await db.update(table).set({ wordId }).where(eq(table.id, entryId));
  return (await entryWords(db, learner, book, entryId))[0]!;
}

import type { BookCatalogue, BookKind, BookLabel, BookLabelAssignment, BookRecord } from "@velmo/protocol";
import { isPersonalBook, ownBookId, personalBooks, type PersonalBookId } from "@velmo/rules";
import { and, asc, desc, eq, inArray, isNotNull, isNull, ne, sql, type SQL } from "drizzle-orm";
import { randomBytes } from "node:crypto";
import type { Queries } from "../../database/migrate.ts";
import { Refusal } from "../../http/refusal.ts";
import { holdLearner } from "../accounts/accounts.ts";
import type { Learner } from "../accounts/learner.ts";
import { simplified } from "../words/simplified.ts";
import { mainBookOf, setMainBook } from "./mainBook.ts";
import { entriesOf } from "./contents.ts";
import { readableBook } from "./rights.ts";
import { books, labels, units, userBooks } from "./tables.ts";
import { entriesSeenBy } from "./wordsOf.ts";

/** Books as lists show them. The words that the learner added herself count, as they do in her plan. */
async function bookRecords(
  db: Queries,
  learnerId: number,
  which: SQL | undefined,
  order: SQL[],
): Promise<BookRecord[]> {
  const main = await mainBookOf(db, learnerId);
  const found = await db
    .select({
      id: books.id,
      bookName: books.name,
      pic: books.cover,
      categoryName: books.category,
      wordCount: sql<number>`(select count(distinct word_id)::int from ${entriesSeenBy(learnerId)} entry where entry.book_id = ${books.id})`,
      knownCount: sql<number>`(select count(distinct entry.word_id)::int from ${entriesSeenBy(learnerId)} entry
        join word_states s on s.account_id = ${learnerId} and s.word_id = entry.word_id and (s.repetition > 0 or s.familiarity = 2)
        where entry.book_id = ${books.id})`,
      firstWords: sql<string[]>`array(select w.word from ${entriesSeenBy(learnerId)} entry
        join units u on u.id = entry.unit_id join words w on w.id = entry.word_id
        where entry.book_id = ${books.id} order by u.position, entry.position limit 4)`,
    })
    .from(books)
    .leftJoin(userBooks, and(eq(userBooks.bookId, books.id), eq(userBooks.accountId, learnerId)))
    .where(which)
    .orderBy(...order);
  return found.map((book) => ({ ...book, type: book.id === main ? 1 : 0 }));
}

const inCatalogue = and(isNull(books.ownerId), ne(books.level, ""));

export async function catalogue(db: Queries, learnerId: number): Promise<BookCatalogue> {
  const records = await bookRecords(db, learnerId, inCatalogue, [asc(books.position)]);
  const places = await db
    .select({ id: books.id, level: books.level })
    .from(books)
    .where(inCatalogue)
    .orderBy(books.position);
  const levelOf = new Map(places.map(({ id, level }) => [id, level]));
  const levelNames = [...new Set(levelOf.values())];
  const levelMap = Object.fromEntries(
    levelNames.map((level) => {
      const here = records.filter(({ id }) => levelOf.get(id) === level);
      const categoryNames = [...new Set(here.map((book) => book.categoryName))].filter(Boolean);
      const booksMap = Object.fromEntries(
        categoryNames.map((name) => [name, here.filter((book) => book.categoryName === name)]),
      );
      return [
        level,
        {
          hasChildren: categoryNames.length ? 1 : 0,
          categoryNames,
          booksMap,
          booksList: here.filter((book) => !book.categoryName),
        },
      ];
    }),
  );
  return { levelNames, levelMap };
}

/** Who knows nearly all of a book has little to learn there. */
const mostKnown = 0.8;

/**
 * Where she goes on after a book: never back to an easier one. The school's levels lead from one to the next; a level without
 * categories stands beside them.
 */
export async function bookAfter(db: Queries, learnerId: number, bookId: string) {
  const { levelNames, levelMap } = await catalogue(db, learnerId);
  const levels = levelNames.map((name) => levelMap[name]!);
  const school = levels.flatMap(({ categoryNames, booksMap }) => categoryNames.flatMap((name) => booksMap[name]!));
  const row = [school, ...levels.map(({ booksList }) => booksList)].find((books) =>
    books.some(({ id }) => id === bookId),
  );
  return row
    ?.slice(row.findIndex(({ id }) => id === bookId) + 1)
    .find(({ wordCount = 0, knownCount = 0 }) => knownCount < mostKnown * wordCount);
}

/** Learners know their grade; the shelves are labelled by school. */
const levelOfGrade = [
  [/^[一二三四五六1-6]年级(?:英语|单词)?$/, "小学"],
  [/^(?:[七八九789]年级|初[一二三]|中考)(?:英语|单词)?$/, "初中"],
  [/^(?:高[一二三]|高考)(?:英语|单词)?$/, "高中"],
  [/^(?:大[一二三四]|[四六46]级|考研)(?:英语|单词)?$/, "大学"],
] as const;

/** By name, level or category. */
export async function searchCatalogue(db: Queries, learnerId: number, asked: string) {
  const text = (await simplified(asked)).trim().toLowerCase();
  if (!text) return [];
  const wanted = levelOfGrade.find(([grade]) => grade.test(text))?.[1] ?? text;
  const labels = sql`concat_ws(' ', ${books.name}, ${books.level}, ${books.category})`;
  return bookRecords(db, learnerId, and(inCatalogue, sql`strpos(lower(${labels}), ${wanted}) > 0`), [
    asc(books.position),
  ]);
}

/**
 * The books that she has taken, the main one first, and the personal lists.
 * An own book stands here only while it is the main one: this page's "remove" means "off my list", and must not delete
 * what a learner has typed in over months. Her own books live on the shelf.
 */
export async function takenBooks(db: Queries, learnerId: number): Promise<BookRecord[]> {
  const main = (await mainBookOf(db, learnerId)) ?? "";
  const taken = await bookRecords(
    db,
    learnerId,
    sql`${books.id} = ${main} or (${userBooks.bookId} is not null and ${books.ownerId} is distinct from ${learnerId})`,
    [desc(sql`${books.id} = ${main}`), desc(userBooks.addedAt), asc(books.id)],
  );
  const personal = await Promise.all(
    (Object.keys(personalBooks) as PersonalBookId[]).map(async (id) => ({
      id,
      bookName: personalBooks[id],
      pic: "",
      type: id === main ? 1 : 0,
      categoryName: "",
      wordCount: (await entriesOf(db, learnerId, id)).length,
    })),
  );
  return [...taken, ...personal].toSorted((a, b) => b.type - a.type);
}

export const ownBooks = (db: Queries, learnerId: number, kind: BookKind) =>
  bookRecords(db, learnerId, and(eq(books.ownerId, learnerId), eq(books.kind, kind)), [
    desc(books.createdAt),
    asc(books.id),
  ]);

/** Makes a book the main one, and takes it first when it is new to her. A group's book comes with its owner's number. */
export async function takeBook(db: Queries, learner: Learner, bookId: string, groupOwnerNo = "") {
  const book = await readableBook(db, learner, bookId, groupOwnerNo);
  if (!book.own && !book.system && !book.taken && !groupOwnerNo) throw new Refusal("没有找到这本书");
  if (book.kind === "sentence") throw new Refusal("句本不能设为主词书");
  if (!isPersonalBook(book.id))
    await db.insert(userBooks).values({ accountId: learner.id, bookId: book.id }).onConflictDoNothing();
  await setMainBook(db, learner.id, book.id);
}

/** Takes a book off the list, and an own one away for good. Whatever she learned in it stays with the words. */
export async function removeBook(db: Queries, learnerId: number, bookId: string) {
  if (isPersonalBook(bookId)) throw new Refusal("收藏本和错题本不能移除");
  await holdLearner(db, learnerId);
  await db.delete(books).where(and(eq(books.id, bookId), eq(books.ownerId, learnerId)));
  await db.delete(userBooks).where(and(eq(userBooks.bookId, bookId), eq(userBooks.accountId, learnerId)));
  await dropEmptyLabels(db, learnerId);
  if ((await mainBookOf(db, learnerId)) === bookId) await setMainBook(db, learnerId, null);
}

export async function createBook(db: Queries, ownerId: number, { name, kind }: { name: string; kind: BookKind }) {
  const id = ownBookId(randomBytes(16).toString("base64url"));
  await db.insert(books).values({ id, ownerId, name: name.trim(), kind });
  return id;
}

export async function renameBook(db: Queries, bookId: string, name: string) {
  await db.update(books).set({ name: name.trim() }).where(eq(books.id, bookId));
}

/** Own books that have no unit yet. */
export function pendingBooks(db: Queries, learnerId: number) {
  return db
    .select({ kind: books.kind, bookId: books.id })
    .from(books)
    .where(
      and(eq(books.ownerId, learnerId), sql`not exists (select from ${units} where ${units.bookId} = ${books.id})`),
    );
}

export async function labelsOf(
  db: Queries,
  learnerId: number,
): Promise<{ labels: BookLabel[]; assignments: BookLabelAssignment[] }> {
  const all = await db
    .select({ id: labels.id, name: labels.name })
    .from(labels)
    .where(eq(labels.accountId, learnerId))
    .orderBy(labels.id);
  const assignments = await db
    .select({ bookId: userBooks.bookId, labelId: labels.id, labelName: labels.name })
    .from(userBooks)
    .innerJoin(labels, eq(labels.id, userBooks.labelId))
    .where(eq(userBooks.accountId, learnerId));
  return { labels: all, assignments };
}

/** One label for a book at most; an empty name takes it off. */
export async function labelBook(db: Queries, learnerId: number, bookId: string, asked: string) {
  const labelName = asked.trim();
  await holdLearner(db, learnerId); // or a label that is chosen here goes there as an empty one
  const labelId = labelName ? await labelNamed(db, learnerId, labelName) : null;
  await db
    .insert(userBooks)
    .values({ accountId: learnerId, bookId, labelId })
    .onConflictDoUpdate({ target: [userBooks.accountId, userBooks.bookId], set: { labelId } });
  await dropEmptyLabels(db, learnerId);
  return { bookId, labelId, labelName, labels: (await labelsOf(db, learnerId)).labels };
}

async function labelNamed(db: Queries, accountId: number, name: string) {
  const [label] = await db
    .insert(labels)
    .values({ accountId, name })
    .onConflictDoUpdate({ target: [labels.accountId, labels.name], set: { name } })
    .returning({ id: labels.id });
  return label!.id;
}

/** Nobody can delete a label, so it goes with its last book. */
async function dropEmptyLabels(db: Queries, learnerId: number) {
  const used = db
    .select({ id: userBooks.labelId })
    .from(userBooks)
    .where(and(eq(userBooks.accountId, learnerId), isNotNull(userBooks.labelId)));
  await db.delete(labels).where(and(eq(labels.accountId, learnerId), sql`not ${inArray(labels.id, used)}`));
}

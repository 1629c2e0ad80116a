import type {
  BookRecord,
  BookSentenceToken,
  ManagedUnit,
  SentenceBookUnit,
  SentenceRecord,
  SentenceUnit,
} from "@velmo/protocol";
import { and, eq, isNull, sql, type SQL } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";
import { Refusal } from "../../http/refusal.ts";
import { inParts, type Parts, type Sent } from "../../parts.ts";
import { unitsOf } from "../books/contents.ts";
import { mainBookOf } from "../books/mainBook.ts";
import type { ReadableBook } from "../books/rights.ts";
import { ownBooks } from "../books/shelf.ts";
import { books } from "../books/tables.ts";
import { sentenceLists, type StoredToken } from "./tables.ts";

/** The list that a learner has of a unit: her edition, or else the unit's own. Nobody's edition is the unit as it was printed. */
const listSeenBy = (learnerId: number | null, unitId: SQL) => sql`(
  select id from sentence_lists where unit_id = ${unitId} and (account_id is null or account_id = ${learnerId})
  order by account_id nulls last limit 1)`;

/** The saved single sentences, her own books, and the textbooks: those with texts to read, and those whose units she has made her own. */
export async function sentenceBooks(db: Queries, learnerId: number): Promise<BookRecord[]> {
  const counted = await countsOf(
    db,
    learnerId,
    sql`
    owner_id = ${learnerId} and kind = 'sentence' or owner_id is null and (kind = 'sentence' or has_page
      or exists (select from units join sentence_lists on unit_id = units.id where book_id = books.id and account_id = ${learnerId}))`,
  );
  const textbooks = await db
    .select({ id: books.id, bookName: books.name, pic: books.cover, categoryName: books.category })
    .from(books)
    .where(isNull(books.ownerId))
    .orderBy(books.kind, books.position);
  const saved = await db.execute<{ count: number }>(sql`
    select count(*)::int from sentence_lists list join sentences on list_id = list.id where account_id = ${learnerId} and unit_id is null`);
  const record = { type: 0, wordCount: 0, pic: "", categoryName: "" };
  return [
    { ...record, id: "0", bookName: "我的收藏", sentenceCount: saved.rows[0]!.count, sys: 2 },
    ...(await ownBooks(db, learnerId, "sentence")).map((book) => ({
      ...book,
      ...record,
      sentenceCount: counted.get(book.id) ?? 0,
      sys: 2,
    })),
    ...textbooks
      .filter(({ id }) => counted.has(id))
      .map((book) => ({ ...record, ...book, sentenceCount: counted.get(book.id)!, sys: 1 })),
  ];
}

async function countsOf(db: Queries, learnerId: number, which: SQL) {
  const { rows } = await db.execute<{ id: string; count: number }>(sql`
    select books.id, (select count(*)::int from units join sentences on list_id = ${listSeenBy(learnerId, sql`units.id`)} where book_id = books.id) count
    from books where ${which}`);
  return new Map(rows.map(({ id, count }) => [id, count]));
}

/** `learnerId` null: as they were printed. A unit of an own book has a number, one of a system book is called by its name. */
export async function sentenceUnits(
  db: Queries,
  learnerId: number | null,
  book: ReadableBook,
): Promise<SentenceBookUnit[]> {
  const { rows } = await db.execute<{ id: number; name: string; count: number }>(sql`
    select id, name, (select count(*)::int from sentences where list_id = ${listSeenBy(learnerId, sql`units.id`)}) count
    from units where book_id = ${book.id} order by position, id`);
  return rows.map(({ id, name, count }) => ({
    unitId: book.system ? name : id,
    unitName: name,
    sentenceCount: count,
  }));
}

export async function withCounts(db: Queries, units: ManagedUnit[]): Promise<ManagedUnit[]> {
  const { rows } = await db.execute<{ id: number; count: number }>(sql`
    select unit_id id, count(*)::int from sentence_lists list join sentences on list_id = list.id
    where account_id is null and unit_id = any(${sql.param(units.map(({ id }) => id))}::int[]) group by unit_id`);
  const counts = new Map(rows.map(({ id, count }) => [id, count]));
  return units.map((unit) => ({ ...unit, sentenceCount: counts.get(unit.id) ?? 0 }));
}

/** A unit's sentences with the marks of `learnerId`; `printed` leaves her own edition aside. */
export async function unitSentences(
  db: Queries,
  learnerId: number,
  book: ReadableBook,
  asked: string | number,
  { printed = false } = {},
): Promise<Sent<SentenceUnit>> {
  const unit = await unitCalled(db, book, asked);
  const { rows } = await db.execute<{ id: number | null }>(
    sql`select ${listSeenBy(printed ? null : learnerId, sql`${unit.id}`)} id`,
  );
  const listId = rows[0]!.id;
  if (!listId) return { unit: unit.name, sentences: [] };
  const place = { unitId: unit.id, bookId: book.id };
  return { id: listId, unit: unit.name, sentences: sentencesIn(db, learnerId, listId, place) };
}

export async function unitCalled(db: Queries, book: ReadableBook, asked: string | number) {
  const units = await unitsOf(db, book.id);
  const unit = units.find(({ id, name }) => String(asked) === (book.system ? name : String(id)));
  if (!unit) throw new Refusal("没有找到这个单元");
  return unit;
}

export async function savedSentences(db: Queries, learnerId: number): Promise<Sent<SentenceUnit>> {
  const [list] = await db
    .select({ id: sentenceLists.id })
    .from(sentenceLists)
    .where(and(eq(sentenceLists.accountId, learnerId), isNull(sentenceLists.unitId)));
  return { ...list, unit: "", sentences: list ? sentencesIn(db, learnerId, list.id) : [] };
}

/** Chinese and tokens of a sentence that stands in a textbook or among the learner's own. */
export const knownText = (learnerId: number, english: SQL) => sql`(
  select meaning, tokens from sentences join sentence_lists list on list.id = list_id
  left join units on units.id = unit_id left join books on books.id = book_id
  where md5(en_content) = md5(${english}) and coalesce(account_id, owner_id, ${learnerId}) = ${learnerId}
  order by meaning = '', sentences.id limit 1)`;

type Place = { unitId?: number; bookId?: string };
export type StoredSentence = {
  id: number;
  enContent: string;
  meaning: string;
  tokens: StoredToken[];
  title?: string;
  page?: number | null;
};

async function* sentencesIn(db: Queries, learnerId: number, listId: number, place?: Place): Parts<SentenceRecord> {
  const { rows: listed } = await db.execute<{ id: number }>(
    sql`select id from sentences where list_id = ${listId} order by position, id`,
  );
  const ids = listed.map(({ id }) => id);
  yield* inParts(ids, async (part) => {
    const { rows } = await db.execute<StoredSentence>(sql`
      select id, en_content "enContent", meaning, title, page, tokens from sentences join unnest(${sql.param(part)}::int[]) with ordinality asked (id, place) using (id) order by place`);
    return withMarks(db, learnerId, rows, place);
  });
}

/** As pages draw them: with what the learner's study says about each sentence and about its words. */
export async function withMarks(
  db: Queries,
  learnerId: number,
  found: StoredSentence[],
  place: Place = {},
): Promise<SentenceRecord[]> {
  const marked = await tokenMarks(
    db,
    learnerId,
    found.map(({ tokens }) => tokens),
    place,
  );
  const { rows } = await db.execute<{ text: string } & Pick<SentenceRecord, "type" | "scoreInfo">>(sql`
    select text, familiarity type, (select score from sentence_readings where account_id = ${learnerId} and md5(en_content) = md5(text) order by id desc limit 1) "scoreInfo"
    from unnest(${sql.param(found.map(({ enContent }) => enContent))}::text[]) with ordinality asked (text, place)
    left join sentence_marks on account_id = ${learnerId} and sentence = md5(text) order by place`);
  return found.map(({ title, page, tokens, ...sentence }, at) => ({
    ...sentence,
    detail: marked(tokens),
    type: rows[at]!.type ?? 0,
    ...(rows[at]!.scoreInfo && { scoreInfo: rows[at]!.scoreInfo }),
    ...(title && { title }),
    ...(page && { page }),
  }));
}

/** Gives the tokens of these sentences what the learner's study says about their words; nothing for a visitor. */
export async function tokenMarks(
  db: Queries,
  learnerId: number | undefined,
  sentences: readonly (readonly StoredToken[] | undefined)[],
  place: Place = {},
) {
  const wordIds = new Set(sentences.flatMap((tokens = []) => tokens.map(({ id }) => id)));
  const words =
    learnerId === undefined ? undefined : await wordMarks(db, learnerId, [...wordIds].filter(Boolean), place);
  return (tokens: readonly StoredToken[] = []): BookSentenceToken[] =>
    tokens.map((token) => ({ ...token, word: token.text, ...words?.get(token.id) }));
}

type Marks = Omit<BookSentenceToken, keyof StoredToken | "word">;

async function wordMarks(db: Queries, learnerId: number, wordIds: number[], { unitId, bookId }: Place) {
  const { rows } = await db.execute<{ id: number } & { [Mark in keyof Marks]: Marks[Mark] | false | null }>(sql`
    select asked.id, word_no is not null collect, wrong error, familiarity type,
      exists (select from book_words where word_id = asked.id and unit_id = ${unitId ?? 0}) unit,
      exists (select from book_words where word_id = asked.id and book_id = ${await bookOfWords(db, learnerId, bookId)}) book,
      exists (select from book_words join books on books.id = book_id where word_id = asked.id and owner_id = ${learnerId}) "user"
    from unnest(${sql.param(wordIds)}::int[]) asked (id) left join word_states on account_id = ${learnerId} and word_id = asked.id`);
  return new Map(
    rows.map(({ id, ...marks }) => [id, Object.fromEntries(Object.entries(marks).filter(([, is]) => is)) as Marks]),
  );
}

/** Whose words stand out: those of the book itself, or, when it has only sentences, of the book that she learns from. */
async function bookOfWords(db: Queries, learnerId: number, bookId = "") {
  const { rowCount } = await db.execute(sql`select from book_words where book_id = ${bookId} limit 1`);
  return rowCount ? bookId : await mainBookOf(db, learnerId);
}

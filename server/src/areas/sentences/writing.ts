import type { Body } from "@velmo/protocol";
import { and, eq, isNull, sql } from "drizzle-orm";
import { among } from "../../database/among.ts";
import type { Queries } from "../../database/migrate.ts";
import { notYours, Refusal } from "../../http/refusal.ts";
import type { Tagger } from "../../providers/tagger/tagger.ts";
import { inParts, wholeList } from "../../parts.ts";
import type { Learner } from "../accounts/learner.ts";
import type { FurtherContents } from "../books/furtherContents.ts";
import { readableBook, type ReadableBook } from "../books/rights.ts";
import { books, units } from "../books/tables.ts";
import { unitForTag } from "../books/units.ts";
import { wordIdsBySpelling } from "../words/content.ts";
import { readPasted } from "./pasted.ts";
import { unitCalled } from "./reading.ts";
import { sentenceLists, sentenceMarks, sentences, type StoredToken } from "./tables.ts";

const outdated = () => new Refusal("句子已有变化，请刷新后重试");

/** A sentence that is ready to be stored. */
export type NewSentence = Pick<typeof sentences.$inferInsert, "title" | "page"> & {
  enContent: string;
  meaning: string;
  tokens: StoredToken[];
};

const signsAtOnce = 3000;

/** The sentences in what a learner typed, pasted or photographed. */
export async function readTyped(
  db: Queries,
  tagger: Tagger,
  { passage, autoSplit = true }: { passage: string; autoSplit?: boolean },
): Promise<NewSentence[]> {
  const lines = linesIn(passage);
  if (lines.join("\n").length > signsAtOnce) throw new Refusal("一次导入3000个字符以内");
  const found = readPasted(lines, autoSplit);
  if (!found.length) throw new Refusal("没有找到英文句子，请检查后再导入");
  const tokens = await storedTokens(db, await tagger.tokensOf(found.map(({ en }) => en)));
  return found.map(({ en, cn, page }, at) => ({ enContent: en, meaning: cn, page, tokens: tokens[at]! }));
}

function linesIn(passage: string): string[] {
  try {
    const lines: unknown = JSON.parse(passage);
    if (Array.isArray(lines) && lines.every((line) => typeof line === "string")) return lines;
  } catch {
    // Refused below.
  }
  throw new Refusal("内容格式有误，请重新输入");
}

/** With the dictionary's number for each word that it knows. */
export async function storedTokens(db: Queries, tagged: Omit<StoredToken, "id">[][]): Promise<StoredToken[][]> {
  const ids = await wordIdsBySpelling(db, [...new Set(tagged.flat().map(({ lemma }) => lemma))]);
  return tagged.map((tokens) => tokens.map((token) => ({ ...token, id: ids.get(token.lemma) ?? 0 })));
}

/**
 * The list that a learner may change under this number, held until the change is done: one of her own books, her saved
 * sentences, or her edition of a textbook's unit, which begins as a copy of it.
 */
async function holdList(db: Queries, learner: Learner, id: string | number) {
  const [list] = await db
    .select({
      id: sentenceLists.id,
      unitId: sentenceLists.unitId,
      accountId: sentenceLists.accountId,
      ownerId: books.ownerId,
    })
    .from(sentenceLists)
    .leftJoin(units, eq(units.id, sentenceLists.unitId))
    .leftJoin(books, eq(books.id, units.bookId))
    .where(eq(sentenceLists.id, Number(id)))
    .for("update", { of: sentenceLists });
  if (!list || (list.accountId ?? list.ownerId ?? learner.id) !== learner.id) throw notYours();
  return list.accountId === null && list.ownerId === null ? editionOf(db, learner.id, list.unitId!) : list.id;
}

async function editionOf(db: Queries, accountId: number, unitId: number) {
  const [made] = await db
    .insert(sentenceLists)
    .values({ unitId, accountId })
    .onConflictDoNothing()
    .returning({ id: sentenceLists.id });
  if (made) {
    await db.execute(sql`
      insert into sentences (list_id, position, en_content, meaning, title, page, tokens)
      select ${made.id}, position, en_content, meaning, title, page, tokens from sentences join sentence_lists list on list.id = list_id
      where list.unit_id = ${unitId} and list.account_id is null order by position, sentences.id`);
    return made.id;
  }
  const [hers] = await db
    .select({ id: sentenceLists.id })
    .from(sentenceLists)
    .where(and(eq(sentenceLists.unitId, unitId), eq(sentenceLists.accountId, accountId)))
    .for("update");
  return hers!.id;
}

/** The list that takes in a learner's sentences, held until they are there. */
async function listInto(db: Queries, learner: Learner, book: ReadableBook, unit: string | number) {
  if (book.system) return editionOf(db, learner.id, (await unitCalled(db, book, unit)).id);
  if (!book.own) throw notYours();
  return ownList(db, await unitForTag(db, learner, book.id, unit));
}

const ownListOf = (unitId: number) => and(eq(sentenceLists.unitId, unitId), isNull(sentenceLists.accountId));

async function ownList(db: Queries, unitId: number) {
  await db.insert(sentenceLists).values({ unitId }).onConflictDoNothing();
  const [list] = await db.select({ id: sentenceLists.id }).from(sentenceLists).where(ownListOf(unitId)).for("update");
  return list!.id;
}

export async function listOfSaved(db: Queries, accountId: number) {
  await db.insert(sentenceLists).values({ accountId }).onConflictDoNothing();
  const [list] = await db
    .select({ id: sentenceLists.id })
    .from(sentenceLists)
    .where(and(eq(sentenceLists.accountId, accountId), isNull(sentenceLists.unitId)))
    .for("update");
  return list!.id;
}

const inOrder = (db: Queries, listId: number) =>
  db
    .select({ id: sentences.id, enContent: sentences.enContent, meaning: sentences.meaning })
    .from(sentences)
    .where(eq(sentences.listId, listId))
    .orderBy(sentences.position, sentences.id);
type Kept = Awaited<ReturnType<typeof inOrder>>;

/** The sentence at this place, when it is still the one that the learner saw there. */
function sentenceAt(kept: Kept, place: number, enContent: string) {
  const found = kept[place];
  if (found?.enContent !== enContent) throw outdated();
  return found;
}

async function arrange(db: Queries, ids: number[]) {
  await db.execute(sql`
    update sentences set position = listed.position from unnest(${sql.param(ids)}::int[]) with ordinality as listed (id, position) where sentences.id = listed.id`);
}

/** Puts sentences at the end of a list and gives their ids. */
export async function append(db: Queries, listId: number, added: NewSentence[]) {
  const { rows } = await db.execute<{ last: number }>(
    sql`select coalesce(max(position), 0) last from sentences where list_id = ${listId}`,
  );
  const stored = inParts(
    added.map((sentence, at) => ({ ...sentence, position: rows[0]!.last + at + 1 })),
    async (part) => {
      const { rows: some } = await db.execute<{ id: number }>(sql`
        insert into sentences (list_id, position, en_content, meaning, title, page, tokens)
        select ${listId}, position, "enContent", meaning, coalesce(title, ''), page, tokens
        from json_to_recordset(${JSON.stringify(part)}) given (position int, "enContent" text, meaning text, title text, page int, tokens jsonb)
        order by position returning id`);
      return some.map(({ id }) => id);
    },
  );
  return wholeList(stored);
}

type Named = { id: string | number; sentenceIndex: number; enContent: string; userNo?: string };

/**
 * A familiarity belongs to the sentence, whatever list it stands in. A page that shows a textbook's unit may name it while
 * the learner has an edition of her own by now.
 */
export async function markSentence(db: Queries, learner: Learner, named: Named, familiarity: number) {
  const { rows: lists } = await db.execute<{ id: number; book_id: string | null }>(sql`
    select list.id, book_id from sentence_lists named join sentence_lists list on list.id = named.id or list.unit_id = named.unit_id and list.account_id = ${learner.id}
    left join units on units.id = list.unit_id where named.id = ${Number(named.id)} and coalesce(named.account_id, ${learner.id}) = ${learner.id}`);
  if (!lists.length) throw notYours();
  if (lists[0]!.book_id) await readableBook(db, learner, lists[0]!.book_id, named.userNo);
  const there = await Promise.all(lists.map(({ id }) => inOrder(db, id)));
  if (!there.some((kept) => kept[named.sentenceIndex]?.enContent === named.enContent)) throw outdated();
  await db
    .insert(sentenceMarks)
    .values({ accountId: learner.id, sentence: sql`md5(${named.enContent}::text)`, familiarity })
    .onConflictDoUpdate({ target: [sentenceMarks.accountId, sentenceMarks.sentence], set: { familiarity } });
}

export async function changeMeaning(db: Queries, learner: Learner, named: Named, meaning: string) {
  const kept = await inOrder(db, await holdList(db, learner, named.id));
  const { id } = sentenceAt(kept, named.sentenceIndex, named.enContent);
  await db.update(sentences).set({ meaning: meaning.trim() }).where(eq(sentences.id, id));
}

/** Puts what was typed in a sentence's place, or behind the last one. Nothing is replaced that isn't named. */
export async function rewrite(
  db: Queries,
  learner: Learner,
  { id, sentenceIndex, enContent }: Omit<Named, "enContent"> & { enContent?: string },
  written: NewSentence[],
) {
  const listId = await holdList(db, learner, id);
  const kept = await inOrder(db, listId);
  if (!enContent && sentenceIndex >= kept.length) return void (await append(db, listId, written));
  const old = sentenceAt(kept, sentenceIndex, enContent ?? "");
  const [only, ...others] = written;
  // Mended English still means what it meant, and is known as well as before.
  if (!others.length) {
    await db.execute(sql`
      insert into sentence_marks (account_id, sentence, familiarity)
      select account_id, md5(${only!.enContent}::text), familiarity from sentence_marks where account_id = ${learner.id} and sentence = md5(${old.enContent}::text)
      on conflict do nothing`);
    const meaning = only!.meaning || old.meaning;
    await db
      .update(sentences)
      .set({ enContent: only!.enContent, tokens: only!.tokens, meaning })
      .where(eq(sentences.id, old.id));
    return;
  }
  const added = await append(db, listId, written);
  await db.delete(sentences).where(eq(sentences.id, old.id));
  await arrange(db, kept.map((sentence) => sentence.id).toSpliced(sentenceIndex, 1, ...added));
}

/** A new order, without the sentences that are left out. Whoever arranged an older list must not undo what came after. */
export async function saveOrder(
  db: Queries,
  learner: Learner,
  { id, passage, enContents }: Body<"/kq/seed/sentence/save">,
) {
  const kept = await inOrder(db, await holdList(db, learner, id));
  if (kept.length !== enContents.length) throw outdated();
  for (const [place, enContent] of enContents.entries()) sentenceAt(kept, place, enContent);
  const places = placesIn(passage, kept.length);
  const left = places.map((place) => kept[place]!.id);
  const stay = new Set(left);
  const gone = kept.map((sentence) => sentence.id).filter((one) => !stay.has(one));
  if (gone.length) await db.delete(sentences).where(among(sentences.id, gone));
  await arrange(db, left);
}

function placesIn(passage: string, count: number): number[] {
  try {
    const places: unknown = JSON.parse(passage);
    const isPlace = (place: unknown) => Number.isInteger(place) && (place as number) >= 0 && (place as number) < count;
    if (Array.isArray(places) && places.every(isPlace) && new Set(places).size === places.length)
      return places as number[];
  } catch {
    // Refused below.
  }
  throw outdated();
}

type Moved = { index: number; enContent: string }[];

/** To the end of another unit of the same book. Out of a textbook only her own edition loses them. */
export async function moveSentences(
  db: Queries,
  learner: Learner,
  listId: string | number,
  moved: Moved,
  target: string | number,
) {
  const from = await holdList(db, learner, listId);
  const [place] = await db
    .select({ bookId: units.bookId })
    .from(sentenceLists)
    .innerJoin(units, eq(units.id, sentenceLists.unitId))
    .where(eq(sentenceLists.id, from));
  if (!place) throw notYours();
  const to = await listInto(db, learner, await readableBook(db, learner, place.bookId), target);
  const kept = await inOrder(db, from);
  const ids = moved.map(({ index, enContent }) => sentenceAt(kept, index, enContent).id);
  if (from !== to) await takeOver(db, to, ids);
}

export async function importSentences(
  db: Queries,
  learner: Learner,
  { bookId, unitId }: { bookId: string | number; unitId: string | number },
  written: NewSentence[],
) {
  await append(db, await listInto(db, learner, await readableBook(db, learner, bookId), unitId), written);
}

async function takeOver(db: Queries, listId: number, ids: number[]) {
  await db.execute(sql`
    update sentences set list_id = ${listId}, position = listed.position + (select coalesce(max(position), 0) from sentences where list_id = ${listId})
    from unnest(${sql.param(ids)}::int[]) with ordinality as listed (id, position) where sentences.id = listed.id`);
}

/** What a book's units hold besides words, for whoever removes, shares or copies them. */
export const sentencesOfUnits: FurtherContents = {
  async moveAll(db, fromUnit, toUnit) {
    const [from] = await db.select({ id: sentenceLists.id }).from(sentenceLists).where(ownListOf(fromUnit));
    if (!from) return;
    const moved = (await inOrder(db, from.id)).map(({ id }) => id);
    if (moved.length) await takeOver(db, await ownList(db, toUnit), moved);
  },
  copyOf: (unitId) => sql`(
    select coalesce(jsonb_agg(jsonb_build_object('enContent', en_content, 'meaning', meaning, 'title', title, 'page', page, 'tokens', tokens) order by position, sentences.id), '[]')
    from sentences join sentence_lists list on list.id = list_id where list.unit_id = ${unitId} and list.account_id is null)`,
  put: (db, copies) =>
    db.execute(sql`
      with copies as materialized (select * from ${copies} copies where jsonb_array_length(further) > 0),
      made as (insert into sentence_lists (unit_id) select unit_id from copies returning id, unit_id)
      insert into sentences (list_id, position, en_content, meaning, title, page, tokens)
      select made.id, place, one->>'enContent', one->>'meaning', coalesce(one->>'title', ''), (one->>'page')::int, one->'tokens'
      from made join copies using (unit_id), jsonb_array_elements(further) with ordinality listed (one, place) order by made.id, place`),
};

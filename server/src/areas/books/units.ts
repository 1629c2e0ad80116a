import type { Body, ManagedUnit, UnitManageReply, UnitTag } from "@velmo/protocol";
import { and, eq, sql } from "drizzle-orm";
import { among } from "../../database/among.ts";
import type { Queries } from "../../database/migrate.ts";
import { Refusal } from "../../http/refusal.ts";
import type { Learner } from "../accounts/learner.ts";
import { words } from "../words/tables.ts";
import { unitsOf } from "./contents.ts";
import type { FurtherContents } from "./furtherContents.ts";
import { holdBook } from "./rights.ts";
import { bookWords, units, userTags } from "./tables.ts";

/** Sentences are moved by the area that keeps them. */
type Change = Exclude<Body<"/kq/seed/word/book/units/v2/manage">, { sentences: unknown }>;
type ChangeOf<Action> = Extract<Change, { action: Action }>;

const outdated = () => new Refusal("内容已有变化，请刷新后重试");
const sameIds = (a: number[], b: number[]) => a.length === b.length && a.every((id, i) => id === b[i]);
const sameSet = (a: number[], b: number[]) => sameIds(a.toSorted(byNumber), b.toSorted(byNumber));
const byNumber = (a: number, b: number) => a - b;
const idsOf = (list: { id: number }[]) => list.map(({ id }) => id);
const numbers = (ids: (string | number)[]) => ids.map(Number);

/** The unit manager of a learner's own book. Every id in the body must belong to that book. */
export async function manageUnits(
  db: Queries,
  learner: Learner,
  change: Change,
  further: FurtherContents,
): Promise<UnitManageReply> {
  const book = await holdBook(db, learner, change.bookId);
  const made = await carryOut(db, learner, book.id, change, further);
  const now = await managedUnits(db, book.id);
  return { bookName: book.name, units: now, needsFirstUnit: now.length === 0, ...made };
}

async function carryOut(
  db: Queries,
  learner: Learner,
  bookId: string,
  change: Change,
  further: FurtherContents,
): Promise<Partial<UnitManageReply>> {
  switch (change.action) {
    case "create":
      return { selectedUnitId: await addUnit(db, bookId, change.name) };
    case "rename":
      await db
        .update(units)
        .set({ name: change.name.trim() })
        .where(eq(units.id, await unitIn(db, bookId, change.unitId)));
      return {};
    case "reorder":
      await orderUnits(db, bookId, numbers(change.unitIds));
      return {};
    case "remove":
      await removeUnit(db, bookId, change, further);
      return {};
    case "moveContents":
      await moveWords(
        db,
        bookId,
        numbers(change.contentIds),
        await unitForTag(db, learner, bookId, change.targetUnitId),
      );
      return {};
    case "listWordOrder":
      return { words: await wordOrder(db, await unitIn(db, bookId, change.unitId)) };
    case "reorderWords":
      await orderWords(db, await unitIn(db, bookId, change.unitId), change);
      return {};
    default:
      return {};
  }
}

function managedUnits(db: Queries, bookId: string): Promise<ManagedUnit[]> {
  return db
    .select({
      id: units.id,
      name: units.name,
      wordCount: sql<number>`(select count(*)::int from book_words where unit_id = units.id)`,
    })
    .from(units)
    .where(eq(units.bookId, bookId))
    .orderBy(units.position, units.id);
}

/** The id, when the unit is one of this book's. */
async function unitIn(db: Queries, bookId: string, unitId: string | number) {
  const [unit] = await db
    .select({ id: units.id })
    .from(units)
    .where(and(eq(units.id, Number(unitId)), eq(units.bookId, bookId)));
  if (!unit) throw new Refusal("没有找到这个单元");
  return unit.id;
}

export async function addUnit(db: Queries, bookId: string, name: string) {
  const last = sql`(select coalesce(max(position), 0) + 1 from ${units} where book_id = ${bookId})`;
  const [unit] = await db
    .insert(units)
    .values({ bookId, name: name.trim(), position: last })
    .returning({ id: units.id });
  return unit!.id;
}

async function orderUnits(db: Queries, bookId: string, inOrder: number[]) {
  if (!sameSet(inOrder, idsOf(await unitsOf(db, bookId)))) throw outdated();
  await db.execute(sql`
    update units set position = listed.position from unnest(${sql.param(inOrder)}::int[]) with ordinality as listed(id, position) where units.id = listed.id`);
}

async function removeUnit(
  db: Queries,
  bookId: string,
  { unitId, targetUnitId }: ChangeOf<"remove">,
  further: FurtherContents,
) {
  const [gone, target] = [await unitIn(db, bookId, unitId), await unitIn(db, bookId, targetUnitId)];
  if (gone === target) throw new Refusal("请选择其他单元接收全部内容");
  await emptyUnit(db, bookId, gone, target, further);
}

/** A unit goes, its contents stay. */
async function emptyUnit(db: Queries, bookId: string, gone: number, target: number, further: FurtherContents) {
  const held = idsOf(await wordOrder(db, gone));
  if (held.length) await moveWords(db, bookId, held, target);
  await further.moveAll(db, gone, target);
  await db.delete(units).where(eq(units.id, gone));
}

/** To the end of the target, in the order given. A word that stands there already is not doubled. */
async function moveWords(db: Queries, bookId: string, entryIds: number[], target: number) {
  const ids = [...new Set(entryIds)];
  const hers = and(eq(bookWords.bookId, bookId), among(bookWords.id, ids));
  if ((await db.$count(bookWords, hers)) !== ids.length) throw outdated();
  const listed = sql`unnest(${sql.param(ids)}::int[]) with ordinality as listed(id, position)`;
  // Of several entries for one word the first moves.
  await db.execute(sql`
    delete from book_words entry using ${listed} where entry.id = listed.id and entry.unit_id <> ${target} and (
      exists (select from book_words other where other.unit_id = ${target} and other.word_id = entry.word_id)
      or exists (select from book_words other where other.id = any(${sql.param(ids)}::int[]) and other.word_id = entry.word_id and other.id < entry.id))`);
  await db.execute(sql`
    update book_words entry set unit_id = ${target}, position = listed.position + (select coalesce(max(position), 0) from book_words where unit_id = ${target})
    from ${listed} where entry.id = listed.id and entry.unit_id <> ${target}`);
}

function wordOrder(db: Queries, unitId: number) {
  return db
    .select({ id: bookWords.id, word: words.word })
    .from(bookWords)
    .innerJoin(words, eq(words.id, bookWords.wordId))
    .where(eq(bookWords.unitId, unitId))
    .orderBy(bookWords.position, bookWords.id);
}

/** A list that was loaded before somebody changed the unit must not undo that change. */
async function orderWords(db: Queries, unitId: number, { previousIds, contentIds }: ChangeOf<"reorderWords">) {
  const present = idsOf(await wordOrder(db, unitId));
  if (!sameIds(numbers(previousIds), present) || !sameSet(numbers(contentIds), present)) throw outdated();
  await db.execute(sql`
    update book_words set position = listed.position
    from unnest(${sql.param(numbers(contentIds))}::int[]) with ordinality as listed(id, position) where book_words.id = listed.id`);
}

/** Unit names that a learner keeps for her books. */
export const tagsOf = (db: Queries, learnerId: number): Promise<UnitTag[]> =>
  db
    .select({ id: userTags.id, tag: userTags.tag })
    .from(userTags)
    .where(eq(userTags.accountId, learnerId))
    .orderBy(userTags.id);

export async function addTag(db: Queries, accountId: number, tag: string) {
  await db.insert(userTags).values({ accountId, tag: tag.trim() }).onConflictDoNothing();
}

/**
 * The unit that a page calls by a tag's id: one of the book's, or one that the learner keeps ready and that the book
 * gets now. Both kinds have one row of numbers.
 */
export async function unitForTag(db: Queries, learner: Learner, bookId: string, tagId: string | number) {
  const [kept] = await db
    .select({ tag: userTags.tag })
    .from(userTags)
    .where(and(eq(userTags.id, Number(tagId)), eq(userTags.accountId, learner.id)));
  if (!kept) return unitIn(db, bookId, tagId);
  const same = (await unitsOf(db, bookId)).find(({ name }) => name === kept.tag);
  return same?.id ?? addUnit(db, bookId, kept.tag);
}

/**
 * The tag editor's whole list at once: order, names, new units. The contents of a unit that is left out go to the one
 * that `takes` it, or else to the one before it.
 */
export async function saveUnitList(
  db: Queries,
  learner: Learner,
  bookId: string,
  listText: string,
  further: FurtherContents,
) {
  const listed = readTags(listText);
  if (!listed.length) throw new Refusal("每本书至少保留一个单元，可以重命名");
  await holdBook(db, learner, bookId);
  const present = await unitsOf(db, bookId);
  // A unit that was taken out and chosen again among the names that she keeps is still the same unit.
  const unitNamed = (tag: string) =>
    present.find(({ id, name }) => name === tag && !listed.some((other) => other.id === id))?.id;
  const known = new Set(idsOf(present));
  const kept: number[] = [];
  for (const { id, tag } of listed) {
    const unitId = known.has(id) ? id : (unitNamed(tag) ?? (await addUnit(db, bookId, tag)));
    await db
      .update(units)
      .set({ name: tag, position: kept.push(unitId) })
      .where(eq(units.id, unitId));
  }
  for (const [place, { id }] of present.entries()) {
    if (kept.includes(id)) continue;
    const heir = kept[listed.findIndex(({ takes }) => takes.includes(id))];
    const before = present.slice(0, place).findLast((unit) => kept.includes(unit.id));
    await emptyUnit(db, bookId, id, heir ?? before?.id ?? kept[0]!, further);
  }
}

type ListedTag = UnitTag & { takes: number[] };
/** A list of sentences calls a unit's number and name `unitId` and `unitName`. */
function readTags(listText: string): ListedTag[] {
  let list: unknown;
  try {
    list = JSON.parse(listText);
  } catch {
    list = undefined;
  }
  const tags = (Array.isArray(list) ? list : []).map((entry: Record<string, unknown> | null): ListedTag => ({
    id: Number(entry?.id ?? entry?.unitId ?? NaN),
    tag: String(entry?.tag ?? entry?.unitName ?? "").trim(),
    takes: Array.isArray(entry?.takes) ? entry.takes.map(Number) : [],
  }));
  const isTag = ({ id, tag }: ListedTag) => Number.isSafeInteger(id) && tag !== "" && tag.length <= 200;
  if (!Array.isArray(list) || list.length > 1000 || !tags.every(isTag)) throw new Refusal("单元列表有误，请刷新后重试");
  return tags.filter(({ id }, i) => tags.findIndex((other) => other.id === id) === i);
}

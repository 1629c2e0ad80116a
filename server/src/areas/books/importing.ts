import type { ImportedWords, PreviewedWord } from "@velmo/protocol";
import type { Queries } from "../../database/migrate.ts";
import { notYours, Refusal } from "../../http/refusal.ts";
import type { Learner } from "../accounts/learner.ts";
import { findWords, meantBy, type Hit } from "../words/lookup.ts";
import { keepMeanings } from "../words/marks.ts";
import { wordRows } from "../words/rows.ts";
import { nearestWords } from "../words/search.ts";
import { writtenList, writtenWords } from "../words/writtenWords.ts";
import { entriesOf, unitsOf } from "./contents.ts";
import { fileWords } from "./ownWords.ts";
import { readableBook } from "./rights.ts";
import { addedWords } from "./tables.ts";

const linesAtOnce = 500;

type Import = { bookId: string | number; tagId?: string | number; unitName?: string; word: string };

/** A word of somebody's list: as she wrote it, with her Chinese, and the dictionary's number for it. */
type Listed = { line: string; typed: string; meaning: string; wordId?: number };

/** As it is written, without brackets and what stands around it. */
const bareWord = (tries: string[]) =>
  tries.find((way) => /^[\p{L}\p{N}][^()（）]*[\p{L}\p{N}.]$/u.test(way)) ?? tries[0]!;

async function readList(db: Queries, joined: string): Promise<Listed[]> {
  const lines = joined.split("|").flatMap((line) => line.trim() || []);
  if (new Set(lines).size > linesAtOnce) throw new Refusal("一次导入500个单词以内");
  const written = writtenList(lines);
  const tries = written.flatMap(({ words }) => words.flatMap((word) => [...word.tries, ...word.parts]));
  const ids = await findWords(db, [...new Set([...lines, ...tries])]);
  const rows = written.flatMap(({ words }) => words.flatMap((word) => wordsOf(word.tries[0]!)));
  const meant = await meantBy(db, [...new Set(rows)]);
  return written.flatMap(({ line, words }): Listed[] => {
    // "P.E." is a word as it stands.
    if (ids.has(line)) return [{ line, typed: line, meaning: words[0]!.meaning, wordId: ids.get(line) }];
    return words.flatMap(({ tries: ways, parts, meaning }): Listed[] => {
      const typed = ways.find((way) => ids.has(way));
      if (typed) return [{ line, typed, meaning, wordId: ids.get(typed) }];
      const several = wordsOf(ways[0]!);
      const meanings = meaningsOf(several, meaning, meant);
      if (meanings)
        return several.map((word, at) => ({
          line,
          typed: word,
          meaning: meanings[at]!,
          wordId: meant.get(word)![0]!.id,
        }));
      const part = parts.find((one) => ids.has(one)) ?? "";
      return [{ line, typed: bareWord(ways), meaning, wordId: ids.get(part) }];
    });
  });
}

const linking =
  /\b(?:an?|the|of|to|in|on|at|for|with|and|or|is|are|am|be|it|this|that|i|you|he|she|we|they|my|your|his|her|not|do|does)\b/i;

const wordsOf = (text: string) => text.split(/\s+/).filter(Boolean);

/**
 * What is meant by each word of a row, or nothing if the row is a phrase. "good better best 好" are one word's forms,
 * "apple pear banana" is a list, "a piece of cake" is neither.
 */
function meaningsOf(words: string[], meaning: string, meant: Map<string, Hit[]>): string[] | undefined {
  const hits = words.map((word) => meant.get(word) ?? []);
  if (words.length < 2 || !hits.every((found) => found.length)) return undefined;
  if (hits.every((found) => found.some(({ id }) => hits[0]!.some((first) => first.id === id))))
    return words.map(() => meaning);
  if (words.length < 3 || linking.test(words.join(" "))) return undefined;
  const each = meaning.split(/[\s;；,，、]+/);
  return each.length === words.length ? each : words.map(() => "");
}

/** Where the words shall go, and which are there. */
async function targetOf(db: Queries, learner: Learner, { bookId, tagId, unitName = "" }: Import) {
  const book = await readableBook(db, learner, bookId);
  if (!book.own && !book.system) throw notYours();
  const unitId = Number(book.own && tagId) || (await unitsOf(db, book.id)).find(({ name }) => name === unitName)?.id;
  if (!unitId) throw new Refusal("没有找到这个单元");
  return {
    book,
    unitId,
    present: new Set((await entriesOf(db, learner.id, book.id, unitId)).map((entry) => entry.wordId)),
  };
}

/**
 * What an import would add, in the order written, each word as the dictionary has it. What can't be added stays in the
 * list and says why, so that the learner sees it and can mend it.
 */
export async function previewWords(db: Queries, learner: Learner, wanted: Import): Promise<PreviewedWord[]> {
  const listed = await readList(db, wanted.word);
  const { present } = await targetOf(db, learner, wanted);
  const ids = listed.flatMap(({ wordId }) => wordId ?? []);
  const rows = new Map((await wordRows(db, learner.id, [...new Set(ids)])).map((row) => [row.wordId, row]));
  const meant = await nearestWords(
    db,
    listed.filter(({ wordId }) => !wordId).map(({ typed }) => typed),
  );
  const seen = new Set<number>();
  return listed.map(({ typed, meaning, wordId }): PreviewedWord => {
    const row = rows.get(wordId ?? 0);
    const beside = meaning && { meaning };
    if (!row)
      return {
        word: typed,
        trans: "",
        state: "unknown",
        ...beside,
        ...(meant.has(typed) && { meant: meant.get(typed) }),
      };
    const state = present.has(row.wordId) ? "present" : seen.has(row.wordId) ? "twice" : "new";
    seen.add(row.wordId);
    const isOther = typed.toLowerCase() !== row.word.toLowerCase();
    const trans = (JSON.parse(row.translation || row.tranMemo || "[]") as string[]).join("；");
    return { word: row.word, trans, state, ...beside, ...(isOther && { typed }) };
  });
}

/** Into a unit of her own book, or beside the words of a system book's unit, where only she sees them. */
export async function importWords(db: Queries, learner: Learner, wanted: Import): Promise<ImportedWords> {
  const listed = await readList(db, wanted.word);
  const { book, unitId, present } = await targetOf(db, learner, wanted);
  const fresh = listed.filter(({ wordId }) => wordId && !present.has(wordId));
  const wordIds = [...new Set(fresh.map(({ wordId }) => wordId!))];
  if (book.own) await fileWords(db, learner, book.id, unitId, wordIds);
  else if (wordIds.length)
    await db
      .insert(addedWords)
      .values(wordIds.map((wordId) => ({ accountId: learner.id, bookId: book.id, unitId, wordId })))
      .onConflictDoNothing();
  await keepMeanings(db, learner.id, new Map(fresh.map(({ wordId, meaning }) => [wordId!, meaning])));
  const linesOf = (which: Listed[]) => [...new Set(which.map(({ line }) => line))];
  return { succ: linesOf(fresh), failed: linesOf(listed.filter(({ wordId }) => !wordId)) };
}

const longestPhrase = 5;

/** The words and phrases of a photographed page, each once, without the numbers and the rest that stands around them. */
export async function photographedWords(db: Queries, lines: string[]): Promise<string[]> {
  const parts = lines.flatMap((line) => writtenWords(line).map(({ tries }) => bareWord(tries)));
  const texts = parts.map((part) => part.match(/[A-Za-z]+(?:['.-][A-Za-z]+)*/g) ?? []);
  const from = (words: string[], at: number) =>
    Array.from({ length: Math.min(longestPhrase, words.length - at) }, (_, more) =>
      words.slice(at, at + more + 1).join(" "),
    );
  const ids = await findWords(db, [...new Set(texts.flatMap((words) => words.flatMap((_, at) => from(words, at))))]);
  const found: string[] = [];
  for (const words of texts) {
    for (let at = 0; at < words.length;) {
      const phrase = from(words, at).findLast((text) => ids.has(text)) ?? words[at]!;
      // Single letters are mostly specks.
      if (phrase.length > 1 || /^[aI]$/.test(phrase)) found.push(phrase);
      at += phrase.split(" ").length;
    }
  }
  return found.filter((word, at) => found.findIndex((other) => other.toLowerCase() === word.toLowerCase()) === at);
}

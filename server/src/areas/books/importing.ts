import type { ImportedWords, PreviewedWord } from "@velmo/protocol";
import type { Queries } from "../../database/migrate.ts";
import { notYours, Refusal } from "../../http/refusal.ts";
import type { Learner } from "../accounts/learner.ts";
import { findWords, meantBy, phrasesWithin, type Hit } from "../words/lookup.ts";
import { keepMeanings } from "../words/marks.ts";
import { wordRows } from "../words/rows.ts";
import { nearestWords } from "../words/search.ts";
import { shortLines, writtenList, writtenWords } from "../words/writtenWords.ts";
import { entriesOf, unitsOf } from "./contents.ts";
import { fileWords } from "./ownWords.ts";
import { readableBook } from "./rights.ts";
import { addedWords } from "./tables.ts";

const linesAtOnce = 500;

type Import = { bookId: string | number; tagId?: string | number; unitName?: string; word: string };

/** A word of somebody's list: as she wrote it, with her Chinese, and the dictionary's number for it. */
type Listed = {
  line: string;
  typed: string;
  meaning: string;
  wordId?: number;
  /** Where only a part of it is known: "third" in "one-third". Her Chinese isn't what that means. */
  partId?: number;
};

/** As it is written, without brackets and what stands around it. */
const bareWord = (tries: string[]) =>
  tries.find((way) => /^[\p{L}\p{N}][^()（）]*[\p{L}\p{N}.]$/u.test(way)) ?? tries[0]!;

async function readList(db: Queries, joined: string): Promise<Listed[]> {
  const lines = joined.split("|").flatMap((line) => shortLines(line.trim()));
  if (new Set(lines).size > linesAtOnce) throw new Refusal("一次导入500个单词以内");
  const written = writtenList(lines);
  const tries = written.flatMap(({ words }) => words.flatMap((word) => [...word.tries, ...word.parts]));
  const ids = await findWords(db, [...new Set([...lines, ...tries])]);
  const rows = written.flatMap(({ words }) => words.flatMap((word) => wordsOf(word.tries[0]!)));
  const meant = await meantBy(db, [...new Set(rows)]);
  const unknown = written.flatMap(({ words }) =>
    words.flatMap(({ tries: ways, parts }) => ([...ways, ...parts].some((way) => ids.has(way)) ? [] : bareWord(ways))),
  );
  const within = await phrasesWithin(db, [...new Set(unknown)]);
  return written.flatMap(({ line, words }): Listed[] => {
    // "P.E." is a word as it stands.
    if (ids.has(line)) return [{ line, typed: line, meaning: words[0]!.meaning, wordId: ids.get(line) }];
    return words.flatMap(({ tries: ways, parts, meaning }): Listed[] => {
      const typed = ways.find((way) => ids.has(way));
      if (typed) return [{ line, typed, meaning, wordId: ids.get(typed) }];
      const row = wordsInRow(ways[0]!, meaning, meant);
      if (row) return row.map((word) => ({ line, ...word }));
      const written = bareWord(ways);
      const part = parts.find((one) => ids.has(one)) ?? "";
      const isWhole = wordsOf(part).length === wordsOf(written).length; // "b00k" is a book
      return [{ line, typed: written, meaning, [isWhole ? "wordId" : "partId"]: ids.get(part) ?? within.get(written) }];
    });
  });
}

const linking =
  /\b(?:an?|the|of|to|in|on|at|for|with|and|or|is|are|am|be|it|this|that|i|you|he|she|we|they|my|your|his|her|not|do|does)\b/i;

/** "good better best" and "good-better-best" */
const wordsOf = (text: string) => text.split(/[\s-]+/).filter(Boolean);

/**
 * The words of a row, or nothing if the row is a phrase. "good better best 好" are one word's forms, and only that word is
 * 好; "apple pear banana" and "long-short" are lists; "a piece of cake" is neither.
 */
function wordsInRow(row: string, meaning: string, meant: Map<string, Hit[]>): Omit<Listed, "line">[] | undefined {
  const words = wordsOf(row);
  const hits = words.map((word) => meant.get(word) ?? []);
  if (words.length < 2 || !hits.every((found) => found.length)) return undefined;
  const shared = hits[0]!.find(({ id }) => hits.every((found) => found.some((other) => other.id === id)));
  if (shared) return words.map((typed) => ({ typed, meaning, wordId: shared.id }));
  const each = meaning.split(/[\s;；,，、]+/).filter(Boolean);
  const isPair = /^[a-z]+-[a-z]+$/.test(row) && (!meaning || each.length === 2);
  if ((words.length < 3 && !isPair) || linking.test(words.join(" "))) return undefined;
  return words.map((typed, at) => ({
    typed,
    meaning: each.length === words.length ? each[at]! : "",
    wordId: hits[at]![0]!.id,
  }));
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
  const ids = listed.flatMap(({ wordId, partId }) => wordId ?? partId ?? []);
  const rows = new Map((await wordRows(db, learner.id, [...new Set(ids)])).map((row) => [row.wordId, row]));
  const meant = await nearestWords(
    db,
    listed.filter(({ wordId, partId }) => !wordId && !partId).map(({ typed }) => typed),
  );
  const seen = new Set<number>();
  return listed.map(({ typed, meaning, wordId, partId }): PreviewedWord => {
    const [row, part] = [rows.get(wordId ?? 0), rows.get(partId ?? 0)];
    const beside = meaning && { meaning };
    if (part) return { word: typed, trans: "", state: "unknown", ...beside, meant: part.word, isPart: true };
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
    const isOther = typed.replace(/[!?]$/, "").toLowerCase() !== row.word.toLowerCase();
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

import type { WordFamiliarity } from "@velmo/protocol";
import { reactive, watch } from "vue";
import { appEvents } from "../../../core/appEvents";
import { addUserWordV2 } from "../../../core/calls/words";
import { accountNumber } from "../../../core/session";
import { wish } from "../../../core/wish";
import { online } from "../../../platform/network";

/** What the learner has marked about a word. `collect` 1: a favourite, with its number. */
export type WordMarks = { collect: number; studyType: WordFamiliarity; wordNo?: number };
export type Marked = WordMarks & { id: number; word: string };

/** Only what she has changed since the app started: a list of thousands costs nothing here. */
const changed = reactive(new Map<number, WordMarks>());
/** When a word's last change was through; `Infinity` while one is on its way. */
const settledAt = new Map<number, number>();
watch(
  accountNumber,
  () => {
    changed.clear();
    settledAt.clear();
  },
  { flush: "sync" },
);

/** A word's marks as they stand now, wherever they were set: every row, card and pop-up reads them here. */
export const marksOf = (word: Marked): WordMarks => changed.get(word.id) ?? word;

/** What was asked before a change may arrive after it, and mustn't undo it. */
const lateMs = 5000;

/**
 * These words have just been read. What the server says holds on every page, also where an older copy lies; but without a
 * network it's the phone that has spoken, and it knows nothing of her newest marks.
 */
export function marksRead(words: readonly Marked[]) {
  const now = performance.now();
  for (const { id, collect, studyType, wordNo } of changed.size && online.value ? words : []) {
    const marks = changed.get(id);
    if (marks && now - settledAt.get(id)! > lateMs) Object.assign(marks, { collect, studyType, wordNo });
  }
}

/** The server has just changed many at once: what it says next holds, however fresh her own marks are. */
export function marksOutdated(words: readonly Marked[]) {
  for (const { id } of words) if (Number.isFinite(settledAt.get(id))) settledAt.set(id, -Infinity);
}

async function change(word: Marked, run: (marks: WordMarks) => Promise<void>) {
  const { collect, studyType, wordNo } = marksOf(word);
  if (!changed.has(word.id)) changed.set(word.id, { collect, studyType, wordNo });
  settledAt.set(word.id, Infinity);
  try {
    await run(changed.get(word.id)!);
  } finally {
    settledAt.set(word.id, performance.now());
  }
}

/** Adds the word to the favourites or takes it out. */
export const toggleFavourite = (word: Marked, bookId = "", unitName = "") =>
  change(word, (marks) =>
    wish(marks, "collect", marks.collect === 1 ? 2 : 1, async (collect) => {
      const reply = await addUserWordV2({
        bookId,
        unitName,
        studyFlag: 1,
        collect: collect === 1 ? 1 : 2,
        wordId: word.id,
        word: word.word,
        ...(marks.wordNo && { wordNo: marks.wordNo }),
      });
      marks.wordNo = reply?.wordNo ?? 0;
      appEvents.emit("wordMarked", { word: word.word, collect: collect === 1 });
    }),
  );

/** The server has switched the favourite by another road. */
export const favouriteIs = (word: Marked, isFavourite: boolean) =>
  change(word, async (marks) => {
    marks.collect = isFavourite ? 1 : 2;
    appEvents.emit("wordMarked", { word: word.word, collect: isFavourite });
  });

export const setFamiliarity = (word: Marked, familiarity: WordFamiliarity, bookId = "", unitName = "") =>
  change(word, (marks) =>
    wish(marks, "studyType", familiarity, async (type) => {
      await addUserWordV2({ bookId, unitName, studyFlag: 0, type, wordId: word.id, word: word.word });
      appEvents.emit("wordMarked", { word: word.word, familiarity: type });
    }),
  );

import type { Familiarity } from "@velmo/protocol";
import { reactive, watch } from "vue";
import { addUserWordV2 } from "../../core/calls/words";
import { accountNumber } from "../../core/session";
import { wish } from "../../core/wish";

/** What the learner has marked about a word. `collect` 1: a favourite, with its number. */
export type WordMarks = { collect: number; studyType: Familiarity; wordNo?: number };
type Marked = WordMarks & { id: number; word: string };

/** Only what she has changed since it was last read: a list of thousands costs nothing here. */
const changed = reactive(new Map<number, WordMarks>());
const underWay = new Map<number, number>();
watch(accountNumber, () => changed.clear(), { flush: "sync" });

/** A word's marks as they stand now, wherever they were set: every row, card and pop-up reads them here. */
export const marksOf = (word: Marked): WordMarks => changed.get(word.id) ?? word;

/** These words have just been read, so what the server says holds again. */
export function marksRead(words: readonly { id: number }[]) {
  for (const { id } of changed.size ? words : []) if (!underWay.has(id)) changed.delete(id);
}

async function change(word: Marked, run: (marks: WordMarks) => Promise<void>) {
  const { collect, studyType, wordNo } = marksOf(word);
  if (!changed.has(word.id)) changed.set(word.id, { collect, studyType, wordNo });
  underWay.set(word.id, (underWay.get(word.id) ?? 0) + 1);
  try {
    await run(changed.get(word.id)!);
  } finally {
    const left = underWay.get(word.id)! - 1;
    if (left) underWay.set(word.id, left);
    else underWay.delete(word.id);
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
    }),
  );

/** The server has switched the favourite by another road. */
export const favouriteIs = (word: Marked, isFavourite: boolean) =>
  change(word, async (marks) => {
    marks.collect = isFavourite ? 1 : 2;
  });

export const setFamiliarity = (word: Marked, familiarity: Familiarity, bookId = "", unitName = "") =>
  change(word, (marks) =>
    wish(marks, "studyType", familiarity, (type) => addUserWordV2({ bookId, unitName, studyFlag: 0, type, wordId: word.id, word: word.word })),
  );

import type { WordRow } from "@velmo/protocol";
import { ref } from "vue";
import { marksOf, marksRead } from "../words";
import { useRows } from "./useRows";
import { ranksAfter, ranksIn } from "./wordOrder";

type Entry = WordRow & { bookWordId?: number };
/** A word can stand in several units of a book; its entry is what a row is. */
export const keyOfRow = (word: Entry) => String(word.bookWordId || word.wordId);

/** A list of words in the order that the learner has chosen, with the marks that she has made anywhere. */
export function useWordRows<Word extends Entry>(
  keeps: (word: Word, familiarity: number) => boolean,
  why: () => unknown,
  rearranged: () => void,
) {
  const order = ref(0);
  let ranks = new Map<string, number>();
  const rows = useRows<Word>(
    keyOfRow,
    (word) => keeps(word, marksOf(word).studyType),
    why,
    rearranged,
    (words) => (order.value ? words.toSorted((a, b) => ranks.get(keyOfRow(a))! - ranks.get(keyOfRow(b))!) : words),
  );

  function take(words: Word[]) {
    marksRead(words);
    ranks = ranksAfter(ranks, words.map(keyOfRow));
    rows.take(words);
  }
  function changeSort(chosen: number) {
    rows.selected.value = "";
    order.value = chosen;
    // Mixing again gives another mixture.
    ranks = ranksIn(chosen, rows.all.value.map(keyOfRow));
    rows.refresh();
    rearranged();
  }
  return { ...rows, order, take, changeSort };
}

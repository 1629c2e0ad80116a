import type { WordRow } from "@velmo/protocol";
import { computed, ref, shallowRef, toRaw, triggerRef, watch } from "vue";
import { marksOf, marksRead } from "../words";
import { ranksAfter, ranksIn } from "./wordOrder";

type Entry = WordRow & { bookWordId?: number };
/** A word can stand in several units of a book; its entry is what a row is. */
export const keyOfRow = (word: Entry) => String(word.bookWordId || word.wordId);

/**
 * A list of words as the learner sees it: in her order, through her filter. What she practises, exports and changes is
 * taken from here, so it is always what she sees. `keeps` is asked when the list, the order or `why` changes, not when
 * she marks a word: a row that she has just touched doesn't run away from her. `rearranged` hears that she has chosen
 * another order or filter.
 */
export function useWordRows<Word extends Entry>(
  keeps: (word: Word, familiarity: number) => boolean,
  why: () => unknown,
  rearranged: () => void,
) {
  const all = shallowRef<Word[]>([]);
  const shown = shallowRef<Word[]>([]);
  const order = ref(0);
  let ranks = new Map<string, number>();

  function show() {
    const ordered = order.value
      ? all.value.toSorted((a, b) => ranks.get(keyOfRow(a))! - ranks.get(keyOfRow(b))!)
      : all.value;
    shown.value = ordered.filter((word) => keeps(word, marksOf(word).studyType));
  }

  function take(words: Word[]) {
    marksRead(words);
    // Thousands of rows are read at each change of filter and order; plain ones are read ten times as fast.
    all.value = toRaw(words).map((word) => toRaw(word));
    ranks = ranksAfter(ranks, words.map(keyOfRow));
    show();
  }

  /** The list itself has got another order. */
  function arrange(words: Word[]) {
    selected.value = "";
    all.value = words;
    show();
  }

  const selected = ref("");
  function changeSort(chosen: number) {
    selected.value = "";
    order.value = chosen;
    // Mixing again gives another mixture.
    ranks = ranksIn(chosen, all.value.map(keyOfRow));
    show();
    rearranged();
  }
  watch(why, () => {
    selected.value = "";
    show();
    rearranged();
  });

  /** Rows that were picked for a change of many at once. */
  const picked = ref(new Set<string>());
  const pickedRows = computed(() => shown.value.filter((word) => picked.value.has(keyOfRow(word))));
  const allPicked = computed({
    get: () => shown.value.length > 0 && pickedRows.value.length === shown.value.length,
    set: (on) => (picked.value = new Set(on ? shown.value.map(keyOfRow) : [])),
  });
  function pick(word: Word) {
    if (!picked.value.delete(keyOfRow(word))) picked.value.add(keyOfRow(word));
  }

  return {
    all,
    shown,
    order,
    take,
    arrange,
    changeSort,
    selected,
    selectedIndex: computed(() =>
      Math.max(
        0,
        shown.value.findIndex((word) => keyOfRow(word) === selected.value),
      ),
    ),
    /** A row was changed in place. */
    touched: () => triggerRef(shown),
    picked,
    pickedRows,
    allPicked,
    pick,
  };
}

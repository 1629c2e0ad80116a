import { computed, ref, shallowRef, toRaw, watch } from "vue";

/**
 * A list as the learner sees it: in her order, through her filter. What she practises, exports and changes is taken from here, so it
 * is always what she sees. `keeps` is asked when the list or `why` changes, not when she marks a row: one that she has
 * just touched doesn't run away from her. `rearranged` hears that she has chosen another filter.
 */
export function useRows<Row>(
  keyOf: (row: Row) => string,
  keeps: (row: Row) => boolean,
  why: () => unknown,
  rearranged: () => void,
  ordered: (rows: Row[]) => Row[] = (rows) => rows,
) {
  const all = shallowRef<Row[]>([]);
  const shown = shallowRef<Row[]>([]);
  const selected = ref("");

  function take(rows: readonly Row[]) {
    // Thousands of rows are read at each change of the filter; plain ones are read ten times as fast.
    all.value = toRaw(rows).map((row) => toRaw(row));
    refresh();
  }
  /** Looks again what is to be seen, and in which order. */
  const refresh = () => void (shown.value = ordered(all.value).filter(keeps));

  /** The list itself has got another order. */
  function arrange(rows: Row[]) {
    selected.value = "";
    all.value = rows;
    refresh();
  }
  /** Rows that are so now say something else; they stay in sight. */
  function change(which: (row: Row) => boolean, what: Partial<Row>) {
    const changed = (row: Row) => (which(row) ? { ...row, ...what } : row);
    all.value = all.value.map(changed);
    shown.value = shown.value.map(changed);
  }
  watch(why, () => {
    selected.value = "";
    refresh();
    rearranged();
  });

  /** Rows that were picked for a change of many at once. */
  const picked = ref(new Set<string>());
  const pickedRows = computed(() => shown.value.filter((row) => picked.value.has(keyOf(row))));
  const allPicked = computed({
    get: () => shown.value.length > 0 && pickedRows.value.length === shown.value.length,
    set: (on) => (picked.value = new Set(on ? shown.value.map(keyOf) : [])),
  });
  function pick(row: Row) {
    if (!picked.value.delete(keyOf(row))) picked.value.add(keyOf(row));
  }

  return {
    all,
    shown,
    take,
    refresh,
    arrange,
    selected,
    selectedIndex: computed(() =>
      Math.max(
        0,
        shown.value.findIndex((row) => keyOf(row) === selected.value),
      ),
    ),
    change,
    picked,
    pickedRows,
    allPicked,
    pick,
  };
}

import type { BookWordEntry, UnitTag } from "@velmo/protocol";
import { passesFilter, wordFilters } from "@velmo/rules";
import { computed, nextTick, ref } from "vue";
import type { BookQuery } from "../../core/links";
import { onShow } from "../../platform/pages/hooks";
import { ask, openOver } from "../../platform/pages/over";
import { playSound } from "../../platform/sounds";
import BookSearch from "./BookSearch.vue";
import { openUnits } from "./openUnits";
import type { UnitAction } from "./UnitProgress.vue";
import { useBook } from "./useBook";
import { useBookEdits } from "./useBookEdits";
import { useImport } from "./useImport";
import { useWordActions } from "./useWordActions";
import { keyOfRow, useWordRows } from "./useWordRows";
import WordOrderSheet from "./WordOrderSheet.vue";

export type ListOfRows = { scrollTo: (index: number) => Promise<void>; toTop: () => void };

/** The unit of a book that is on the screen: which words of it, and how she comes to another unit or word. */
export function useBookWords(query: BookQuery, list: () => ListOfRows | null) {
  const book = useBook(query);
  const { bookId, can, wanted, reply, units, unit } = book;

  const filter = ref<number>(wordFilters.all);
  const rows = useWordRows<BookWordEntry>(
    ({ repetition, studyFlag }, studyType) => passesFilter({ studyType, repetition, studyFlag }, filter.value),
    () => filter.value,
    () => {
      playSound("unit");
      list()?.toTop();
    },
  );
  const { shown, selected, order } = rows;

  async function load() {
    const asked = wanted.value;
    await book.load();
    if (asked !== wanted.value || reply.value?.asked !== asked) return; // a later load brings it
    rows.take(reply.value.list);
    wanted.value = reply.value.unit;
    if (can.order && !reply.value.units.length) void chooseUnitTab();
  }
  // What came by a link stands still while she looks at it.
  onShow(() => (Number(query.shareFlag) === 1 && rows.all.value.length ? undefined : load()));

  function selectUnitTab(key: string) {
    if (key === wanted.value) return;
    playSound("unit");
    wanted.value = key;
    rows.take([]);
    order.value = 0;
    return load();
  }

  let isChoosing = false;
  async function chooseUnitTab(unitActions: () => UnitAction[] = () => []) {
    if (isChoosing) return;
    isChoosing = true;
    const chosen = await openUnits(book, onUnitsChanged, unitActions);
    isChoosing = false;
    if (chosen) await selectUnitTab(chosen);
  }
  /** Names, order and number of the units have changed; the one that she edited last is shown. */
  async function onUnitsChanged(edited?: UnitTag) {
    await load();
    const last = edited && units.value.find(({ key, name }) => key === String(edited.id) || name === edited.tag);
    if (last) await selectUnitTab(last.key);
  }

  const edits = useBookEdits(book, rows, load);
  const importing = useImport(book, load);

  async function searchBook() {
    const found = await ask(BookSearch, (choose: (place: { unit: string; wordId: number }) => void) => ({
      book,
      remove: can.change ? edits.removeWord : undefined,
      onChoose: choose,
    }));
    if (!found) return;
    if (units.value.some(({ key }) => key === found.unit)) await selectUnitTab(found.unit);
    filter.value = wordFilters.all;
    await nextTick();
    const index = shown.value.findIndex(({ wordId }) => wordId === found.wordId);
    if (index < 0) return;
    selected.value = keyOfRow(shown.value[index]!);
    await list()?.scrollTo(index);
  }

  return {
    book,
    rows,
    filter,
    load,
    selectUnitTab,
    chooseUnitTab,
    searchBook,
    actions: useWordActions(selected, () => ({ bookId, unitName: unit.value?.name })),
    edits,
    importing,
    /** Words need a unit; the panel makes the first one. */
    importNewWord: () => (can.order && reply.value && !unit.value ? chooseUnitTab() : importing.open()),
    /** Only a whole unit in its own order can get another one. */
    canMove: computed(
      () =>
        can.order && !edits.isBatch.value && !order.value && filter.value === wordFilters.all && shown.value.length > 1,
    ),
    orderWords: () =>
      openOver(WordOrderSheet, () => ({
        bookId,
        unitId: Number(unit.value?.key),
        onSaved() {
          filter.value = wordFilters.all; // the new order would be hidden behind a filter
          order.value = 0;
          return load();
        },
      })),
  };
}

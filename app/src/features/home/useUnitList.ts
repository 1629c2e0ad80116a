/*
 * Holds the choice of units for a practice. The server's list, the filter and her own changes stay
 * apart, and the shown units, the chosen ones and their word ids are computed from them, so a new
 * filter or reply needs no further step. `start` takes the ids it is given and begins the
 * practice.
 */
import { passesFilter, shuffleWith } from "@velmo/rules";
import { computed, ref } from "vue";
import { callTo } from "../../core/calls/callTo";
import { useLoad } from "../../core/useLoad";
import { showToast } from "../../platform/dialogs";
import { readStored, writeStored } from "../../platform/storage";
import { startPractice, unitPractices } from "../practice";

const loadUnitDetail = callTo("/kq/seed/word/book/units/detail/v3");
const shuffleKey = "specialPracticeShuffle";

/** A book's units to choose from, and today's three lists, for one kind of practice. */
export function useUnitList(bookId: string, type: number) {
  // Undefined for a type without a practice; `start` then does nothing.
  const practice = unitPractices[type];
  const { reply, state, load } = useLoad(() => loadUnitDetail({ bookId }));

  const filter = ref(0);
  /** Chosen against what the server proposes; the choice stays whatever the filter shows. */
  const turned = ref(new Set<string>());
  // A unit is chosen when proposal and change differ: proposed and turned gives false, not
  // proposed but turned gives true.
  const units = computed(() =>
    (reply.value?.list ?? []).map((unit) => ({
      ...unit,
      words: unit.words.filter((word) => passesFilter(word, filter.value)),
      isChosen: unit.current !== turned.value.has(unit.unitName),
    })),
  );
  const chosenUnits = computed(() => units.value.filter(({ isChosen }) => isChosen));
  const chosenWords = computed(() => chosenUnits.value.flatMap(({ words }) => words.map(({ wordId }) => wordId)));
  function choose(unitName: string) {
    // `delete` answers false when the name wasn't there, and then it is added. Choosing twice thus
    // restores the proposal.
    if (!turned.value.delete(unitName)) turned.value.add(unitName);
  }

  // Anything stored other than `true` counts as off.
  const shuffled = ref(readStored(shuffleKey) === true);
  const shuffle = computed({
    get: () => shuffled.value,
    set: (on) => {
      shuffled.value = on;
      writeStored(shuffleKey, on);
    },
  });

  async function start(wordIds: readonly number[]) {
    if (!wordIds.length) return showToast("未选择单词🍄");
    // The stored wish to shuffle counts only where the practice allows it.
    if (practice) await startPractice(practice, practice.canShuffle && shuffled.value ? shuffleWith(wordIds) : wordIds, bookId);
  }

  return { practice, today: reply, state, load, filter, units, chosenUnits, chosenWords, choose, shuffle, start };
}

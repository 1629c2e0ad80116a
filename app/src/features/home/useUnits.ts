import { passesFilter, shuffleWith } from "@velmo/rules";
import { computed, markRaw, ref } from "vue";
import { useAppSettingStore } from "../../core/appSetting";
import { loadUnitDetail } from "../../core/calls/study";
import { sendAnswers } from "../../core/scoreSubmitQueue";
import { useLoad } from "../../core/useLoad";
import { showToast } from "../../platform/dialogs";
import { readStored, writeStored } from "../../platform/storage";
import { startPractice, unitPractices } from "../practice";

const shuffleKey = "specialPracticeShuffle";

/** A book's units to choose from, and today's three lists, for one kind of practice. */
export function useUnits(bookId: string, type: number) {
  const practice = unitPractices.get(type);
  const canShuffle = practice !== undefined && !practice.inOrder;
  /** What the server proposed when she came: her choice is made against that. */
  let proposed: readonly boolean[] | undefined;
  // Ten thousand words that nobody changes here: watching each would cost more than drawing them all.
  const { reply, state, refusal, load } = useLoad(async () => {
    await sendAnswers();
    const detail = markRaw(await loadUnitDetail({ bookId, curBook: useAppSettingStore().curBook }));
    proposed ??= detail.list.map(({ current }) => current);
    return detail;
  });

  const filter = ref(0);
  /** Chosen against what the server proposes; the choice stays whatever the filter shows. */
  const turned = ref(new Set<number>());
  const shown = computed(() =>
    (reply.value?.list ?? []).map((unit) => ({
      ...unit,
      words: unit.words.filter((word) => passesFilter(word, filter.value)),
    })),
  );
  const units = computed(() =>
    shown.value.map((unit, place) => ({ ...unit, isChosen: (proposed?.[place] ?? false) !== turned.value.has(place) })),
  );
  const chosenUnits = computed(() => units.value.filter(({ isChosen }) => isChosen));
  const chosenWords = computed(() => chosenUnits.value.flatMap(({ words }) => words.map(({ wordId }) => wordId)));
  function choose(place: number) {
    if (!turned.value.delete(place)) turned.value.add(place);
  }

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
    if (practice)
      await startPractice(practice, canShuffle && shuffled.value ? shuffleWith(wordIds) : wordIds, { bookId });
  }

  return {
    practice,
    canShuffle,
    today: reply,
    state,
    refusal,
    load,
    filter,
    units,
    chosenUnits,
    chosenWords,
    choose,
    shuffle,
    start,
  };
}

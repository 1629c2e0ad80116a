import type { SentenceRecord } from "@velmo/protocol";
import { computed, ref } from "vue";
import { useRows } from "../wordLists";
import { passesFamiliarity } from "./familiarity";
import { pageTabs } from "./sentenceWords";

export const keyOfSentence = ({ id }: SentenceRecord) => String(id);

/**
 * The sentences of a unit as the learner sees them: those of a familiarity, and of these the ones that she has picked.
 * While she picks or edits, a tap on a row picks it. `current` is the one that she is at, among all that are `shown`; whoever plays them
 * moves it with `goTo`.
 */
export function useSentenceList(rearranged: () => void, scrollTo: (place: number) => unknown) {
  const familiarity = ref(0);
  /** Which ones she kept; all when there are none. */
  const kept = ref(new Set<string>());
  const mode = ref<"read" | "pick" | "edit">("read");
  const rows = useRows<SentenceRecord>(
    keyOfSentence,
    (sentence) =>
      passesFamiliarity(sentence.type, familiarity.value) &&
      (mode.value === "pick" || !kept.value.size || kept.value.has(keyOfSentence(sentence))),
    () => [familiarity.value, kept.value, mode.value === "pick"],
    () => {
      rows.selected.value = "";
      rearranged();
    },
  );
  const { shown, selected, selectedIndex, picked } = rows;
  const current = computed(() => shown.value[selectedIndex.value]);

  const tabs = computed(() => pageTabs(shown.value));

  /** Another unit: nothing that she picked stands in it. */
  function forget() {
    kept.value = new Set();
    picked.value = new Set();
    mode.value = "read";
  }
  function startPicking() {
    picked.value = new Set(kept.value);
    mode.value = "pick";
  }
  function startEditing() {
    picked.value = new Set();
    mode.value = "edit";
  }
  function endPicking(keep: ReadonlySet<string> = kept.value) {
    kept.value = new Set(keep);
    picked.value = new Set();
    mode.value = "read";
  }

  return {
    ...rows,
    familiarity,
    kept,
    mode,
    forget,
    startPicking,
    startEditing,
    endPicking,
    current,
    isCurrent: (sentence: SentenceRecord) => sentence === current.value,
    /** Makes a visible sentence the current one and brings it into sight. */
    async goTo(place: number) {
      const sentence = shown.value[Math.min(Math.max(0, place), shown.value.length - 1)];
      if (!sentence) return;
      selected.value = keyOfSentence(sentence);
      await scrollTo(shown.value.indexOf(sentence));
    },
    tabs,
    currentTab: computed(() => tabs.value.findLastIndex(({ place }) => place <= selectedIndex.value)),
  };
}
export type SentenceList = ReturnType<typeof useSentenceList>;

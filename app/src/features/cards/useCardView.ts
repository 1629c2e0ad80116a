import type { BookCard, WordRow } from "@velmo/protocol";
import { computed, reactive, shallowRef } from "vue";
import { learnerKey } from "../../core/kept";
import { readStored, writeStored } from "../../platform/storage";
import type { ShownCard } from "./CardDetailPopup.vue";

type View = { view: "list" | "cards"; anchor: string };

/** How a card book is seen, as cards or as a list, and near which word; each learner finds each book as she left it. */
export function useCardView(cardBookId: string) {
  const key = `${learnerKey("card-book")}:${cardBookId}`;
  const kept = reactive<View>({ view: "list", anchor: "", ...readStored<View>(key) });
  const cards = shallowRef(new Map<number, ShownCard>());
  function keep(change: Partial<View>) {
    Object.assign(kept, change);
    writeStored(key, kept);
  }
  return {
    isOn: computed({
      get: () => kept.view === "cards",
      set: (isOn) => keep({ view: isOn ? "cards" : "list" }),
    }),
    /** The word that she looked at last, or the uppermost on the screen. */
    anchor: computed(() => Number(kept.anchor)),
    stayAt: (wordId: number) => keep({ anchor: String(wordId) }),
    /** Other words are the uppermost now. */
    pass(wordIds: readonly number[]) {
      if (wordIds.length && !wordIds.includes(Number(kept.anchor))) keep({ anchor: String(wordIds[0]) });
    },
    take(list: readonly BookCard[] = []) {
      cards.value = new Map(
        list.map(({ wordId, cardTrans, category, ...card }) => [
          wordId,
          { ...card, id: wordId, trans: cardTrans, cates: JSON.parse(category) as string[] },
        ]),
      );
    },
    /** Each word's card; without one the word alone. */
    cardsOf: (words: readonly Pick<WordRow, "wordId" | "word">[]): ShownCard[] =>
      words.map(
        ({ wordId, word }) =>
          cards.value.get(wordId) ?? { id: wordId, title: word, trans: "", image: "", en: "", cn: "", cates: [] },
      ),
  };
}

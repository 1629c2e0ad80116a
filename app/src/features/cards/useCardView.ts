import type { BookCard } from "@velmo/protocol";
import { computed, ref, shallowRef } from "vue";
import { learnerKey } from "../../core/kept";
import { readStored, writeStored } from "../../platform/storage";
import type { ShownCard } from "./CardDetailPopup.vue";

/** Whether a card book is seen as cards or as a list; each learner finds each book as she left it. */
export function useCardView(cardBookId: string) {
  const key = `${learnerKey("card-book")}:${cardBookId}`;
  const view = ref(readStored<string>(key) === "cards");
  const cards = shallowRef(new Map<number, ShownCard>());
  return {
    isOn: computed({
      get: () => view.value,
      set(isOn: boolean) {
        view.value = isOn;
        writeStored(key, isOn ? "cards" : "list");
      },
    }),
    take(list: readonly BookCard[] = []) {
      cards.value = new Map(
        list.map(({ wordId, cardTrans, category, ...card }) => [
          wordId,
          { ...card, id: wordId, trans: cardTrans, cates: JSON.parse(category) as string[] },
        ]),
      );
    },
    cardsOf: (words: readonly { wordId: number }[]) => words.flatMap(({ wordId }) => cards.value.get(wordId) ?? []),
  };
}

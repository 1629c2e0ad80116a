import type { PictureCard } from "@velmo/protocol";
import { computed, markRaw, ref, shallowRef } from "vue";
import { drawCard, getCardCategories, getCategoryCards, listMyCards } from "../../core/calls/cards";
import { useBusy } from "../../core/useBusy";
import { useLoad } from "../../core/useLoad";
import { useRetries } from "../../core/useRetries";
import { showToast } from "../../platform/dialogs";

/** The cards that can be seen: of one category, or the learner's own, all or of one category. */
export function useCards() {
  const categories = shallowRef<{ en: string; ch: string }[]>([]);
  const category = ref("");
  const isMine = ref(false);
  const myCategories = shallowRef<{ name: string; count: number }[]>([]);
  /** A category of her own cards, "" for all. */
  const filter = ref("");

  const { reply, state, refusal, load } = useLoad(async () => {
    if (isMine.value) return markRaw((await listMyCards({ pageSize: 10_000 })).page.list);
    if (!categories.value.length) categories.value = (await getCardCategories()).list;
    category.value ||= categories.value[0]!.en;
    return markRaw((await getCategoryCards({ category: category.value })).list);
  });
  const shown = computed(() =>
    (reply.value ?? []).filter(({ cates }) => !isMine.value || !filter.value || cates.includes(filter.value)),
  );
  /** Other cards, unless they can't be had: then those on the screen stay. */
  async function turnTo(mine: boolean, name = category.value) {
    const before = [isMine.value, category.value] as const;
    [isMine.value, category.value] = [mine, name];
    try {
      await load();
    } catch (error) {
      [isMine.value, category.value] = before;
      throw error;
    }
  }

  const openCategory = (name: string) => turnTo(false, name);
  async function openMine(name: string) {
    if (!isMine.value) await turnTo(true);
    // A second tap on a category shows all again.
    filter.value = name === filter.value ? "" : name;
  }
  async function askMyCategories() {
    myCategories.value = (await listMyCards({ pageSize: 10_000 })).categories;
  }

  const retried = useRetries("card");
  const drawn = shallowRef<PictureCard>();
  /** What she has left after the last draw. */
  const coin = ref(0);
  const { busy: drawing, busily } = useBusy();
  const draw = () =>
    busily(async () => {
      const { list, coin: left } = await retried("new", (requestId) => drawCard({ requestId }));
      const [card] = list;
      coin.value = left;
      drawn.value = card;
      if (!card) return showToast("暂时没有可抽的卡片");
      const own = isMine.value && reply.value;
      if (own && !own.some(({ id }) => id === card.id)) reply.value = markRaw([...own, card]);
    });

  return {
    categories,
    category,
    isMine,
    myCategories,
    filter,
    state,
    refusal,
    load,
    shown,
    openCategory,
    openMine,
    askMyCategories,
    drawn,
    coin,
    drawing,
    draw,
  };
}

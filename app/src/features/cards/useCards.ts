import type { PictureCard } from "@velmo/protocol";
import { computed, ref, shallowRef } from "vue";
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

  const { reply, state, load } = useLoad(async () => {
    if (isMine.value) {
      const mine = await listMyCards({ pageSize: 10_000 });
      myCategories.value = mine.categories;
      return mine.page.list;
    }
    if (!categories.value.length) categories.value = (await getCardCategories()).list;
    category.value ||= categories.value[0]!.en;
    return (await getCategoryCards({ category: category.value })).list;
  });
  const shown = computed(() =>
    (reply.value ?? []).filter(({ cates }) => !isMine.value || !filter.value || cates.includes(filter.value)),
  );

  function openCategory(name: string) {
    isMine.value = false;
    category.value = name;
    return load();
  }
  async function openMine(name: string) {
    // A second tap on a category shows all again.
    filter.value = isMine.value && name === filter.value ? "" : name;
    if (isMine.value) return;
    isMine.value = true;
    await load();
  }
  async function askMyCategories() {
    myCategories.value = (await listMyCards({ pageSize: 1 })).categories;
  }

  const retried = useRetries("card");
  const drawn = shallowRef<PictureCard>();
  /** What she has left after the last draw. */
  const coin = ref(0);
  const { busy: drawing, busily } = useBusy();
  const draw = () =>
    busily(async () => {
      const { list, coin: left } = await retried("new", (requestId) => drawCard({ requestId }));
      coin.value = left;
      drawn.value = list[0];
      if (!list[0]) return void showToast("暂时没有可抽的卡片");
      if (isMine.value) await load();
    });

  return {
    categories,
    category,
    isMine,
    myCategories,
    filter,
    state,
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

import type { BookIndex } from "@velmo/protocol";
import { computed, ref, watch, type Ref } from "vue";
import { useAppSettingStore } from "../../core/appSetting";
import { accountNumber } from "../../core/session";
import { online } from "../../platform/network";

/**
 * Brings today's words to the phone, for a time without a network, once it has the app itself. Answers whether all of them
 * are there. What doesn't come now is asked for again with the next look at the home.
 */
export function useKeptToday(index: Readonly<Ref<(BookIndex & { day: string }) | undefined>>) {
  const setting = useAppSettingStore();
  const wanted = computed(() => {
    const { book, day, dayCount, studyModel } = index.value ?? {};
    return book && [accountNumber(), day, book.id, dayCount, studyModel, setting.curBook, setting.isIpaUK].join();
  });
  const kept = ref<string>();
  let isKeeping = false;
  /** There is no room for these: once is enough. */
  let full: string | undefined;

  async function keep() {
    const now = wanted.value;
    if (!now || isKeeping || kept.value === now || full === now || !online.value) return;
    isKeeping = true;
    try {
      const { keepForGood, whenKept } = await import("../../platform/offline");
      await whenKept();
      const { keepToday } = await import("./keepToday");
      await keepToday(index.value!.book!.id);
      kept.value = now;
      await keepForGood();
    } catch (error) {
      // Without a network the next look at the home tries again.
      if (String(error).includes("no room")) full = now;
    }
    isKeeping = false;
    if (kept.value && wanted.value !== now) void keep(); // she has chosen another book meanwhile
  }
  watch(index, keep);
  return computed(() => kept.value !== undefined && kept.value === wanted.value);
}

/*
 * Restores the level and scroll position when the shelf's element appears, and stores both again
 * at each scroll or change of level. A new level starts at the top.
 */
import { computed, nextTick, ref, watch, type Ref } from "vue";
import { learnerKey } from "../../core/kept";
import { readStored, writeStored } from "../../platform/storage";

const beginning = { level: 1, scrollTop: 0 };

/** Where she stands before the shelf: at which level, and how far down. Each learner comes back to her own place. */
export function useShelfPlace(shelf: Readonly<Ref<HTMLElement | null>>) {
  const place = ref(beginning);
  function keep(change: Partial<typeof beginning>) {
    place.value = { ...place.value, ...change };
    writeStored(learnerKey("card-book-shelf"), place.value);
  }

  watch(shelf, async (element, _, stop) => {
    const page = element?.closest("main");
    if (!page) return;
    const kept = readStored<typeof beginning>(learnerKey("card-book-shelf"));
    place.value = kept && [1, 2, 3, 4].includes(kept.level) ? kept : beginning;
    // The restored level has to be rendered first: on a page that is still too short the browser
    // would cut scrollTop down.
    await nextTick();
    page.scrollTop = place.value.scrollTop;
    const follow = () => keep({ scrollTop: page.scrollTop });
    page.addEventListener("scroll", follow, { passive: true });
    stop(() => page.removeEventListener("scroll", follow));
  });

  return { level: computed({ get: () => place.value.level, set: (level) => keep({ level, scrollTop: 0 }) }) };
}

/*
 * Turns touches on a scroller into a pulled distance and runs the page's refresh hook when it is
 * released far enough down. `from` holds the starting height and is set only while a pull is
 * possible, so `move` and `end` ignore other touches.
 */
import { computed, ref, type Ref } from "vue";
import { usePage } from "../platform/pages/hooks";
import { runHook } from "../platform/pages/stack";

const enough = 64;

/** A page that listens to `onPullDownRefresh` can be pulled down; it stays a little lower until the listener is done. */
export function usePullDown(scroller: Ref<HTMLElement | null>) {
  const page = usePage();
  const pulled = ref(0);
  const refreshing = ref(false);
  let from: number | undefined;

  function start(event: TouchEvent) {
    const listened = Boolean(page.hooks.get("pullDownRefresh")?.size);
    // A pull begins only at the very top, and not during a refresh.
    from = listened && !refreshing.value && scroller.value?.scrollTop === 0 ? event.touches[0]!.clientY : undefined;
  }
  function move(event: TouchEvent) {
    if (from === undefined) return;
    // The page follows at half the finger's way: 128 px reach the 64 that are enough, and 96 is
    // the limit.
    pulled.value = Math.min(96, Math.max(0, (event.touches[0]!.clientY - from) / 2));
  }
  async function end() {
    if (from === undefined) return;
    // Reset before the wait, so moves during the refresh don't shift the page.
    from = undefined;
    refreshing.value = pulled.value >= enough;
    pulled.value = refreshing.value ? enough : 0;
    if (!refreshing.value) return;
    await runHook(page, "pullDownRefresh");
    refreshing.value = false;
    pulled.value = 0;
  }
  return {
    pulled: computed(() => pulled.value),
    refreshing,
    pull: { touchstart: start, touchmove: move, touchend: end, touchcancel: end },
  };
}

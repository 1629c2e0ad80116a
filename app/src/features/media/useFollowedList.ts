import { onScopeDispose, watch, type Ref } from "vue";
import { wantsStillness } from "../../platform/appearance";

/** A finger that has left the list may come back. */
const settledMs = 180;
/** The line before stays in view, but takes no more than this share of the room. */
const before = 0.24;
const gap = 20;

/** Where the list leads the film: she begins to scroll, and stops with a line at the top. */
type Led = { begun: () => void; ended: (index: number) => void };

/**
 * Keeps the line that is heard in its place near the list's top, with the one before it in view. While the learner
 * scrolls, nothing pulls at the list; afterwards it comes to the line that was heard meanwhile, unless what she has
 * scrolled to is to be heard (`led`).
 */
export function useFollowedList(list: Readonly<Ref<HTMLElement | null>>, line: () => number, led?: Led) {
  let touching = false;
  /** When her hand last moved something: the list scrolls by itself as well, when its lines grow or go. */
  let movedAt = -Infinity;
  let scrolls = false;
  let wanted: number | undefined;
  let settling: ReturnType<typeof setTimeout> | undefined;
  onScopeDispose(() => clearTimeout(settling));

  /** The list gets its new place at once; its lines travel the difference. */
  function bring(index: number, glides = true) {
    const scroller = list.value;
    const run = scroller?.firstElementChild as HTMLElement | null | undefined;
    const target = run?.children[index] as HTMLElement | undefined;
    if (!scroller || !target) return;
    const lineBefore = led ? null : (target.previousElementSibling as HTMLElement | null);
    const room = Math.min(lineBefore?.offsetHeight ?? 0, before * scroller.clientHeight);
    const from = scroller.scrollTop;
    const to = Math.max(0, Math.round(target.offsetTop - gap - room));
    if (Math.abs(to - from) <= 1) return;
    scroller.scrollTop = to;
    const way = scroller.scrollTop - from;
    if (glides && !wantsStillness() && Math.abs(way) < scroller.clientHeight)
      run!.animate([{ translate: `0 ${way}px` }, { translate: "0 0" }], {
        duration: 280,
        easing: "cubic-bezier(0.2, 0.8, 0.3, 1)",
      });
  }

  watch(
    line,
    (index) => {
      if (scrolls || touching) wanted = index;
      else bring(index);
    },
    { flush: "post" },
  );

  function topmost() {
    const top = list.value!.getBoundingClientRect().top + gap + 8;
    const lines = [...list.value!.firstElementChild!.children];
    return Math.max(
      0,
      lines.findIndex((one) => one.getBoundingClientRect().bottom > top),
    );
  }
  function settle() {
    clearTimeout(settling);
    settling = setTimeout(() => {
      if (touching) return settle();
      if (led && scrolls) led.ended(topmost());
      else if (wanted !== undefined) bring(wanted);
      scrolls = false;
      wanted = undefined;
    }, settledMs);
  }
  function letGo() {
    touching = false;
    if (wanted !== undefined) settle();
  }
  function hers() {
    if (!scrolls) led?.begun();
    scrolls = true;
    settle();
  }
  const moves = () => (movedAt = performance.now());
  return {
    bring,
    /** For the list's element. */
    listeners: {
      scroll: () => (touching || scrolls || performance.now() - movedAt < settledMs) && hers(),
      wheelPassive: moves,
      touchmovePassive: moves,
      keydown: ({ key }: KeyboardEvent) => /^(Arrow|Page|Home|End)/.test(key) && moves(),
      /** The scroll bar is the list's own; a line would be the target otherwise. */
      pointerdown: ({ target, currentTarget }: PointerEvent) => target === currentTarget && moves(),
      touchstartPassive: () => (touching = true),
      touchend: letGo,
      touchcancel: letGo,
    },
  };
}

const shortest = 60;

/** What scrolls sideways, and what is written or played on (its `touch-action` says so), keeps its swipes. */
const keepsSwipes = (element: HTMLElement) =>
  element.scrollWidth > element.clientWidth + 1 || /none|pan-y/.test(getComputedStyle(element).touchAction);

/** A swipe to the side: 1 to the next, -1 to the one before. */
export function useSwipe(swiped: (step: 1 | -1) => unknown) {
  let from: Touch | undefined;

  function touchstart(event: TouchEvent) {
    const inner = event.composedPath().slice(0, event.composedPath().indexOf(event.currentTarget!)) as HTMLElement[];
    from = event.touches.length === 1 && !inner.some(keepsSwipes) ? event.touches[0] : undefined;
  }
  async function touchend({ changedTouches: [to] }: TouchEvent) {
    const right = from && to ? to.clientX - from.clientX : 0;
    const down = from && to ? to.clientY - from.clientY : 0;
    from = undefined;
    if (Math.abs(right) >= shortest && Math.abs(right) > 2 * Math.abs(down)) await swiped(right < 0 ? 1 : -1);
  }
  return { touchstart, touchend };
}

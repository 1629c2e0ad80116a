import { nextTick, onBeforeUnmount, onDeactivated, ref } from "vue";
import "./rowMoves.css";

type Held = { from: number; to: number; offset: number };

/**
 * Rows that are put in order by their grips, with a finger or with the arrow keys. `topOf` says where a row begins in its
 * list; asked for the row after the last one, where the list ends.
 */
export function useRowMoves(rows: {
  count: () => number;
  topOf: (index: number) => number;
  /** What scrolls when the finger comes near its edge, and how much of its top is covered. */
  scroller: () => { element: Element; covered?: number } | undefined;
  move: (from: number, to: number) => void;
  /** A finger must rest on the grip this long, where a list is scrolled as well. */
  restMs?: number;
}) {
  const held = ref<Held>();
  let press:
    | {
        pointer: number;
        index: number;
        y: number;
        startY: number;
        scrolled: number;
        lift?: ReturnType<typeof setTimeout>;
      }
    | undefined;
  let frame = 0;

  const middleOf = (index: number) => (rows.topOf(index) + rows.topOf(index + 1)) / 2;

  function take(event: PointerEvent, index: number) {
    if (press || event.button) return;
    (event.currentTarget as HTMLElement).setPointerCapture(event.pointerId);
    press = { pointer: event.pointerId, index, y: event.clientY, startY: event.clientY, scrolled: 0 };
    press.lift = setTimeout(lift, rows.restMs ?? 0);
  }
  function lift() {
    if (!press) return;
    press.startY = press.y;
    press.scrolled = rows.scroller()?.element.scrollTop ?? 0;
    held.value = { from: press.index, to: press.index, offset: 0 };
    let before = performance.now();
    frame = requestAnimationFrame(function scrollOn(now) {
      scrollAtEdge(now - before);
      before = now;
      frame = requestAnimationFrame(scrollOn);
    });
  }

  function follow(event: PointerEvent) {
    if (event.pointerId !== press?.pointer) return;
    press.y = event.clientY;
    if (held.value) place();
    else if (Math.abs(press.y - press.startY) > 10) cancel();
  }
  /** The row stays within its list, and changes places with each one whose middle it has reached. */
  function place() {
    const { from } = held.value!;
    const [top, bottom, count] = [rows.topOf(from), rows.topOf(from + 1), rows.count()];
    const wished = press!.y - press!.startY + (rows.scroller()?.element.scrollTop ?? 0) - press!.scrolled;
    const offset = Math.min(rows.topOf(count) - bottom, Math.max(-top, wished));
    let to = from;
    while (to + 1 < count && offset > 0 && bottom + offset >= middleOf(to + 1)) to++;
    while (to > 0 && offset < 0 && top + offset <= middleOf(to - 1)) to--;
    held.value = { from, to, offset };
  }
  const edge = 48;
  function scrollAtEdge(ms: number) {
    const scroller = rows.scroller();
    if (!scroller || !press || (Math.abs(press.y - press.startY) < 4 && !held.value?.offset)) return;
    const { top, bottom } = scroller.element.getBoundingClientRect();
    const step = 0.45 * Math.min(ms, 50);
    if (press.y < top + (scroller.covered ?? 0) + edge) scroller.element.scrollTop -= step;
    else if (press.y > bottom - edge) scroller.element.scrollTop += step;
    else return;
    place();
  }

  function cancel() {
    clearTimeout(press?.lift);
    cancelAnimationFrame(frame);
    press = undefined;
    held.value = undefined;
  }
  function drop() {
    const moved = held.value;
    cancel();
    if (moved && moved.from !== moved.to) rows.move(moved.from, moved.to);
  }
  onBeforeUnmount(cancel);
  onDeactivated(cancel);

  async function step(event: KeyboardEvent, index: number) {
    const to = index + ({ ArrowUp: -1, ArrowDown: 1 }[event.key] ?? 0);
    if (to === index) return;
    event.preventDefault();
    if (to < 0 || to >= rows.count()) return;
    const grip = event.currentTarget as HTMLElement;
    rows.move(index, to);
    await nextTick();
    grip.focus(); // it has moved along with its row
  }

  return {
    held,
    gripOf: (index: number) => ({
      pointerdown: (event: PointerEvent) => take(event, index),
      pointermove: follow,
      pointerup: drop,
      pointercancel: cancel,
      // A finger that rested moves the row, any other scrolls the list.
      touchmove: (event: TouchEvent) => (held.value ? event.preventDefault() : undefined),
      contextmenu: (event: Event) => event.preventDefault(),
      keydown: (event: KeyboardEvent) => step(event, index),
    }),
    /** Where a row stands while one is on its way. */
    styleOf(index: number) {
      if (!held.value) return undefined;
      const { from, to, offset } = held.value;
      if (index === from) return { transform: `translateY(${offset}px)` };
      const height = rows.topOf(from + 1) - rows.topOf(from);
      if (index > from && index <= to) return { transform: `translateY(${-height}px)` };
      if (index < from && index >= to) return { transform: `translateY(${height}px)` };
      return { transform: "translateY(0)" };
    },
  };
}

export function moved<Item>(items: readonly Item[], from: number, to: number): Item[] {
  const next = [...items];
  next.splice(to, 0, ...next.splice(from, 1));
  return next;
}

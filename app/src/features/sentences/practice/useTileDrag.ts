import { onBeforeUnmount, onMounted, shallowRef, triggerRef } from "vue";
import { placeAt, type Tile } from "./tiles";

type Desk = {
  /** The area that the answer stands in, and the bank. */
  answerArea: () => HTMLElement;
  bankArea: () => HTMLElement;
  mayMove: () => boolean;
  drop: (tile: Tile, target: "answer" | "bank", place: number) => void;
  /** Held in place: the word is looked up. */
  hold: (tile: Tile) => void;
};
export type Drag = {
  tile: Tile;
  /** What the finger holds, and how far it has gone, in px. */
  held: HTMLElement;
  width: number;
  x: number;
  y: number;
  active: boolean;
  target?: "answer" | "bank";
  /** The place in the answer that it would take. */
  place: number;
};

const shakeMs = 500;
const holdMs = 500;
/** A finger that moves less is tapping. */
const shakePx = 8;

const isIn = ({ left, right, top, bottom }: DOMRect, x: number, y: number) =>
  x >= left && x <= right && y >= top && y <= bottom;

/** Words that a finger or a mouse carries about. A tap stays a tap: `isTap` says whether a click is one. */
export function useTileDrag({ answerArea, bankArea, mayMove, drop, hold }: Desk) {
  const drag = shallowRef<Drag>();
  let pointer: number | undefined;
  let start = { x: 0, y: 0, left: 0, top: 0 };
  let areas: { answer: DOMRect; bank: DOMRect; tiles: DOMRect[] };
  let noTapUntil = 0;
  let holding: ReturnType<typeof setTimeout> | undefined;

  function press(event: PointerEvent, tile: Tile, isMovable = true) {
    if (pointer !== undefined) return cancel(); // a second finger
    if (event.button > 0) return;
    pointer = event.pointerId;
    const held = event.currentTarget as HTMLElement;
    const { left, top, width } = held.getBoundingClientRect();
    start = { x: event.clientX, y: event.clientY, left, top };
    holding = setTimeout(() => {
      if (drag.value?.active) return;
      noTapUntil = performance.now() + shakeMs;
      cancel();
      hold(tile);
    }, holdMs);
    if (!mayMove() || !isMovable) return;
    const others = [...answerArea().querySelectorAll<HTMLElement>("[data-tile]")].filter((one) => one !== held);
    areas = {
      answer: answerArea().getBoundingClientRect(),
      bank: bankArea().getBoundingClientRect(),
      tiles: others.map((one) => one.getBoundingClientRect()),
    };
    drag.value = { tile, held, width, x: left, y: top, active: false, place: 0 };
  }

  function move(event: PointerEvent) {
    if (event.pointerId !== pointer) return;
    const [x, y] = [event.clientX, event.clientY];
    const isFar = Math.hypot(x - start.x, y - start.y) > shakePx;
    if (isFar) clearTimeout(holding);
    const now = drag.value;
    if (!now || (!now.active && !isFar)) return;
    now.active = true;
    now.x = start.left + x - start.x;
    now.y = start.top + y - start.y;
    now.target = isIn(areas.answer, x, y) ? "answer" : isIn(areas.bank, x, y) ? "bank" : undefined;
    now.place = placeAt(areas.tiles, x, y);
    noTapUntil = performance.now() + shakeMs;
    triggerRef(drag);
  }

  function release(event: PointerEvent) {
    if (event.pointerId !== pointer) return;
    move(event);
    const now = drag.value;
    cancel();
    if (now?.active && now.target && mayMove()) drop(now.tile, now.target, now.place);
  }
  function cancel() {
    clearTimeout(holding);
    if (drag.value?.active) noTapUntil = performance.now() + shakeMs;
    pointer = undefined;
    drag.value = undefined;
  }
  const lost = (event: PointerEvent) => event.pointerId === pointer && cancel();

  // On the window: the tile in hand may leave its place in the page.
  onMounted(() => {
    addEventListener("pointermove", move);
    addEventListener("pointerup", release);
    addEventListener("pointercancel", lost);
    addEventListener("blur", cancel);
  });
  onBeforeUnmount(() => {
    cancel();
    removeEventListener("pointermove", move);
    removeEventListener("pointerup", release);
    removeEventListener("pointercancel", lost);
    removeEventListener("blur", cancel);
  });

  return { drag, press, cancel, isTap: () => performance.now() >= noTapUntil };
}

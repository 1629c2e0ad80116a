import { ref, watch } from "vue";
import { company, picture, place, type Place } from "../../page";

/** She has turned the picture, or has gone nearer. */
export const isTurned = ref(false);
const slip = 8;
/** Follows her fingers on it; answers with how to stop. */
export function watchTurning(stage: HTMLElement) {
  const begun = new Map<number, { x: number; y: number }>();
  const down = ({ pointerId, x, y }: PointerEvent) => void begun.set(pointerId, { x, y });
  const up = ({ pointerId }: PointerEvent) => void begun.delete(pointerId);
  function move({ pointerId, x, y }: PointerEvent) {
    const from = begun.get(pointerId);
    if (from && Math.hypot(x - from.x, y - from.y) > slip) isTurned.value = true;
  }
  const ends = new AbortController();
  const options = { signal: ends.signal, passive: true };
  stage.addEventListener("pointerdown", down, options);
  addEventListener("pointermove", move, options);
  for (const end of ["pointerup", "pointercancel"] as const) addEventListener(end, up, options);
  stage.addEventListener("wheel", () => (isTurned.value = true), options);
  return () => ends.abort();
}

/** Asked again, it undoes her turning. */
export function showPlace(to: Place) {
  isTurned.value = false;
  place.value = to;
  void picture.value?.look(to === "room" && company.value.host ? "friend" : to);
}

/** With friends everybody is seen, and he again when they have gone. */
export const usualPlace = (): Place => (company.value.host || company.value.guests?.length ? "room" : "duck");
watch(usualPlace, (usual) => (place.value = usual));

import { onScopeDispose } from "vue";

const restMs = 600;
const underFingerMs = 300;

/**
 * While she moves a list on, its page says so (`data-moves-on`), and what floats over the list slips away (`.floats`
 * of kit.css). It comes back when the list moves up or rests. A list that follows a voice moves without her, and then
 * it stays.
 */
export function useMovesOn() {
  const tops = new WeakMap<EventTarget, number>();
  let touchedAt = -Infinity;
  let resting: ReturnType<typeof setTimeout> | undefined;
  onScopeDispose(() => clearTimeout(resting));

  const touch = ({ timeStamp }: Event) => void (touchedAt = timeStamp);
  function scroll({ target, currentTarget, timeStamp }: Event) {
    const { dataset } = currentTarget as HTMLElement;
    const { scrollTop } = target as HTMLElement;
    const before = tops.get(target!) ?? 0;
    tops.set(target!, scrollTop);
    clearTimeout(resting);
    const isHers = "movesOn" in dataset || timeStamp - touchedAt < underFingerMs;
    if (scrollTop <= before || !isHers) return void delete dataset.movesOn;
    dataset.movesOn = "";
    resting = setTimeout(() => delete dataset.movesOn, restMs);
  }
  return { touch, scroll };
}

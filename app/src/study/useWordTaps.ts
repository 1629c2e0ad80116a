import { onBeforeUnmount } from "vue";

const holdMs = 500;
/** A finger that moves further is scrolling. */
const shakePx = 8;
/** Beside a word, half a thumb away, it is still meant. */
const reachPx = 22;

type Taps = {
  /** Without it a tap is for whatever the line lies in. */
  tap?: (place: number) => void;
  /** Without it a long press is a tap. */
  hold?: () => ((place: number) => void) | undefined;
};

/**
 * Taps on the words of a line, all heard in one place: a page of hundreds of lines has no listener for each word. Words
 * carry `data-word`, their place. The keyboard comes to a line with Tab, and goes from word to word with the arrows.
 */
export function useWordTaps({ tap, hold }: Taps) {
  let holding: ReturnType<typeof setTimeout> | undefined;
  let isHeld = false;
  let start = { x: 0, y: 0 };
  const placeOf = (word: HTMLElement) => Number(word.dataset.word);
  const letGo = () => clearTimeout(holding);
  onBeforeUnmount(letGo);

  function wordAt({ target, currentTarget, clientX: x, clientY: y }: MouseEvent) {
    const hit = (target as Element).closest<HTMLElement>("[data-word]");
    if (hit) return hit;
    let nearest: HTMLElement | undefined;
    let least = reachPx;
    for (const word of (currentTarget as Element).querySelectorAll<HTMLElement>("[data-word]"))
      for (const { left, right, top, bottom } of word.getClientRects()) {
        const away = Math.hypot(Math.max(left - x, 0, x - right), Math.max(top - y, 0, y - bottom));
        if (away < least) [nearest, least] = [word, away];
      }
    return nearest;
  }

  return {
    click(event: MouseEvent) {
      if (!tap && !isHeld) return;
      event.stopPropagation(); // the line may lie in something that is tapped as a whole
      if (isHeld) return (isHeld = false);
      const word = wordAt(event);
      if (word?.contains(event.target as Node)) tap?.(placeOf(word));
      else word?.click(); // so that everybody hears which word was meant
    },
    pointerdown(event: PointerEvent) {
      isHeld = false;
      letGo();
      const held = hold?.();
      const word = held && wordAt(event);
      if (!word) return;
      start = { x: event.clientX, y: event.clientY };
      holding = setTimeout(() => {
        isHeld = true;
        held(placeOf(word));
      }, holdMs);
    },
    pointermove(event: PointerEvent) {
      if (Math.hypot(event.clientX - start.x, event.clientY - start.y) > shakePx) letGo();
    },
    pointerup: letGo,
    pointercancel: letGo,
    keydown(event: KeyboardEvent) {
      const word = (event.target as Element).closest<HTMLElement>("[data-word]");
      if (!word) return;
      if (event.key === "Enter" || event.key === " ") {
        event.preventDefault();
        const held = event.shiftKey && hold?.();
        return held ? held(placeOf(word)) : word.click();
      }
      const way = { ArrowRight: 1, ArrowLeft: -1 }[event.key];
      if (!way) return;
      const words = [...(event.currentTarget as Element).querySelectorAll<HTMLElement>("[data-word]")];
      words[words.indexOf(word) + way]?.focus();
      event.preventDefault();
    },
  };
}

import { withPlainMarks } from "@velmo/rules";
import { onBeforeUnmount, watch, type Ref } from "vue";
import { viewport } from "../../../platform/viewport";

let lastTapped: HTMLElement | undefined;
document.addEventListener(
  "click",
  ({ target }) => (lastTapped = (target as HTMLElement).closest<HTMLElement>("button, [role='button']") ?? undefined),
  { capture: true },
);

/** Where the learner has just tapped this word. A browser may not give that the focus. */
export const tappedFor = (word: string) =>
  lastTapped && withPlainMarks(lastTapped.textContent).includes(word) ? lastTapped : undefined;

const airAbove = 12;

/**
 * While a card is open, the word that it speaks of is marked, and what lies below moves up until the word stands
 * above the card.
 */
export function useTapped(word: HTMLElement | undefined, card: Readonly<Ref<HTMLElement | null>>) {
  const ground = word?.closest<HTMLElement>(".popup, .page");
  if (!word || !ground) return;
  const { top, bottom } = word.getBoundingClientRect();

  const keepClear = new ResizeObserver(([sheet]) => {
    const covered = bottom + airAbove - (viewport.visible.height - sheet!.borderBoxSize[0]!.blockSize);
    ground.style.translate = `0 ${-Math.max(0, Math.min(covered, top))}px`;
  });
  function release() {
    keepClear.disconnect();
    delete word!.dataset.tapped;
    ground!.style.translate = "";
  }
  watch(card, (content) => {
    release();
    if (!content) return;
    word.dataset.tapped = "";
    keepClear.observe(content.closest(".popup")!);
  });
  onBeforeUnmount(release);
}

import { nextTick, onScopeDispose, ref, type Ref } from "vue";
import { onHide } from "../../../platform/pages/hooks";

/** Who looks elsewhere is left alone for so long. */
const restMs = 3000;
/** The spoken line comes to rest a third of the way down, and no deeper than this. */
const deepestPx = 180;
const marginPx = 20;
const longestDrawingMs = 10_000;

/**
 * Moves a text under the learner's eyes: to the line that is read aloud, and never while she scrolls herself. Lines
 * carry `data-line`, and their English `data-english`.
 */
export function useReaderScroll(scroller: Readonly<Ref<HTMLElement | null>>, resume: () => void) {
  /** How far down she is, in percent. */
  const percent = ref(0);
  let isLeftAlone = false;
  let isTouched = false;
  let resting: ReturnType<typeof setTimeout> | undefined;
  /** Brings what she sees back to its place when pictures and more text come and move everything. */
  let hold: (() => void) | undefined;

  const lineOf = (sentenceUid: string) =>
    scroller.value?.querySelector<HTMLElement>(`[data-line="${CSS.escape(sentenceUid)}"]`);

  function leaveAlone() {
    hold = undefined;
    isLeftAlone = true;
    clearTimeout(resting);
    resting = setTimeout(() => {
      if (isTouched) return leaveAlone();
      isLeftAlone = false;
      resume();
    }, restMs);
  }
  function stopResting() {
    clearTimeout(resting);
    isLeftAlone = false;
  }
  onHide(stopResting);
  onScopeDispose(stopResting);

  /** Brings a line into sight. With `gently` only if it isn't, and only if the learner isn't looking elsewhere. */
  function goTo(sentenceUid: string, { gently = false, behavior = "smooth" as ScrollBehavior } = {}) {
    const area = scroller.value;
    const english = lineOf(sentenceUid)?.querySelector("[data-english]");
    if (!area || !english || (gently && isLeftAlone)) return;
    const seen = area.getBoundingClientRect();
    const { top, bottom, height } = english.getBoundingClientRect();
    const isSeen = top >= seen.top + marginPx && bottom <= seen.bottom - marginPx;
    const isTooLong = height > seen.height - 2 * marginPx && top >= seen.top && top < seen.bottom - marginPx;
    if (gently && (isSeen || isTooLong)) return;
    area.scrollTo({ top: area.scrollTop + top - seen.top - Math.min(seen.height / 3, deepestPx), behavior });
  }

  /** Whatever opens or closes above it: the line stays where it is on the screen. */
  async function inPlace(sentenceUid: string, change: () => void) {
    const topOf = () => lineOf(sentenceUid)?.getBoundingClientRect().top ?? 0;
    const before = topOf();
    change();
    await nextTick();
    const moved = topOf() - before;
    if (scroller.value && Math.abs(moved) > 1) scroller.value.scrollTop += moved;
  }

  /** Opens the text at a line, and holds it there until she moves. */
  async function openAt(sentenceUid: string) {
    const here = () => goTo(sentenceUid, { behavior: "instant" });
    hold = here;
    await nextTick();
    // A long text is drawn piece by piece, and a leaf comes after its chapter.
    for (const since = Date.now(); hold === here && !lineOf(sentenceUid) && Date.now() - since < longestDrawingMs;)
      await new Promise((resolve) => setTimeout(resolve, 30));
    // Only now: while the text was on its way, something else stood in its place.
    if (hold !== here) return;
    here();
    holdAt(here);
  }
  /** She is at her place; `here` brings her back to it whenever the text has grown, until she moves. */
  function holdAt(here: () => void) {
    hold = here;
    height = scroller.value?.scrollHeight;
    grown.disconnect();
    for (const child of scroller.value?.children ?? []) grown.observe(child);
  }
  let height: number | undefined;
  const grown = new ResizeObserver(() => {
    if (height === scroller.value?.scrollHeight) return;
    height = scroller.value?.scrollHeight;
    hold?.();
  });
  onScopeDispose(() => grown.disconnect());

  const listeners = {
    wheel: leaveAlone,
    touchmove() {
      isTouched = true;
      leaveAlone();
    },
    touchend: () => void (isTouched = false),
    touchcancel: () => void (isTouched = false),
    scroll() {
      if (isLeftAlone) leaveAlone(); // it glides on
      const { scrollTop = 0, scrollHeight = 0, clientHeight = 0 } = scroller.value ?? {};
      if (scrollHeight > clientHeight)
        percent.value = Math.min(100, Math.round((100 * scrollTop) / (scrollHeight - clientHeight)));
    },
  };
  const letGo = () => void (hold = undefined);
  return { percent, goTo, inPlace, openAt, holdAt, leaveAlone, stopResting, letGo, listeners };
}

import { onScopeDispose, ref, shallowRef, watch, type Ref } from "vue";
import { topModal } from "./modals";

type Turning = ScreenOrientation & { lock?: (to: "landscape") => Promise<void> };

/** Everything in the app beside this element that could be reached now. Toasts stand outside, and go on being read out. */
function othersThan(element: HTMLElement) {
  const others: HTMLElement[] = [];
  for (let at = element; at.parentElement && at.parentElement !== document.body; at = at.parentElement)
    for (const other of at.parentElement.children)
      if (other !== at && other instanceof HTMLElement && !other.inert) others.push(other);
  return others;
}

/** What has the whole screen: nothing that stands outside it is seen. */
export const wholeScreen = shallowRef<Element | null>(null);
document.addEventListener("fullscreenchange", () => (wholeScreen.value = document.fullscreenElement));

/**
 * Makes one part of a page as large as the screen, lying on its side where the phone allows it. A phone that gives only
 * its own films the whole screen gives this one the window: style `isFull` for it.
 */
export function useFullScreen(element: Readonly<Ref<HTMLElement | null>>) {
  const isFull = ref(false);
  const orientation = screen.orientation as Turning | undefined;

  async function enter() {
    isFull.value = true;
    if (!document.fullscreenEnabled || !element.value) return;
    await element.value.requestFullscreen();
    await orientation?.lock?.("landscape").catch(() => undefined); // a desk has no sides
  }
  async function leave() {
    isFull.value = false;
    if (document.fullscreenElement) await document.exitFullscreen();
  }

  // What it covers can't be seen, so no key and no screen reader may get there. A dialog on top keeps them away by itself.
  let covered: HTMLElement[] = [];
  watch([isFull, topModal], () => {
    for (const other of covered) other.inert = false;
    covered = isFull.value && !topModal() && element.value ? othersThan(element.value) : [];
    for (const other of covered) other.inert = true;
  });

  const follow = () => (isFull.value = Boolean(document.fullscreenElement));
  const turned = () => orientation?.type.startsWith("portrait") && isFull.value && leave();
  document.addEventListener("fullscreenchange", follow);
  orientation?.addEventListener("change", turned);
  onScopeDispose(() => {
    document.removeEventListener("fullscreenchange", follow);
    orientation?.removeEventListener("change", turned);
    for (const other of covered) other.inert = false;
    void leave();
  });
  return { isFull, toggleFull: () => (isFull.value ? leave() : enter()) };
}

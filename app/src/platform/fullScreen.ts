import { onScopeDispose, ref, type Ref } from "vue";

type Turning = ScreenOrientation & { lock?: (to: "landscape") => Promise<void> };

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

  const follow = () => (isFull.value = Boolean(document.fullscreenElement));
  const turned = () => orientation?.type.startsWith("portrait") && isFull.value && leave();
  document.addEventListener("fullscreenchange", follow);
  orientation?.addEventListener("change", turned);
  onScopeDispose(() => {
    document.removeEventListener("fullscreenchange", follow);
    orientation?.removeEventListener("change", turned);
    void leave();
  });
  return { isFull, toggleFull: () => (isFull.value ? leave() : enter()) };
}

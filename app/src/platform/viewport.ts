import { reactive } from "vue";

export type Rect = { left: number; top: number; width: number; height: number };

/** How much room there is, in px. The visible part is what the soft keyboard leaves free. */
export const viewport = reactive({
  width: innerWidth,
  height: innerHeight,
  visible: { left: 0, top: 0, width: innerWidth, height: innerHeight } as Rect,
  keyboardHeight: 0,
  isTablet: isTablet(screen.width, screen.height, navigator.userAgent),
});

export function isTablet(width: number, height: number, model = "") {
  return (Math.min(width, height) >= 728 && Math.max(width, height) >= 1024) || /ipad/i.test(model);
}

const between = (low: number, value: number, high: number) => Math.min(Math.max(value, low), high);

/** Cuts a rectangle at the window's edges; what it doesn't say is taken from the window. */
export function clampVisibleRect(width: number, height: number, rect: Partial<Rect> = {}): Rect {
  const known = (value: number | undefined, otherwise: number) => (Number.isFinite(value) ? value! : otherwise);
  const left = between(0, known(rect.left, 0), width);
  const top = between(0, known(rect.top, 0), height);
  return {
    left,
    top,
    width: Math.max(0, Math.min(width, known(rect.left, 0) + known(rect.width, width)) - left),
    height: Math.max(0, Math.min(height, known(rect.top, 0) + known(rect.height, height)) - top),
  };
}

function measure() {
  const seen = window.visualViewport;
  // While a reader zooms in with two fingers, the page stays as it is.
  const zoomed = !seen || Math.abs(seen.scale - 1) > 0.01;
  const visible = clampVisibleRect(
    innerWidth,
    innerHeight,
    zoomed ? {} : { left: seen.offsetLeft, top: seen.offsetTop, width: seen.width, height: seen.height },
  );
  const covered = innerHeight - visible.top - visible.height;
  Object.assign(viewport, { width: innerWidth, height: innerHeight, visible, keyboardHeight: covered > 80 ? covered : 0 });
  const { style } = document.documentElement;
  style.setProperty("--app-visible-top", `${visible.top}px`);
  style.setProperty("--app-visible-height", `${visible.height}px`);
}

/** Keeps `viewport` true, and with it the CSS sizes `--app-visible-top` and `--app-visible-height`. */
export function watchViewport() {
  measure();
  addEventListener("resize", measure);
  window.visualViewport?.addEventListener("resize", measure);
  window.visualViewport?.addEventListener("scroll", measure);
}

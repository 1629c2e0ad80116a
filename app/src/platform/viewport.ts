import { reactive } from "vue";
import { clampVisibleRect, isTablet, keyboardHeight } from "./visibleRect";

/** How much room there is, in px. The visible part is what the soft keyboard leaves free. */
export const viewport = reactive({
  width: innerWidth,
  height: innerHeight,
  visible: clampVisibleRect(innerWidth, innerHeight),
  keyboardHeight: 0,
  isTablet: isTablet(screen.width, screen.height, navigator.userAgent),
});

let fullHeight = innerHeight;

function measure() {
  const seen = window.visualViewport;
  // While a reader zooms in with two fingers, the page stays as it is.
  const whole = !seen || Math.abs(seen.scale - 1) > 0.01;
  const visible = clampVisibleRect(
    innerWidth,
    innerHeight,
    whole ? {} : { left: seen.offsetLeft, top: seen.offsetTop, width: seen.width, height: seen.height },
  );
  const writing = document.activeElement?.matches("input, textarea, [contenteditable]")
    ? document.activeElement
    : undefined;
  if (!writing || innerWidth !== viewport.width) fullHeight = innerHeight;
  const keyboard = writing ? keyboardHeight(Math.max(fullHeight, innerHeight), visible) : 0;
  const opens = keyboard > viewport.keyboardHeight;
  Object.assign(viewport, { width: innerWidth, height: innerHeight, visible, keyboardHeight: keyboard });
  const { style } = document.documentElement;
  style.setProperty("--app-visible-top", `${visible.top}px`);
  style.setProperty("--app-visible-height", `${visible.height}px`);
  if (opens) requestAnimationFrame(() => writing?.scrollIntoView({ block: "nearest" }));
}

/** Keeps `viewport` true, and with it the CSS sizes `--app-visible-top` and `--app-visible-height`. */
export function watchViewport() {
  measure();
  addEventListener("resize", measure);
  window.visualViewport?.addEventListener("resize", measure);
  window.visualViewport?.addEventListener("scroll", measure);
}

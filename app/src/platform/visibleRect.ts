export type VisibleRect = { left: number; top: number; width: number; height: number };

const between = (low: number, value: number, high: number) => Math.min(Math.max(value, low), high);

/** Cuts a rectangle at the window's edges; what it doesn't say is taken from the window. */
export function clampVisibleRect(width: number, height: number, rect: Partial<VisibleRect> = {}): VisibleRect {
  const known = (value: number | undefined, otherwise: number) => (Number.isFinite(value) ? value! : otherwise);
  const left = known(rect.left, 0);
  const top = known(rect.top, 0);
  const [x, right] = [left, left + known(rect.width, width)].map((edge) => between(0, edge, width)) as [number, number];
  const [y, bottom] = [top, top + known(rect.height, height)].map((edge) => between(0, edge, height)) as [
    number,
    number,
  ];
  return { left: x, top: y, width: Math.max(0, right - x), height: Math.max(0, bottom - y) };
}

/** A tablet by its size in points, or by its name. */
export function isTablet(width: number, height: number, model = "") {
  return (Math.min(width, height) >= 728 && Math.max(width, height) >= 1024) || /ipad/i.test(model);
}

/**
 * What the soft keyboard takes. Some browsers lay it over the window, some make the window shorter; both end higher
 * than the window did before. Less than 80 px is a browser's own bar.
 */
export function keyboardHeight(fullHeight: number, visible: VisibleRect) {
  const taken = fullHeight - visible.top - visible.height;
  return taken > 80 ? taken : 0;
}

const doubleTapMs = 260;
/** A finger comes down a little beside where it was. */
const nearPx = 24;

/**
 * Knows the second of two quick taps by when and where the finger came: a busy phone hears of both late, and after the
 * first one the list may have brought another line under the finger.
 */
export function createSecondTap() {
  let came: { at: number; x: number; y: number } | undefined;
  let first: { line: number; at: number; x: number; y: number } | undefined;
  return {
    /** For whatever the lines lie in, before they hear of the tap. */
    comes(event: Event) {
      if (!event.isTrusted) return;
      const { clientX: x = 0, clientY: y = 0 } = event as Partial<MouseEvent>;
      came = { at: event.timeStamp, x, y };
    },
    /** The line that a second tap means; nothing at a first one. */
    secondOn(line: number) {
      // The keyboard taps without a finger.
      const tap = { line, ...(came ?? { at: performance.now(), x: 0, y: 0 }) };
      const isByHand = came !== undefined;
      came = undefined;
      const isNear = first && isByHand && Math.hypot(tap.x - first.x, tap.y - first.y) < nearPx;
      const meant =
        first && tap.at - first.at < doubleTapMs && (isNear || first.line === line) ? first.line : undefined;
      first = meant === undefined ? tap : undefined;
      return meant;
    },
  };
}

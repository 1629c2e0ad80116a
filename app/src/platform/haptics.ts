/** A short touch that answers a tap or a wrong letter, on phones that can. */
export function triggerHapticFeedback() {
  navigator.vibrate?.(100);
}

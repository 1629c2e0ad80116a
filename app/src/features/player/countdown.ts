/*
 * Turns a moment in milliseconds into a clock text that follows both the moment and the time,
 * until the surrounding scope ends.
 */
import { onScopeDispose, ref, watchEffect, type Ref } from "vue";

const two = (part: number) => String(Math.floor(part)).padStart(2, "0");

/** "00:29:41" */
export const clockOf = (seconds: number) =>
  [(seconds / 3600) % 24, (seconds / 60) % 60, seconds % 60].map(two).join(":");

/** What is left until then; "" without an end. */
export function useCountdown(until: Readonly<Ref<number | undefined>>) {
  const left = ref("");
  // With 400 ms left this says 00:00:01; once the moment has passed it stays at 00:00:00.
  const tell = () =>
    (left.value = until.value === undefined ? "" : clockOf(Math.max(0, Math.ceil((until.value - Date.now()) / 1000))));
  watchEffect(tell);
  const ticking = setInterval(tell, 500);
  onScopeDispose(() => clearInterval(ticking));
  return left;
}

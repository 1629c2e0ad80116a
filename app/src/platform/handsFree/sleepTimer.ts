import { shallowRef } from "vue";

/** What is cut for the end may be over a moment before it. */
const slackMs = 100;

/** When she wants to sleep. A phone in a pocket holds timers back, so whoever plays asks `isTime` as well. */
export function createSleepTimer(slept: () => void) {
  const at = shallowRef<number>();
  let timer: ReturnType<typeof setTimeout> | undefined;

  /** `minutes` 0: on and on. */
  function set(minutes: number) {
    clearTimeout(timer);
    at.value = minutes ? Date.now() + minutes * 60_000 : undefined;
    if (minutes) timer = setTimeout(isTime, minutes * 60_000);
  }
  /** True once, when it has come. */
  function isTime() {
    if (secondsLeft() > slackMs / 1000) return false;
    set(0);
    slept();
    return true;
  }
  const secondsLeft = () => (at.value === undefined ? Infinity : (at.value - Date.now()) / 1000);
  return { at, set, isTime, secondsLeft };
}

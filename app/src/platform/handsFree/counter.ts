import type { Reel } from "./reel";

/**
 * Tells each second how many seconds of speech were heard. Sound runs by a clock of its own, some milliseconds before or
 * behind; what was heard is told by ours.
 */
export function createCounter(tell: ((seconds: number, rate: number) => void) | undefined) {
  let steady = { now: 0, position: 0 };
  let countedAt = 0;
  return {
    count(before: number, heard: Reel, position: number, rate: number) {
      const now = Date.now();
      if (now - countedAt < 1000) return;
      countedAt = now;
      const expected = steady.position + ((now - steady.now) / 1000) * rate;
      steady = { now, position: Math.abs(expected - position) < 0.25 ? expected : position };
      tell?.(before + heard.sounded(steady.position), rate);
    },
    /** The next look counts, however soon it comes. */
    hurry: () => void (countedAt = 0),
  };
}

import { onScopeDispose, ref } from "vue";

/** Seconds until something may be asked for again. */
export function useCountdown() {
  const remaining = ref(0);
  let timer: ReturnType<typeof setInterval> | undefined;
  const stop = () => clearInterval(timer);
  onScopeDispose(stop);

  function start(seconds: number) {
    stop();
    // By the clock: a phone that sleeps stops timers, not time.
    const end = Date.now() + seconds * 1000;
    remaining.value = seconds;
    timer = setInterval(() => {
      remaining.value = Math.max(0, Math.ceil((end - Date.now()) / 1000));
      if (remaining.value === 0) stop();
    }, 1000);
  }
  return { remaining, start };
}

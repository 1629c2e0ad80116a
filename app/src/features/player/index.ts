/* What everything that plays by itself has: keys, a time to sleep, and its place on the lock screen. */
export { default as PlayerKeys } from "./PlayerKeys.vue";
export { default as SleepCountdown } from "./SleepCountdown.vue";
export { default as SleepTimerSheet } from "./SleepTimerSheet.vue";
export { useListReader } from "./useListReader";

import { ref } from "vue";
import { roomEvents } from "./events";

/** Whether her room was asked for in vain, and she has none yet or an old one. */
export const hasFailed = ref(false);
roomEvents.on("zolu-wallet", () => (hasFailed.value = false));
roomEvents.on("zolu-wallet-error", () => (hasFailed.value = true));

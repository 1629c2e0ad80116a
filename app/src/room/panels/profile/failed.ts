import { ref } from "vue";
import { roomEvents } from "../../events";

/** The room was asked for in vain. */
export const hasFailed = ref(false);
roomEvents.on("zolu-wallet", () => (hasFailed.value = false));
roomEvents.on("zolu-wallet-error", () => (hasFailed.value = true));

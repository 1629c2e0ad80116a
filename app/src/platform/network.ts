import { ref } from "vue";

/** Whether the phone has a network at all; a server may still be out of reach. */
export const online = ref(navigator.onLine);
addEventListener("online", () => (online.value = true));
addEventListener("offline", () => (online.value = false));

export const whenOnline = () =>
  new Promise<void>((resolve) =>
    online.value ? resolve() : addEventListener("online", () => resolve(), { once: true }),
  );

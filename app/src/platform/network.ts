import { ref } from "vue";

/** Whether the phone has a network at all; a server may still be out of reach. */
export const online = ref(navigator.onLine);
addEventListener("online", () => (online.value = true));
addEventListener("offline", () => (online.value = false));

export const whenOnline = () =>
  new Promise<void>((resolve) =>
    online.value ? resolve() : addEventListener("online", () => resolve(), { once: true }),
  );

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

/** Whether our server answers, whatever it says; but not a gateway that has lost it. */
export async function isReachable() {
  if (!online.value) return false;
  const asked = fetch("/", { method: "HEAD", cache: "no-store", signal: AbortSignal.timeout(5000) });
  return asked.then(
    ({ status }) => ![502, 503, 504].includes(status),
    () => false,
  );
}

/** In a tunnel a phone may have a network through which nothing comes. */
export async function whenReachable(isWanted = () => true) {
  while (isWanted() && !(await isReachable()))
    await Promise.race([online.value ? pause(3000) : whenOnline(), pause(30_000)]);
}

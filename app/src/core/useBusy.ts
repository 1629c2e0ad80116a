import { ref } from "vue";

/** One thing at a time: what is tapped while the last wish is still on its way does nothing. */
export function useBusy() {
  const busy = ref(false);
  async function busily(run: () => Promise<unknown>) {
    if (busy.value) return;
    busy.value = true;
    try {
      await run();
    } finally {
      busy.value = false;
    }
  }
  return { busy, busily };
}

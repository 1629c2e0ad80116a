import { ref, shallowRef } from "vue";
import { ApiError } from "../../core/ApiError";
import { useBusy } from "../../core/useBusy";

/** One thing at a time. What went wrong stays readable, and can be tried again where she stands. */
export function useTries() {
  const notice = ref("");
  const again = shallowRef<() => Promise<void>>();
  const { busy, busily } = useBusy();
  const go = (failed: string, run: () => Promise<unknown>): Promise<void> =>
    busily(async () => {
      try {
        await run();
        notice.value = "";
        again.value = undefined;
      } catch (error) {
        if (!(error instanceof ApiError)) throw error;
        notice.value = error.message || failed;
        again.value = () => go(failed, run);
      }
    });
  return { busy, notice, again, go };
}

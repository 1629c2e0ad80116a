import { ref } from "vue";
import { ApiError } from "./ApiError";
import { useBusy } from "./useBusy";

/** One thing at a time, and what went wrong stays readable where she tries again. */
export function useAttempt(failed = "操作失败，请重试") {
  const error = ref("");
  const { busy, busily } = useBusy();
  const attempt = (run: () => Promise<unknown>) =>
    busily(async () => {
      error.value = "";
      try {
        await run();
      } catch (failure) {
        if (!(failure instanceof ApiError)) throw failure;
        error.value = failure.message || failed;
      }
    });
  return { busy, error, attempt };
}

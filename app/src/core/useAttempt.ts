import { ref, shallowRef } from "vue";
import { sentenceOf } from "./mistakes";
import { useBusy } from "./useBusy";

/** One thing at a time, and what went wrong stays readable where she tries `again`. `failed` is for what has no words of its own. */
export function useAttempt(failed = "操作失败，请重试") {
  const error = ref("");
  const again = shallowRef<() => Promise<void>>();
  const { busy, busily } = useBusy();
  const attempt = (run: () => Promise<unknown>, otherwise = failed): Promise<void> =>
    busily(async () => {
      error.value = "";
      again.value = undefined;
      try {
        await run();
      } catch (failure) {
        error.value = sentenceOf(failure, otherwise);
        again.value = () => attempt(run, otherwise);
      }
    });
  return { busy, error, again, attempt };
}

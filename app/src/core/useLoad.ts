import { onScopeDispose, ref, shallowRef } from "vue";
import { accountNumber } from "./session";

export type LoadState = "loading" | "success" | "error";

/**
 * Asks the server and hands the answer on only while it is the newest one, its page is alive and the same
 * learner is signed in. On a further load what was shown stays until the new answer is there.
 */
export function useLoad<T>(ask: () => Promise<T>) {
  const reply = shallowRef<T>();
  const state = ref<LoadState>("loading");
  let newest = 0;
  onScopeDispose(() => newest++);

  async function load() {
    const mine = ++newest;
    const learner = accountNumber();
    const current = () => mine === newest && learner === accountNumber();
    if (!reply.value) state.value = "loading";
    try {
      const result = await ask();
      if (!current()) return;
      reply.value = result;
      state.value = "success";
    } catch (error) {
      if (!current()) return;
      state.value = reply.value ? "success" : "error";
      throw error;
    }
  }
  return { reply, state, load };
}

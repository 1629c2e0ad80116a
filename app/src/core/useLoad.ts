import { onScopeDispose, ref, watch, type MaybeRef, type Ref } from "vue";
import { removeStored } from "../platform/storage";
import { ApiError } from "./ApiError";
import { keepAnswer, keptAnswer, learnerKey } from "./kept";
import { accountNumber } from "./session";

export type LoadState = "loading" | "success" | "error";

/** Only who has signed in may see it. */
export const forLearners = "登录后就能看";

/** What a page shows of a load until its answer is there, and instead of it: `<LoadArea :of="words">`. */
export type Load = {
  state: MaybeRef<LoadState>;
  /** Why the server won't answer, as with a book that is gone: asking again can't help. `forLearners` to a visitor. */
  refusal: MaybeRef<string>;
  load: () => unknown;
};

/**
 * Asks the server and hands the answer on only while it is the newest one, its page is alive and the same
 * learner is signed in. On a further load what was shown stays until the new answer is there; when somebody else
 * signs in, it goes at once.
 *
 * Under the name `kept` the phone keeps the last answer for her until she signs out: the app's next start shows it
 * while the server is asked.
 */
export function useLoad<T>(ask: () => Promise<T>, kept = "") {
  const lastAnswer = () => (kept && accountNumber() ? keptAnswer<T>(learnerKey(kept)) : undefined);
  // Deep: a word that is marked in place shows it.
  const reply = ref(lastAnswer()) as Ref<T | undefined>;
  const state = ref<LoadState>(reply.value ? "success" : "loading");
  const refusal = ref("");
  let newest = 0;
  onScopeDispose(() => newest++);
  watch(
    accountNumber,
    (learner, before) => {
      if (kept && !learner) removeStored(learnerKey(kept, before));
      const isHersNoMore = !learner && state.value === "success";
      reply.value = lastAnswer();
      state.value = reply.value ? "success" : isHersNoMore ? "error" : "loading";
      if (isHersNoMore) refusal.value = forLearners;
      // A visitor was turned away and has signed in since, or another account takes this one's place.
      if (learner && newest && (before || refusal.value === forLearners)) return load();
    },
    { flush: "sync" },
  );

  async function load() {
    const mine = ++newest;
    const learner = accountNumber();
    refusal.value = "";
    if (!reply.value) state.value = "loading";
    try {
      const result = await ask();
      if (mine !== newest || learner !== accountNumber()) return;
      reply.value = result;
      state.value = "success";
      if (kept) keepAnswer(learnerKey(kept), result);
    } catch (error) {
      if (mine !== newest) return;
      state.value = reply.value ? "success" : "error";
      const failure = error instanceof ApiError ? error : undefined;
      refusal.value = failure?.isNeedLogin ? forLearners : failure?.isRefusal ? failure.message : "";
      if (learner === accountNumber()) throw error;
    }
  }
  return { reply, state, refusal, load };
}

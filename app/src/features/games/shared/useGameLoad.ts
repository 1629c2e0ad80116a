import { ref } from "vue";
import { ApiError } from "../../../core/ApiError";
import { noteMistake } from "../../../core/mistakes";
import { hasToken } from "../../../core/session";
import { forLearners, useLoad } from "../../../core/useLoad";
import { Hitch } from "../../../platform/hitch";
import { onShow } from "../../../platform/pages/hooks";

/** Why there is nothing to play, in words for the learner. */
export class Unplayable extends Hitch {}

/** Fetches what a game is played with. A failure stays on the screen; `failed` says what it is called there. */
export function useGameLoad<T>(ask: () => Promise<T>, failed: (error: Error) => string) {
  const { reply, state, refusal, load } = useLoad(ask);
  const failure = ref("");
  /** There is nothing to play, however often she tries. */
  const isUnplayable = ref(false);

  let wasSignedIn: boolean | undefined;
  async function open() {
    failure.value = "";
    try {
      await load();
      // Her login ended with this very question: then nothing is thrown. It opens when she comes back signed in.
      if (refusal.value) [failure.value, wasSignedIn] = [refusal.value, false];
    } catch (error) {
      isUnplayable.value = error instanceof Unplayable;
      noteMistake(error);
      if (error instanceof ApiError && error.isNeedLogin) failure.value = forLearners;
      else failure.value = isUnplayable.value ? (error as Error).message : failed(error as Error);
    }
  }
  // Whoever had to sign in first finds her game when she comes back.
  onShow(async () => {
    const isNew = wasSignedIn === undefined || (failure.value && hasToken() && !wasSignedIn);
    wasSignedIn = hasToken();
    if (isNew) await open();
  });
  return { reply, state, failure, isUnplayable, open };
}

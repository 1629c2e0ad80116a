import type { Body, Path, Reply } from "@velmo/protocol";
import { newRequestId } from "@velmo/rules";
import { apiClient } from "../apiClient";
import { ApiError } from "../ApiError";
import { createSubmitQueue } from "../submitQueue";

/** A network through which nothing comes is none. */
const timeoutMs = 8000;
type Wish = { path: Path; body: object };
const wishes = createSubmitQueue<Wish>("wishes", {
  send: async ({ path, body }) => void (await apiClient.post(path, body as never, { timeoutMs })),
});
export const startKeptCalls = wishes.start;

/**
 * A call that names the state which the learner wants, a heart for one: where no network is, it waits until there is one,
 * and `answer` says what the server will have said by then. Nothing from `answer`: this one can't wait.
 */
export const keptCall =
  <P extends Path>(path: P, answer: (body: Body<P>) => Reply<P> | undefined) =>
  async (body: Body<P>): Promise<Reply<P>> => {
    const promised = answer(body);
    if (!promised) return apiClient.post(path, body);
    if (wishes.sendable().length) await wishes.sendAll(); // an older wish mustn't come after this one
    if (!wishes.sendable().length) {
      try {
        return await apiClient.post(path, body, { timeoutMs });
      } catch (error) {
        if (!(error instanceof ApiError) || error.code >= 600) throw error;
      }
    }
    wishes.add({ path, body: body as object }, newRequestId("wish"));
    void wishes.sendAll();
    return promised;
  };

/** For calls that change a heart, and sometimes more: a score isn't known before the server has it. */
export const heartAlone = (body: { favoriteFlag?: number; actionType?: unknown }) =>
  body.favoriteFlag === undefined || body.actionType
    ? undefined
    : { favoriteFlag: body.favoriteFlag ? (1 as const) : (0 as const) };

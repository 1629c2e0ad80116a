import { newRequestId } from "@velmo/rules";

/** Tries for one wish carry one request id until it has come true: after a lost reply nothing is made twice. */
export function useRetries(kind: string) {
  const open = new Map<string, string>();
  return async function retried<T>(wish: string, ask: (requestId: string) => Promise<T>): Promise<T> {
    const requestId = open.get(wish) ?? newRequestId(kind);
    open.set(wish, requestId);
    const reply = await ask(requestId);
    open.delete(wish);
    return reply;
  };
}

import { newRequestId } from "@velmo/rules";
import { accountNumber } from "./session";

const open = new Map<string, string>();

/**
 * Tries for one wish carry one request id until it has come true: after a lost reply nothing is made twice, also when
 * the learner has closed and opened the sheet meanwhile. `wish` names all that makes it another one.
 */
export function useRetries(kind: string) {
  return async function retried<T>(wish: string, ask: (requestId: string) => Promise<T>): Promise<T> {
    const key = [accountNumber(), kind, wish].join();
    const requestId = open.get(key) ?? newRequestId(kind);
    open.set(key, requestId);
    const reply = await ask(requestId);
    open.delete(key);
    return reply;
  };
}

import type { Body, Path, Reply } from "@velmo/protocol";
import { apiClient } from "../apiClient";
import { orKept } from "../keptReplies";

/** The body may be left out where nothing in it is needed. */
type Asked<P extends Path> = object extends Body<P> ? [body?: Body<P>] : [body: Body<P>];

/** A call by its name: `getMyBooks({ isSys: 0 })`. The path gives body and reply their types. */
export const callTo =
  <P extends Path>(path: P, timeoutMs?: number) =>
  (...[body]: Asked<P>): Promise<Reply<P>> =>
    apiClient.post(path, body ?? ({} as Body<P>), { timeoutMs });

/** The same for what she may want to see again without a network: the phone keeps the last answers. */
export const seenCall =
  <P extends Path>(path: P, timeoutMs?: number) =>
  (...[body]: Asked<P>): Promise<Reply<P>> =>
    orKept(path, body, () => apiClient.post(path, body ?? ({} as Body<P>), { timeoutMs }));

/** The same where the path names what it is about: `getSession(id)`, `sendHint(id, { … })`. */
export const callAbout =
  <P extends Path>(path: P, timeoutMs?: number) =>
  (id: string, ...[body]: Asked<P>): Promise<Reply<P>> =>
    apiClient.post(path, body ?? ({} as Body<P>), { id, timeoutMs });

/** The same for what is only looked at. */
export const lookAt =
  <P extends Path>(path: P) =>
  (id: string): Promise<Reply<P>> =>
    apiClient.get(path, { id });

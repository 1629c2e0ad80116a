import { saysRefusal } from "@velmo/rules";
import { ref, watch } from "vue";
import { readStored, removeStored, storedKeys, writeStored } from "../platform/storage";
import { ApiError } from "./ApiError";
import { learnerKey } from "./kept";
import { accessToken, accountNumber, hasToken } from "./session";
import { reportFailure } from "./showMessageToast";

/** No answer (-1), an HTTP failure, a server error (5000) and a missing login (9666) pass; a refusal stays one. */
const isFinal = (error: unknown) =>
  error instanceof ApiError && error.code >= 600 && error.code !== 5000 && !error.isNeedLogin;

/**
 * The phone may hold an older app than the server, which doesn't understand it. What such a "no" meets is kept until a
 * newer app has asked again.
 */
/** Another one after each change of the app. */
const edition = import.meta.url;
const triedBy = (key: string) => `refused:${key}`;
function isForNewer(key: string, error: unknown) {
  if (!(error instanceof ApiError && saysRefusal(error.message, "unknownCall", "wrongMethod", "wrongRequest")))
    return false;
  const tried = readStored<string>(triedBy(key)) ?? edition;
  writeStored(triedBy(key), tried);
  return tried === edition;
}

/** A server that comes back has the answers soon, and a class of phones doesn't storm it. */
const longestRetryMs = 20_000;

type Courier<T> = {
  send: (what: T, key: string) => Promise<void>;
  /** The server has said no, and the learner has been told. */
  refused?: (what: T, key: string) => void;
};

/**
 * What a learner has done and the server must hear of, in the order in which she did it: through a lost network, a
 * reload, an expired token. Each thing is sent until there is an answer, so it needs a request id of its own.
 */
export function createSubmitQueue<T extends object>(name: string, { send, refused }: Courier<T>) {
  /**
   * By storage key. Each lies under a key of its own, so that two open tabs can't overwrite each other's; the copy in
   * memory is for a browser that stores nothing.
   */
  const waiting = new Map<string, T>();
  /** By it those who show what is waiting hear of each change. */
  const changes = ref(0);
  const shelf = () => `${learnerKey(name)}:`;

  function mine(): [string, T][] {
    for (const key of storedKeys(shelf())) {
      const stored = readStored<T>(key);
      if (stored && !waiting.has(key)) waiting.set(key, stored);
    }
    return [...waiting].filter(([key]) => key.startsWith(shelf())).sort(([a], [b]) => (a < b ? -1 : 1));
  }

  let newest = 0;
  /** Keeps it until the server has it, and answers with its key. The learner goes on at once. */
  function add(what: T, requestId: string) {
    newest = Math.max(Date.now(), newest + 1);
    const key = `${shelf()}${newest}-${requestId}`;
    waiting.set(key, what);
    writeStored(key, what);
    changes.value++;
    return key;
  }

  const untilReload = new Set<string>();
  let sending: Promise<void> | undefined;
  let retry: ReturnType<typeof setTimeout> | undefined;
  let retryMs = 0;

  /** Done when the server has everything, or can't be reached now. */
  const sendAll = (): Promise<void> => (sending ??= processAll());

  async function processAll() {
    clearTimeout(retry);
    await Promise.resolve(); // so that `sending` is set before it is taken back below
    const postponed = new Set<string>();
    for (;;) {
      const next = hasToken() ? mine().find(([key]) => !postponed.has(key) && !untilReload.has(key)) : undefined;
      if (!next) break;
      const [key, what] = next;
      try {
        await send(what, key);
      } catch (error) {
        if (isForNewer(key, error)) {
          untilReload.add(key);
          continue;
        }
        if (!isFinal(error)) {
          postponed.add(key);
          // A server that stumbles over one thing may still take the others.
          if (error instanceof ApiError && error.code === 5000) continue;
          if (!(error instanceof ApiError)) console.error(error);
          break;
        }
        reportFailure(error);
        refused?.(what, key);
      }
      waiting.delete(key);
      removeStored(key);
      removeStored(triedBy(key));
      changes.value++;
    }
    retryMs = postponed.size > 0 ? Math.min(longestRetryMs, Math.max(2_000, retryMs * 2)) : 0;
    if (postponed.size > 0) retry = setTimeout(() => void sendAll(), retryMs);
    sending = undefined;
  }

  /** What a former visit left unsent goes out now, and whenever there is a network or a login again. */
  function start() {
    addEventListener("online", () => void sendAll());
    watch([accountNumber, accessToken], () => void sendAll(), { immediate: true });
  }
  /** What the server hasn't got yet of this learner's, the oldest first. */
  function unsent() {
    void changes.value;
    return mine().map(([, what]) => what);
  }
  /** Without those that wait for a newer app. */
  function sendable() {
    void changes.value;
    return mine()
      .filter(([key]) => !untilReload.has(key))
      .map(([, what]) => what);
  }
  return { add, sendAll, unsent, sendable, start };
}

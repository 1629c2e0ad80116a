import { watch } from "vue";
import { online } from "../platform/network";
import { ApiError } from "./ApiError";
import { accountNumber } from "./session";

/*
 * What the server has answered, for a time without a network. It lies in the browser's store for replies, which only a
 * secure address has; elsewhere nothing is kept. Each learner has a box of her own, and it goes when she signs out.
 */
const boxOf = (learner: string) => `answers ${learner || "guest"}`;
/** An hour of listening asks for hundreds of words and their meanings. */
const most = 1000;
/** In a tunnel a phone may have a network through which nothing comes. */
const patienceMs = 8000;

const open = (learner: string) => globalThis.caches?.open(boxOf(learner)).catch(() => undefined);
const addressOf = (path: string, body: unknown) => `/kept${path}?${encodeURIComponent(JSON.stringify(body ?? {}))}`;

const fromBefore = new WeakSet<object>();
/** Whether the phone has answered in the server's place: what she has done since then isn't in it. */
export const isFromBefore = (reply: object) => fromBefore.has(reply);

let newKept = 0;
async function keep(learner: string, address: string, reply: unknown) {
  const box = await open(learner);
  if (!box) return;
  await box.put(address, Response.json(reply));
  if (newKept++ % 50) return;
  const all = await box.keys(); // the oldest first
  await Promise.all(all.slice(0, Math.max(0, all.length - most)).map((old) => box.delete(old)));
}

/** What another answer told as well: a purchase says how the room is now. */
export const keepReply = (path: string, body: unknown, reply: unknown) =>
  keep(accountNumber(), addressOf(path, body), reply).catch(() => undefined);

/** What the server said to a question the last time. */
export async function keptReply<T>(path: string, body: unknown, learner = accountNumber()) {
  return (await (await (await open(learner))?.match(addressOf(path, body)))?.json()) as T | undefined;
}

/**
 * The server's answer; and when it can't be reached, what it said to the same question the last time. `otherwise` puts
 * together what the phone knows from other answers.
 */
export async function orKept<T>(
  path: string,
  body: unknown,
  ask: () => Promise<T>,
  otherwise?: () => Promise<T | undefined>,
): Promise<T> {
  const learner = accountNumber();
  const address = addressOf(path, body);
  async function kept() {
    const reply = (await keptReply<T>(path, body, learner)) ?? (await otherwise?.());
    if (reply && typeof reply === "object") fromBefore.add(reply);
    return reply;
  }
  const answer = ask();
  answer.then((reply) => keep(learner, address, reply)).catch(() => undefined); // also one that comes late
  const told = answer.then(
    (reply) => ({ reply }),
    (error: unknown) => {
      // A gateway whose server starts anew answers in its place.
      if (!(error instanceof ApiError && (error.code < 600 || error.code === 5000))) throw error;
    },
  );
  const patience = new Promise<void>((resolve) => setTimeout(resolve, online.value ? patienceMs : 0));
  const first = await Promise.race([told, patience]);
  return first ? first.reply : ((await kept()) ?? answer);
}

/** Once she signs out nothing of hers stays on the phone. */
export const forgetWithLogin = () =>
  watch(accountNumber, (now, before) => {
    if (!now && before) void globalThis.caches?.delete(boxOf(before)).catch(() => false);
  });

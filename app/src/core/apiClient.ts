import type { Body, Path, Reply, status as Statuses } from "@velmo/protocol";
import { saysRefusal } from "@velmo/rules";
import { showToast } from "../platform/dialogs";
import { ApiError, NEED_LOGIN_ERROR } from "./ApiError";
import { accessToken, accountNumber, clearToken, refreshToken, saveToken, takeNewerToken } from "./session";
import { buildRequestHeaders } from "./buildRequestHeaders";
import { ways } from "./ways";

type ApiEnvelope<R> = { status: number; datas: R; message?: string };
type Options = {
  timeoutMs?: number;
  /** Goes out as from a visitor. */
  ignoreToken?: boolean;
  /** What stands for `:id` in the path. */
  id?: string;
};

// Importing the value would bring every call's schema into the first load; the type keeps both the same.
const status: typeof Statuses = {
  ok: 1001,
  tokenExpired: 9104,
  refreshInvalid: 9105,
  loginNeeded: 9666,
  refused: 4000,
  failed: 5000,
};

/** How the server refuses an app that is older than itself, or signs with another salt. */
const isForgotten = (message = "") => saysRefusal(message, "unknownCall", "wrongMethod", "wrongRequest");

const unreached = (cause: unknown) => {
  throw new ApiError(-1, "网络异常❌︎", cause);
};

/** Sends `text` as it stands; it is what was signed. Without one it is a GET. */
async function send<R>(
  path: string,
  text: string,
  token: string,
  timeoutMs = 60_000,
  more?: Record<string, string>,
): Promise<ApiEnvelope<R>> {
  const headers = { ...buildRequestHeaders(text, token), ...more };
  const answer = await fetch(path, {
    method: text ? "POST" : "GET",
    headers,
    body: text || undefined,
    signal: AbortSignal.timeout(timeoutMs),
  }).catch(unreached);
  const body = await answer.text().catch(unreached);
  try {
    const envelope = JSON.parse(answer.headers.get("encryt") === "1" ? await decrypted(body) : body) as ApiEnvelope<R>;
    if (envelope.status === status.refused && isForgotten(envelope.message)) void ways.lookForNewer();
    if (typeof envelope.status === "number") return envelope;
  } catch {
    // A gateway or a hotel's login page has answered in the server's place.
  }
  throw new ApiError(answer.status, "系统异常❌︎");
}

const decrypted = async (body: string) => (await import("./decryptReply")).decryptReply(body);

/** The one question for a new token that is on its way. */
let renewing: { expired: string; answer: Promise<string | undefined> } | undefined;

/** A new access token for one that has expired; nothing when the learner has to sign in again. */
function renewedToken(expired: string): Promise<string | undefined> {
  if (renewing?.expired !== expired) {
    const answer = oneTabAtATime(() => refreshAccessToken(expired)).finally(() => {
      if (renewing?.answer === answer) renewing = undefined;
    });
    renewing = { expired, answer };
  }
  return renewing.answer;
}

/**
 * Each new token ends the one before, so two tabs that ask together would sign her out. Nobody waits for long: a phone may
 * have put the other tab to sleep.
 */
async function oneTabAtATime<T>(ask: () => Promise<T>): Promise<T> {
  if (!navigator.locks) return ask();
  const turn = new AbortController();
  const patience = setTimeout(() => turn.abort(), 5000);
  const asked = navigator.locks.request("new token", { signal: turn.signal }, () => {
    clearTimeout(patience);
    return ask();
  });
  return asked.catch((error: unknown) => (turn.signal.aborted ? ask() : Promise.reject(error)));
}

async function refreshAccessToken(expired: string) {
  const newer = takeNewerToken();
  if (newer !== expired) return newer || undefined;
  const refresh = refreshToken();
  if (!refresh) return undefined;
  const learner = accountNumber();
  const path: Path = "/kq/seed/user/refreshtoken";
  const reply = await send<Reply<typeof path>>(path, JSON.stringify({ refreshToken: refresh }), expired);
  if (reply.status === status.ok) {
    // She may have signed out, or somebody else in, while the question was on its way.
    if (accessToken() === expired) saveToken({ accessToken: reply.datas.accessToken, refreshToken: refresh }, learner);
    return reply.datas.accessToken;
  }
  if (([status.tokenExpired, status.refreshInvalid, status.loginNeeded] as number[]).includes(reply.status))
    return undefined;
  throw new ApiError(reply.status, reply.message);
}

/** Ends the session of the token that was refused, and of no other. */
async function askForLogin(refused: string): Promise<never> {
  if (accessToken() === refused) {
    clearToken();
    // Whoever looks after a sub-account may have switched it off.
    if (refused) showToast("登录已失效，请重新登录");
    await ways.signIn();
  }
  throw NEED_LOGIN_ERROR;
}

function post<P extends Path>(path: P, body: Body<P>, options?: Options): Promise<Reply<P>> {
  const versioned = /\/kq\/(seed\/word|wordreview)\//.test(path);
  return ask(path, JSON.stringify(versioned ? { ...(body as object), mainBookVersion: 1 } : body), options);
}
const get = <P extends Path>(path: P, options?: Options) => ask(path, "", options);

async function ask<P extends Path>(
  path: P,
  text: string,
  { timeoutMs, ignoreToken, id = "" }: Options = {},
): Promise<Reply<P>> {
  const address = path.replace(":id", encodeURIComponent(id));
  const learner = accountNumber();
  let token = ignoreToken ? "" : accessToken();
  let reply = await send<Reply<P>>(address, text, token, timeoutMs);

  if (reply.status === status.tokenExpired) {
    const gone = () => accountNumber() !== learner;
    if (gone()) throw NEED_LOGIN_ERROR;
    // Another call may have brought the new token while this one was on its way.
    const newer = accessToken() !== token ? accessToken() : await renewedToken(token);
    if (!newer) return askForLogin(token);
    if (gone()) throw NEED_LOGIN_ERROR;
    token = newer;
    reply = await send<Reply<P>>(address, text, token, timeoutMs);
  }
  if (reply.status === status.ok) return reply.datas;
  if (reply.status === status.loginNeeded || reply.status === status.tokenExpired) return askForLogin(token);
  throw new ApiError(reply.status, reply.message);
}

type QuietOptions = {
  timeoutMs: number;
  /** Goes out as from a visitor without one. */ token?: string;
  headers?: Record<string, string>;
};

/** For what runs beside the learner: an expired token or a missing login fails like everything else, and she sees nothing of it. */
export async function askQuietly<P extends Path>(
  path: P,
  body: Body<P>,
  { timeoutMs, token = "", headers }: QuietOptions,
): Promise<Reply<P>> {
  const reply = await send<Reply<P>>(path, JSON.stringify(body), token, timeoutMs, headers);
  if (reply.status !== status.ok) throw new ApiError(reply.status, reply.message);
  return reply.datas;
}

/** The one way to the study server. The path gives body and reply their types. */
export const apiClient = { post, get };

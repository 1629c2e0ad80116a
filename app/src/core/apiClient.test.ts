/*
 * Runs the real client against a faked server, mostly to pin down what happens when a token is
 * refused. `signedIn` sets up the browser, the modules and Ann's session; each test then gives the
 * server's answers and looks at the requests in `sent`, the pages in `opened` and the token that
 * is left.
 */
import { md5 } from "@noble/hashes/legacy.js";
import { bytesToHex, utf8ToBytes } from "@noble/hashes/utils.js";
import { beforeEach, expect, test, vi } from "vitest";
import { ok, testBrowser } from "./testBrowser";

const info = "/kq/seed/user/info";
const refresh = "/kq/seed/user/refreshtoken";
const opened: string[] = [];

/** Ann is signed in with the token "old"; the server answers as the test says. */
async function signedIn(answer: Parameters<typeof testBrowser>[0]) {
  const browser = testBrowser(answer);
  // `doMock` reaches only imports that come after it, so the client and its companions are
  // imported below and not at the top.
  vi.doMock("../platform/pages/stack", () => ({
    pages: [],
    getCurrentPage: () => ({ path: opened.at(-1) }),
    navigateTo: (url: string) => void opened.push(url),
  }));
  const { apiClient } = await import("./apiClient");
  (await import("./ways")).setWays((await import("./signedIn")).pageWays);
  const session = await import("./session");
  session.saveToken({ accessToken: "old", refreshToken: "r" }, "ann");
  return { ...browser, apiClient, session };
}

beforeEach(() => {
  // Fresh modules for each test, because the client keeps a renewal that is under way in a module
  // variable.
  vi.resetModules();
  opened.splice(0);
});

test("the signature covers the very text that is sent", async () => {
  const { apiClient, sent } = await signedIn(() => ok());
  await apiClient.post("/kq/seed/word/searchword/v2", { word: "书 “apple”" });
  const { text, headers } = sent[0]!;
  expect(JSON.parse(text)).toEqual({ word: "书 “apple”", mainBookVersion: 1 });
  // The signed text holds the body exactly as sent, with the `mainBookVersion` that `post` adds
  // for word paths. The signature is the middle 16 of the 32 hex digits.
  const signed = `v3lm0w0rdl3arn5duck${text}${headers.timestamp}${headers.appId}194${headers.uId}`;
  expect(headers.sign).toBe(bytesToHex(md5(utf8ToBytes(signed))).slice(8, 24));
});

test("calls that meet an expired token together ask for one new token and go out again with it", async () => {
  const { apiClient, sent, session } = await signedIn((path, _, { kqkey }) =>
    path === refresh ? ok({ accessToken: "new" }) : kqkey === "new" ? ok({ nickname: "Ann" }) : { status: 9104 },
  );
  // All three are refused with "old" and share one renewal, so seven requests go out: three calls,
  // one refresh and three repeats.
  const replies = await Promise.all([1, 2, 3].map(() => apiClient.post(info, {})));
  expect(replies).toEqual(Array(3).fill({ nickname: "Ann" }));
  expect(sent.filter(({ path }) => path === refresh)).toHaveLength(1);
  expect(session.accessToken()).toBe("new");
});

test("what another tab has renewed while this one waited for its turn is taken", async () => {
  const { apiClient, sent, stored } = await signedIn((_, __, { kqkey }) => (kqkey === "new" ? ok() : { status: 9104 }));
  vi.stubGlobal("navigator", {
    ...navigator,
    locks: {
      // The other tab's token is stored just before the turn comes. `refreshAccessToken` looks
      // there first, finds "new" in place of "old" and sends no refresh.
      request: async (_: string, __: unknown, ask: () => Promise<unknown>) => {
        stored.set("kToken.token", JSON.stringify({ accessToken: "new", refreshToken: "r", userNo: "ann" }));
        return ask();
      },
    },
  });
  await apiClient.post(info, {});
  expect(sent.map(({ path }) => path)).toEqual([info, info]);
});

test.each([
  ["the refresh is refused", (path: string) => (path === refresh ? { status: 9105 } : { status: 9104 })],
  [
    "the new token is refused too",
    (path: string) => (path === refresh ? ok({ accessToken: "new" }) : { status: 9104 }),
  ],
  ["a login is asked for", () => ({ status: 9666 })],
])("when %s, the learner signs in again", async (_, answer) => {
  const { apiClient, session, sent } = await signedIn(answer);
  await expect(apiClient.post(info, {})).rejects.toMatchObject({ code: 9666 });
  expect(session.hasToken()).toBe(false);
  expect(opened).toEqual(["/pages/login/login"]);
  // A refused refresh takes two requests, a refused new token three and a demand for login one.
  // More would mean that the client renews or repeats again and again.
  expect(sent.length).toBeLessThanOrEqual(3);
});

test("a late refusal signs out nobody who has come since", async () => {
  let answerLate: (reply: unknown) => void = () => {};
  const { apiClient, session } = await signedIn(() => new Promise((resolve) => (answerLate = resolve)));
  // The two refusals stop at different places: 9666 reaches `askForLogin`, which finds that "old"
  // is no longer the current token, while 9104 ends before any refresh because the account has
  // changed.
  for (const status of [9666, 9104]) {
    session.saveToken({ accessToken: "old", refreshToken: "r" }, "ann");
    const late = apiClient.post(info, {});
    session.saveToken({ accessToken: "ben's", refreshToken: "b" }, "ben");
    answerLate({ status });
    await expect(late).rejects.toMatchObject({ code: 9666 });
    expect(session.accessToken()).toBe("ben's");
  }
  expect(opened).toEqual([]);
});

test("a refresh that finds no network signs nobody out", async () => {
  const { apiClient, session } = await signedIn((path) => {
    // The failed refresh rejects instead of giving no token, so the call never gets to
    // `askForLogin` and the session stays.
    if (path === refresh) throw new TypeError("offline");
    return { status: 9104 };
  });
  await expect(apiClient.post(info, {})).rejects.toMatchObject({ code: -1, message: "网络异常❌︎" });
  expect(session.accessToken()).toBe("old");
});

// Even with 200 the HTML can't be parsed as an envelope, so the HTTP status becomes the error's
// code.
test.each([502, 200])("a page that answers in the server's place with %i is a failure", async (status) => {
  const { apiClient } = await signedIn(() => new Response("<h1>Welcome to our hotel</h1>", { status }));
  await expect(apiClient.post(info, {})).rejects.toMatchObject({ code: status, message: "系统异常❌︎" });
});

test("an encrypted reply is read", async () => {
  // {"status":1001,"datas":{"nickname":"小安"}}
  const body = "HTaaTGWHQ9BzjXHxk7W7A9/uWVsiNMh7omfUyXRguuVZmOHUi4YhZzhZy+BFwKhz";
  const { apiClient } = await signedIn(() => new Response(body, { headers: { encryt: "1" } }));
  expect(await apiClient.post(info, {})).toEqual({ nickname: "小安" });
});

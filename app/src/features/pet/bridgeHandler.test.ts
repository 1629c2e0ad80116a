/*
 * Drives the pet room's handler through a fake browser and checks which wishes reach the server,
 * which are answered in place and which are refused. The variables below are the server's state:
 * it reads them at each request, so a test may change them while its tab is open. `openTab` loads
 * the handler afresh and returns it together with the browser's record of requests.
 */
import { beforeEach, describe, expect, test, vi } from "vitest";
import { ok, testBrowser } from "../../core/testBrowser";

let chatIsOpen = true;
let told: object | undefined;
let catalogue: { products: never[] } | undefined;
const copied: string[] = [];

beforeEach(() => {
  // The imports inside `openTab` then load anew, so nothing a module keeps passes into the next
  // test.
  vi.resetModules();
  [chatIsOpen, catalogue, told] = [true, { products: [] }, undefined];
  // Emptied in place, because the clipboard stub pushes into this very array.
  copied.length = 0;
});

async function openTab(isSignedIn = true) {
  const browser = testBrowser((path) => {
    if (path.endsWith("/status/v2")) return ok(chatIsOpen);
    return path.endsWith("/catalog")
      ? ok({ guest: true, ...catalogue })
      : ok({ asked: path.split("/").at(-1), knows: told });
  });
  const setUp = { accessToken: "a", refreshToken: "r", userNo: "7" };
  if (isSignedIn) localStorage.setItem("kToken.token", JSON.stringify(setUp));
  vi.stubGlobal("navigator", { clipboard: { writeText: async (text: string) => void copied.push(text) } });
  vi.stubGlobal("location", { origin: "https://velmo.example", search: "", hash: "" });
  // Imported after the reset, as the handler is; its chat reads a store, which needs an active
  // pinia.
  const { createPinia, setActivePinia } = await import("pinia");
  setActivePinia(createPinia());
  const { createPetBridgeHandler } = await import("./bridgeHandler");
  return { ...createPetBridgeHandler(), ...browser };
}

describe("a visitor", () => {
  test("sees the shop in place of a room, and may not do more", async () => {
    const { handle } = await openTab(false);
    expect(await handle("room", {}, "1")).toMatchObject({ guest: true });
    await expect(handle("purchase", {}, "2")).rejects.toThrow("登录Velmo单词后就可以使用啦");
    // Chat is open here, so this gets past that check and fails for want of a token, before any
    // recording.
    await expect(handle("listen", {}, "3")).rejects.toThrow("登录Velmo单词后就可以使用啦");
  });
});

test("what is the server's goes there as it came, and nothing else does", async () => {
  const { handle, sent } = await openTab();
  expect(await handle("plant", { plot: 2 }, "1")).toEqual({ asked: "plant" });
  expect(sent.at(-1)).toMatchObject({ path: "/kq/seed/zolu/plant", body: { plot: 2 } });
  // Every object inherits "constructor", so the handler has to look for own keys only.
  for (const action of ["transcribe", "constructor", "../user/info"])
    await expect(handle(action, {}, "2")).rejects.toThrow("未知的小屋操作");
  expect(sent).toHaveLength(1);
});

test("two who look into the shop at once ask the server once", async () => {
  const { handle, sent } = await openTab();
  // The second call comes while the first is pending and shares its promise.
  await Promise.all([handle("catalog", {}, "1"), handle("catalog", {}, "2")]);
  expect(sent).toHaveLength(1);
});

test("he talks about the words that the home shows, and only when he may talk at all", async () => {
  const { handle, sent, cancel } = await openTab();
  await handle("chat", { text: "你好" }, "1");
  expect(sent.at(-1)!.body).toMatchObject({ text: "你好", mainBookVersion: 1, curBook: true });
  chatIsOpen = false;
  // The first chat left a kept "open"; without this the second would still go through.
  cancel(); // she has left the tab and comes back
  await expect(handle("chat", { text: "你好" }, "2")).rejects.toThrow("聊聊暂未开放");
});

test("he knows what she told him, until she signs out", async () => {
  const { handle, sent } = await openTab();
  told = { herName: "小雨" };
  const askAgain = async () => {
    await handle("chat", { text: "我叫什么？" }, "1");
    return (sent.at(-1)!.body as { knows: object }).knows;
  };
  // The request goes out before its reply is stored, so only the second one carries the name.
  expect(await askAgain()).toEqual({});
  expect(await askAgain()).toEqual({ herName: "小雨" });
  const { clearToken, saveToken } = await import("../../core/session");
  clearToken();
  saveToken({ accessToken: "b", refreshToken: "r" }, "7");
  expect(await askAgain()).toEqual({});
});

// A code to copy has 6 letters or digits, or 16 hex digits; an invitation takes only the 6, in
// capitals. `undefined` means refused, with nothing copied.
test.each([
  ["copy-friend-code", "abc123", "abc123"],
  ["copy-friend-code", "0123456789abcdef", "0123456789abcdef"],
  ["copy-friend-code", "abcdefg", undefined],
  ["copy-friend-invite", "abc123", "https://velmo.example/zolu-invite/index.html?code=ABC123"],
  ["copy-friend-invite", "0123456789abcdef", undefined],
])("%s of %s", async (action, code, text) => {
  const { handle } = await openTab();
  const done = handle(action, { code }, "1");
  if (text) await done;
  else await expect(done).rejects.toThrow("好友码尚未同步");
  expect(copied).toEqual(text ? [text] : []);
});

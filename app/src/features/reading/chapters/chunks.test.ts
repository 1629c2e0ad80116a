/*
 * Checks how the pieces of a chapter are loaded around the opened one: order, shared requests,
 * failures, reading ahead and refused lists. Each test works on its own `createChunks` with a fake
 * fetch, and reads the loaded passage ids as one string such as "abc".
 */
import { expect, test, vi } from "vitest";
import { createChunks } from "./chunks";

const piece = (passageId: string, more: object = {}, ids = ["a", "b", "c"]) => ({
  accountId: "ann",
  chunks: ids.map((id, at) => ({ passageId: id, sentenceCount: 1, pages: [at + 1, at + 1] as [number, number] })),
  book: { bookId: "x", versionId: "x:1", articleId: "x-1", passageId, title: "", coverUrl: "", ...more },
});
/**
 * Opens at "b" of a, b, c. `replies` is looked up at each fetch, so an entry deleted later makes
 * that piece arrive normally.
 */
function opened(replies: Record<string, () => ReturnType<typeof piece>> = {}) {
  const fetch = vi.fn(async (id: string) => (replies[id] ?? (() => piece(id)))());
  const chunks = createChunks(fetch);
  chunks.start(piece("b"));
  return { ...chunks, fetch, ids: () => chunks.loaded.value.map(({ book }) => book.passageId).join("") };
}

test("neighbours come on both sides, each asked for once", async () => {
  const { load, ids, fetch, hasNext, hasPrevious } = opened();
  const both = [load("next"), load("next")];
  // Only one request runs at a time: a second "next" shares its promise, while "previous" is
  // turned away without a fetch.
  expect(await load("previous")).toBe(false);
  expect(await Promise.all(both)).toEqual([true, true]);
  expect([ids(), hasNext.value, hasPrevious.value]).toEqual(["bc", false, true]);
  expect(await load("previous")).toBe(true);
  expect(ids()).toBe("abc");
  expect(fetch).toHaveBeenCalledTimes(2);
});

test.each([
  ["is lost", () => Promise.reject(new Error("no network")) as never],
  ["is of another edition", () => piece("c", { versionId: "x:2" })],
  ["is another one", () => piece("a")],
  ["is somebody else's", () => ({ ...piece("c"), accountId: "bob" })],
])("a piece that %s leaves the text, and comes when she insists", async (_, reply) => {
  const warned = vi.spyOn(console, "warn").mockImplementation(() => undefined);
  const replies: Record<string, () => ReturnType<typeof piece>> = { c: reply };
  const { load, keepAround, ids, fetch, failed } = opened(replies);
  // The failure of "c" ends only the forward loop; "a" is still fetched.
  await keepAround(2);
  expect([ids(), failed.next]).toEqual(["ab", true]);
  const asked = fetch.mock.calls.length;
  expect(await load("next")).toBe(false);
  expect(fetch).toHaveBeenCalledTimes(asked);
  delete replies.c;
  expect(await load("next", true)).toBe(true);
  expect(ids()).toBe("abc");
  warned.mockRestore();
});

test("what lies around her page is there before she turns to it, and no more", async () => {
  const { keepAround, ids, isWhole, start } = opened();
  const long = Array.from("abcdefgh");
  start(piece("d", {}, long));
  await keepAround(4);
  // From page 4 it loads forward until the end lies past page 5, at "f", and back until the start
  // lies before page 3, at "b". Page 7 belongs to "g", which isn't loaded yet.
  expect([ids(), isWhole(5), isWhole(7)]).toEqual(["bcdef", true, false]);
  await keepAround(6);
  expect(ids()).toBe("bcdefgh");
});

test("pieces that can't fit together are refused", () => {
  const { start } = createChunks(async (id) => piece(id));
  // In turn: the opened piece isn't listed, an id occurs twice, an id is empty.
  for (const ids of [
    ["a", "c"],
    ["b", "b"],
    ["", "b"],
  ])
    expect(() => start(piece("b", {}, ids))).toThrow();
  // An empty list is accepted; the piece then stands alone.
  start(piece("b", {}, []));
});

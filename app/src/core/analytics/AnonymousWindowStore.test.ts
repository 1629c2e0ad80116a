/*
 * Checks who gets a visitor's window and when its events are given up. storeAt keeps the windows,
 * the clock and the discarded owners in an object that the test can read and change.
 */
import { expect, test } from "vitest";
import { AnonymousWindowStore, type AnonymousWindow } from "./AnonymousWindowStore";

function storeAt(world: { now: number; kept: AnonymousWindow[]; gone: string[] }) {
  return new AnonymousWindowStore({
    load: () => structuredClone(world.kept),
    save: (windows) => (world.kept = structuredClone(windows)),
    discard: (owner, reason) => world.gone.push(`${owner} ${reason}`),
    now: () => world.now,
  });
}
const answer = (id: number, ttlMillis = 1000) => ({ anonymousId: String(id), token: `t${id}`, ttlMillis });
const ids = (windows: AnonymousWindow[]) => windows.map((window) => window.anonymousId);

test("a visitor's window goes to the learner who signs in first, and never to the next one", () => {
  const store = storeAt({ now: 0, kept: [], gone: [] });
  store.add(answer(1));
  expect(store.current()?.anonymousId).toBe("1");
  expect(ids(store.forLogin("ann"))).toEqual(["1"]);
  expect(store.current()).toBeUndefined();
  store.add(answer(2));
  expect(ids(store.forLogin("bob"))).toEqual(["2"]);
  // Ann still gets window 1 after bob's login, and not window 2: a claim lasts and is not shared.
  expect(ids(store.forLogin("ann"))).toEqual(["1"]);
});

test("a window that has expired, or is one too many, gives up its events", () => {
  const world = { now: 0, kept: [], gone: [] as string[] };
  const store = storeAt(world);
  // Window n lives n seconds. The ninth is one too many and costs the first its place; at 3000 the
  // second and third have expired, the third exactly on its limit, and the fourth is current.
  for (let id = 1; id <= 9; id++) store.add(answer(id, id * 1000));
  expect(world.gone).toEqual(["anon:1 ANONYMOUS_CAPACITY"]);
  world.now = 3000;
  expect(store.current()?.anonymousId).toBe("4");
  expect(world.gone.slice(1)).toEqual(["anon:2 ANONYMOUS_EXPIRED", "anon:3 ANONYMOUS_EXPIRED"]);
});

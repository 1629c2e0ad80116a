/*
 * Drives the arbiter with a clock that the tests move by hand, so that a minute's rest takes no
 * time. Each test starts within a fresh visit.
 */
import { beforeEach, expect, test } from "vitest";
import { HomePopupArbiter } from "./HomePopupArbiter";

let now = 0;
let arbiter: HomePopupArbiter;
beforeEach(() => {
  now = 1000;
  arbiter = new HomePopupArbiter(() => now);
  arbiter.beginVisit();
});
const shows = (id: string) => {
  const got = arbiter.acquire(id);
  // Called even after a refusal, which changes nothing, since the arbiter listens to the owner
  // alone.
  arbiter.displayed(id);
  return got;
};

test("one thing a visit, and a minute's rest between two", () => {
  expect(shows("ad")).toBe(true);
  expect(shows("card"), "while the first is open").toBe(false);
  arbiter.release("ad");
  // Longer than the rest of 60 000, so the visit alone can be what refuses.
  now += 61_000;
  expect(shows("card"), "in the same visit").toBe(false);
  arbiter.beginVisit();
  expect(shows("card")).toBe(true);
  arbiter.release("card");
  arbiter.beginVisit();
  expect(shows("ad"), "too soon").toBe(false);
  // Exactly the rest: the moment it ends counts as over.
  now += 60_000;
  expect(shows("ad")).toBe(true);
});

test("nothing comes over a dialog, nor right after it", () => {
  arbiter.setBlocked(true);
  expect(arbiter.canOpen()).toBe(false);
  arbiter.setBlocked(false);
  arbiter.defer();
  expect(arbiter.canOpen()).toBe(false);
  now += 60_000;
  expect(arbiter.canOpen()).toBe(true);
});

test("what was given up before it was seen leaves the turn to the next", () => {
  arbiter.acquire("wish");
  arbiter.abandon("wish");
  expect(shows("ad")).toBe(true);
});

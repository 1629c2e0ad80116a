/*
 * Checks how events wait, leave in batches and are settled, with a queue that runs wholly in
 * memory. queueWith gives each test its own `world`: the stored record, a clock that moves only
 * when the test sets it, and a log of what was sent. The tests enqueue and flush, then read the
 * queue's answers or that world.
 */
import type { AnalyticsEvent, BatchAnswer } from "@velmo/protocol";
import { expect, test } from "vitest";
import { AnalyticsQueue, type QueueRecord } from "./AnalyticsQueue";

/**
 * An id is enough, as the queue reads nothing else of an event.
 */
const event = (eventId: string) => ({ eventId }) as AnalyticsEvent;
const accepted = (events: AnalyticsEvent[]): BatchAnswer => ({
  results: events.map(({ eventId }) => ({ eventId, status: "ACCEPTED" })),
});

/** A queue whose record, clock and server belong to the test. */
function queueWith(
  answer: (owner: string, events: AnalyticsEvent[]) => BatchAnswer | Promise<BatchAnswer>,
  maxEvents?: number,
) {
  const world = { now: 0, record: undefined as QueueRecord | undefined, sent: [] as string[] };
  const queue = new AnalyticsQueue({
    // Copied on the way in and out, as real storage would do: a change the queue makes to its
    // record shows here only after it has saved.
    load: () => structuredClone(world.record),
    save: (record) => (world.record = structuredClone(record)),
    send: async (owner, events) => {
      // Logged before the answer comes, so attempts that fail count as well.
      world.sent.push(`${owner}: ${events.length}`);
      return answer(owner, events);
    },
    now: () => world.now,
    maxEvents,
  });
  return { queue, world };
}

test("events go out in batches of fifty, each owner's for itself", async () => {
  const { queue, world } = queueWith((_, events) => accepted(events));
  for (let i = 0; i < 120; i++) queue.enqueue("ann", event(`a${i}`));
  queue.enqueue("bob", event("b"));
  expect(queue.enqueue("bob", event("b"))).toBe(false);
  // 120 events leave as 50, 50 and 20; the answer is true only when none of ann's are left, though
  // bob's still waits.
  expect([await queue.flush("ann"), await queue.flush("ann"), await queue.flush("ann")]).toEqual([false, false, true]);
  expect(world.sent).toEqual(["ann: 50", "ann: 50", "ann: 20"]);
  expect(queue.pending("bob")).toBe(1);
});

test("an account that changes in the middle of a batch settles and sends only its own events", async () => {
  // Replaced as soon as the batch is sent, which happens before flush first waits; calling it lets
  // the server answer ann at a moment the test picks.
  let answerAnn = () => {};
  const { queue, world } = queueWith((owner, events) =>
    owner === "ann" ? new Promise((resolve) => (answerAnn = () => resolve(accepted(events)))) : accepted(events),
  );
  queue.enqueue("ann", event("same"));
  const batch = queue.flush("ann");
  queue.enqueue("bob", event("same"));
  queue.enqueue("ann", event("late"));
  expect(await queue.flush("bob")).toBe(false); // one batch at a time
  answerAnn();
  await batch;
  // Ann keeps "late", which was not in the batch, and bob keeps "same", because settling compares
  // the owner as well as the id.
  expect([queue.pending("ann"), queue.pending("bob")]).toEqual([1, 1]);
  expect(await queue.flush("bob")).toBe(true);
  expect(queue.pending("ann")).toBe(1);
  expect(world.sent).toEqual(["ann: 1", "bob: 1"]);
});

test("a refused event holds up no other, and an unanswered one stays", async () => {
  const statuses = { a: "UNKNOWN_FIELD", b: "ACCEPTED", c: "OTHER_OWNER" } as const;
  const { queue, world } = queueWith((_, events) => ({
    results: events.map(({ eventId }) => ({ eventId, status: statuses[eventId as "a"] })),
  }));
  for (const id of ["a", "b", "c"]) queue.enqueue("ann", event(id));
  expect(await queue.flush("ann")).toBe(false);
  // "a" is refused for good, so it is counted and removed; "b" is accepted; "c" stays, since
  // OTHER_OWNER is not a settling status.
  expect(world.record).toMatchObject({ rows: [{ event: { eventId: "c" } }], rejected: { UNKNOWN_FIELD: 1 } });
  await queue.flush("ann"); // settles nothing, so the next waits five seconds
  await queue.flush("ann");
  world.now = 5000;
  await queue.flush("ann");
  expect(world.sent).toHaveLength(3);
});

test("without a network it tries again after 2, 4, 8 seconds, and nothing gets lost", async () => {
  let online = false;
  const { queue, world } = queueWith((_, events) => (online ? accepted(events) : Promise.reject(new Error("offline"))));
  queue.enqueue("ann", event("a"));
  const triedAt: number[] = [];
  for (; world.now < 15_000; world.now += 1000) {
    const before = world.sent.length;
    await queue.flush("ann");
    if (world.sent.length > before) triedAt.push(world.now / 1000);
  }
  // Each failure doubles the wait, counted from the failed attempt: 0 + 2 = 2, 2 + 4 = 6, 6 + 8 =
  // 14. The next would be due at 30, so 60 is late enough.
  expect(triedAt).toEqual([0, 2, 6, 14]);
  online = true;
  world.now = 60_000;
  expect(await queue.flush("ann")).toBe(true);
});

test("a full queue gives up its oldest event; damaged rows are left out", () => {
  const { queue, world } = queueWith((_, events) => accepted(events), 3);
  world.record = {
    rows: [null, { owner: "ann" }, { owner: "ann", event: event("0") }],
    dropped: 4,
  } as unknown as QueueRecord;
  for (const id of ["1", "2", "3"]) queue.enqueue("bob", event(id));
  // Of the stored rows only "0" is sound, and the third new event pushes it out. That makes 4 + 1
  // dropped; the damaged rows are not counted.
  expect(world.record?.rows.map((row) => row.event.eventId)).toEqual(["1", "2", "3"]);
  expect(world.record?.dropped).toBe(5);
});

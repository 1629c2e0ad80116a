/*
 * Checks how quick changes to one field reach a server whose replies the test releases one by one.
 * `store` notes the value and leaves its promise open until `next` resolves or rejects it.
 */
import { expect, test } from "vitest";
import { wish } from "./wish";

/** A server that answers when the test says so. */
function slowServer() {
  const heard: number[] = [];
  let answer: { resolve: (reply: unknown) => void; reject: (error: Error) => void };
  const store = (value: number) => {
    heard.push(value);
    return new Promise((resolve, reject) => (answer = { resolve, reject }));
  };
  const next = async (refused?: Error) => {
    if (refused) answer.reject(refused);
    else answer.resolve(null);
    // A timer fires after the pending promise steps, so by then the wish has gone on to send its
    // next value.
    await new Promise((resolve) => setTimeout(resolve));
  };
  return { heard, store, next };
}

test("of many fast taps the server hears the first and the last, in this order", async () => {
  const word = { familiarity: 0 };
  const { heard, store, next } = slowServer();
  const done = wish(word, "familiarity", 1, store);
  // These return at once, because the first wish is still open; its loop later finds 2 in the
  // field and sends that.
  for (const tapped of [3, 4, 2]) await wish(word, "familiarity", tapped, store);
  expect(word.familiarity).toBe(2);
  await next();
  await next();
  await done;
  expect([heard, word.familiarity]).toEqual([[1, 2], 2]);
});

test("a refusal puts back what the server has", async () => {
  const word = { familiarity: 0 };
  const { store, next } = slowServer();
  const done = wish(word, "familiarity", 1, store);
  await wish(word, "familiarity", 2, store);
  await next();
  // Attached before the rejection happens, which would otherwise count as unhandled.
  const refused = expect(done).rejects.toThrow("不行");
  await next(new Error("不行"));
  await refused;
  expect(word.familiarity).toBe(1);
});

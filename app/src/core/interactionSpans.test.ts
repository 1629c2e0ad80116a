/*
 * Feeds taps, given in seconds, to a sampler and compares the spans it emits, written as
 * "start-end".
 */
import { expect, test } from "vitest";
import { interactionSpans } from "./interactionSpans";

const taps = (...seconds: number[]) => seconds.map((second) => second * 1000);
const everySecond = (count: number) => taps(...Array.from({ length: count + 1 }, (_, second) => second));

test.each([
  ["one tap is no time", taps(3), []],
  ["taps three seconds apart are none either", taps(0, 3, 6), []],
  ["a pause isn't counted", taps(0, 1, 2, 9, 10), ["0-2", "9-10"]],
  ["long work is told every fifteen seconds", everySecond(40), ["0-15", "15-30", "30-40"]],
  ["a clock that jumps back ends the span", taps(5, 6, 2, 3), ["5-6", "2-3"]],
])("%s", (_, times, spans) => {
  const told: string[] = [];
  const sampler = interactionSpans((start, end) => told.push(`${start / 1000}-${end / 1000}`));
  for (const time of times) sampler.input(time);
  // Hands on the span still open: of the forty seconds, 30-40 lasts only ten, too short to be
  // emitted by itself.
  sampler.reset();
  expect(told).toEqual(spans);
});

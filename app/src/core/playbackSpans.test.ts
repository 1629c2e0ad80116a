/*
 * Plays made-up listening sessions through `playbackSpans` and compares the spans it hands out. A
 * case is a list of steps, fed to `sample` in order, and the spans told are written as text in
 * seconds, so that a whole session fits in a table row.
 */
import { expect, test } from "vitest";
import { playbackSpans } from "./playbackSpans";

/**
 * Both times are in seconds. A rate or playing flag left out falls to the sampler's defaults, 1
 * and true.
 */
type Step = [now: number, position: number, rate?: number, playing?: boolean];
const steady = (count: number, rate = 1): Step[] =>
  Array.from({ length: count + 1 }, (_, second) => [second, second * rate, rate]);

// The row with early and late positions: the first tenth played 90 ms, so the span starts at 10
// ms. The lag then goes 0, 20, 10, 30, 10, staying under the 250 ms of slack, and the end is 600 -
// 10 = 590.
test.each<[string, Step[], string[]]>([
  ["long listening is told every fifteen seconds", steady(20), ["0-15", "15-20"]],
  ["faster speech takes the time that it took", steady(4, 1.5), ["0-4"]],
  [
    "a position that is told a little early or late makes no new span each time",
    [0, 0.09, 0.21, 0.29, 0.4, 0.48, 0.6].map((position, tenth): Step => [tenth / 10, position]),
    ["0.01-0.59"],
  ],
  [
    "a recording that stutters counts for what was heard",
    [
      [0, 0],
      [1, 0.5],
      [2, 1],
    ],
    ["0.5-1", "1.5-2"],
  ],
  [
    "a jump ahead isn't listening",
    [
      [0, 0],
      [1, 1],
      [2, 9],
      [3, 10],
    ],
    ["0-1", "2-3"],
  ],
  [
    "nor is a step back",
    [
      [0, 5],
      [1, 6],
      [2, 1],
      [3, 2],
    ],
    ["0-1", "2-3"],
  ],
  [
    "a silence of more than five seconds parts two spans",
    [
      [0, 0],
      [1, 1],
      [7, 7],
      [8, 8],
    ],
    ["0-1", "7-8"],
  ],
  [
    "another speed begins a new span",
    [
      [0, 0],
      [1, 1],
      [2, 3, 2],
      [3, 5, 2],
    ],
    ["0-1", "2-3"],
  ],
  [
    "a pause ends it",
    [
      [0, 0],
      [1, 1],
      [2, 1, 1, false],
      [3, 1],
      [4, 2],
    ],
    ["0-1", "3-4"],
  ],
  [
    "a player that knows no position says nothing",
    [
      [0, NaN],
      [1, NaN],
    ],
    [],
  ],
])("%s", (_, steps, spans) => {
  const told: string[] = [];
  const sampler = playbackSpans((start, end) => told.push(`${start / 1000}-${end / 1000}`));
  for (const [now, position, rate, playing] of steps) sampler.sample(position, now * 1000, rate, playing);
  // Ends the span that is still open; without it the last one of a session would never be told.
  sampler.reset();
  expect(told).toEqual(spans);
});

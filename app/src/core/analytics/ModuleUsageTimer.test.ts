/*
 * Plays short scripts of page events into a `ModuleUsageTimer` and compares everything it emits,
 * in order, with a table. Each step brings its own second, so no clock has to be faked. The order
 * within a row counts: a flush hands out the waiting `front` segments before the `used` ones,
 * because `tick` adds the foreground stretch first.
 */
import { expect, test } from "vitest";
import { ModuleUsageTimer } from "./ModuleUsageTimer";

type Step = ["open" | "show" | "input" | "tick" | "hide" | "close", seconds: number];
type Emitted = [front: "front" | "used", from: number, to: number];

/** What is emitted when these things happen at these seconds. */
function emittedBy(steps: Step[]) {
  const emitted: Emitted[] = [];
  const timer = new ModuleUsageTimer<{ id: string }>((_session, start, end, evidence) =>
    emitted.push([evidence === "module_engaged" ? "used" : "front", start / 1000, end / 1000]),
  );
  for (const [what, seconds] of steps) {
    // The id comes from the second, so a second `open` at another time is a new session and ends
    // the one before.
    if (what === "open") timer.open({ id: `visit at ${seconds}` }, seconds * 1000);
    else timer[what](seconds * 1000);
  }
  return emitted;
}

// In the first row the touch at 5 holds for 30 seconds, so `used` stops at 35, inside the tick
// from 30 to 45. In the last row the tick at 50 only resets the start, and 50 to 61 is counted.
test.each<[string, Step[], Emitted[]]>([
  [
    "thirty seconds after the last touch, nobody is at it any more",
    [
      ["open", 0],
      ["input", 5],
      ["tick", 15],
      ["tick", 30],
      ["tick", 45],
      ["tick", 60],
    ],
    [
      ["front", 0, 15],
      ["used", 5, 15],
      ["front", 15, 30],
      ["used", 15, 30],
      ["front", 30, 45],
      ["used", 30, 35],
      ["front", 45, 60],
    ],
  ],
  [
    "a phone that slept used nothing, and needs a new touch",
    [
      ["open", 0],
      ["input", 1],
      ["tick", 10],
      ["tick", 35],
      ["tick", 45],
      ["input", 46],
      ["hide", 50],
    ],
    [
      ["front", 0, 10],
      ["front", 35, 45],
      ["used", 1, 10],
      ["front", 45, 50],
      ["used", 46, 50],
    ],
  ],
  [
    "a hidden page takes no time",
    [
      ["open", 0],
      ["hide", 5],
      ["tick", 15],
      ["input", 16],
      ["show", 20],
      ["hide", 26],
    ],
    [
      ["front", 0, 5],
      ["front", 20, 26],
    ],
  ],
  [
    "another page ends the first",
    [
      ["open", 0],
      ["input", 1],
      ["open", 7],
      ["close", 9],
    ],
    [
      ["front", 0, 7],
      ["used", 1, 7],
      ["front", 7, 9],
    ],
  ],
  [
    "a clock that was set back adds nothing",
    [
      ["open", 100],
      ["tick", 50],
      ["tick", 60],
      ["close", 61],
    ],
    [["front", 50, 61]],
  ],
])("%s", (_, steps, emitted) => expect(emittedBy(steps)).toEqual(emitted));

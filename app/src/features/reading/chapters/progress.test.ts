import { expect, test, vi } from "vitest";
import { testBrowser } from "../../../core/testBrowser";

vi.mock("../../../platform/systemPlayer", () => ({
  wakePlayer: () => undefined,
  openBackgroundPlayer: () => undefined,
}));
testBrowser(() => null);
const { createReadingClock } = await import("./progress");

test("only what is read counts as reading", () => {
  let time = 0;
  const clock = createReadingClock(() => time);
  const pass = (seconds: number, isInSight = true) => {
    for (let second = 0; second < seconds; second++) {
      time += 1000;
      clock.tick(isInSight);
    }
  };
  pass(5);
  expect(clock.take()).toBe(0); // opened, and not looked at
  clock.touched();
  pass(100);
  expect(clock.take()).toBe(29);
  clock.touched();
  pass(10, false);
  time += 600_000; // the phone slept
  clock.touched();
  clock.tick(true);
  expect(clock.take()).toBe(2);
  for (let turn = 0; turn < 7; turn++) {
    clock.touched();
    pass(10);
  }
  expect([clock.take(), clock.take()]).toEqual([60, 10]);
});

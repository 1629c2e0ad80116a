import { expect, test } from "vitest";
import { testBrowser } from "../../../core/testBrowser";
import type { GameCue } from "./gameSounds";

testBrowser(() => null);
/**
 * Imported here and not at the top, because static imports would be evaluated before the call
 * above.
 */
const { createGameSoundPlayer } = await import("./gameSounds");

type Step = [at: number, cue: GameCue | "stop", isHeard?: boolean];

// Times are in ms. "wrong" lasts 735, so the less important "select" is refused at 300 and heard
// at 800.
test.each<[string, Step[]]>([
  [
    "a tap doesn't stutter",
    [
      [0, "select", true],
      [50, "select", false],
      [100, "select", true],
    ],
  ],
  [
    "what matters less waits",
    [
      [0, "wrong", true],
      [300, "select", false],
      [800, "select", true],
    ],
  ],
  [
    "what matters as much cuts in",
    [
      [0, "matchCelebrate", true],
      [100, "wrong", true],
    ],
  ],
  [
    "the end is always heard",
    [
      [0, "wrong", true],
      [1, "win", true],
    ],
  ],
  [
    "after a stop all is free again",
    [
      [0, "win", true],
      [1, "stop"],
      [2, "select", true],
      [3, "stop"],
      [4, "select", true],
    ],
  ],
])("%s", (_, steps) => {
  let now = 0;
  const heard: string[] = [];
  const player = createGameSoundPlayer(
    () => ({ play: (name) => void heard.push(name), stop: () => undefined }),
    () => now,
  );
  for (const [at, cue, isHeard] of steps) {
    now = at;
    if (cue === "stop") player.stop();
    else expect(player.play(cue), `${cue} at ${at}`).toBe(isHeard);
  }
  // A refused cue must not reach the sound either.
  expect(heard).toHaveLength(steps.filter(([, , isHeard]) => isHeard).length);
});

test("a hidden page is silent, and one that was left stays so", () => {
  let made = 0;
  const player = createGameSoundPlayer(() => (made++, { play: () => undefined, stop: () => undefined }));
  player.suspend();
  expect(player.play("win")).toBe(false);
  player.resume();
  expect(player.play("win")).toBe(true);
  player.destroy();
  player.resume();
  expect(player.play("win")).toBe(false);
  // The sound is made only at the first cue let through, so the two refused ones make none.
  expect(made).toBe(1);
});

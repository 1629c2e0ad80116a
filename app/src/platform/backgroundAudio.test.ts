import { expect, test, vi } from "vitest";
import { createBackgroundAudio } from "./backgroundAudio";
import type { PlayerEvents, SystemPlayer } from "./systemPlayer";

/** The app's one player over a phone that notes what it is told. */
function phone() {
  const told: string[] = [];
  let tell!: (name: keyof PlayerEvents, ...about: never[]) => void;
  const note = (name: string) => (about?: unknown) =>
    void told.push(about === undefined ? name : `${name} ${String(about)}`);
  const player = {
    startTime: 0,
    playbackRate: 1,
    currentTime: 0,
    duration: 0,
    paused: true,
    ...Object.fromEntries(["play", "pause", "stop", "seek"].map((name) => [name, note(name)])),
    show: () => undefined,
    get src() {
      return told.findLast((line) => line.startsWith("source"))?.slice(7) ?? "";
    },
    set src(address: string) {
      told.push(`source ${address}`);
    },
  } as unknown as SystemPlayer;
  const audio = createBackgroundAudio((tells) => {
    tell = tells as typeof tell;
    return player;
  });
  audio.backgroundAudio.initContext();
  return { ...audio, told, tell };
}

test("each event has one listener, the last one, and only that one can leave", () => {
  const { backgroundAudio, tell } = phone();
  const [first, second] = [vi.fn(), vi.fn()];
  const leaveFirst = backgroundAudio.onPause(first);
  const leaveSecond = backgroundAudio.onPause(second);
  leaveFirst();
  tell("pause");
  leaveSecond();
  tell("pause");
  expect([first.mock.calls.length, second.mock.calls.length]).toEqual([0, 1]);
});

test("an owner hears everything alone until somebody else gives the player a command", () => {
  const { backgroundAudio, acquireAudio, told, tell } = phone();
  const [page, reader, interrupted] = [vi.fn(), vi.fn(), vi.fn(() => told.push("interrupted"))];
  backgroundAudio.onEnded(page);
  const owner = acquireAudio({ ended: reader, interrupted });
  const cover = { title: "A story", singer: "Velmo单词", epname: "", coverImgUrl: "" };
  owner.load("/story.mp3", cover, 4);
  owner.load("/story.mp3", cover, -3);
  tell("ended");
  tell("play");
  expect([page.mock.calls.length, reader.mock.calls.length, interrupted.mock.calls.length]).toEqual([0, 1, 0]);
  backgroundAudio.play();
  tell("ended");
  expect(owner.pause()).toBe(false);
  expect(page).toHaveBeenCalledOnce();
  expect(told).toEqual(["source /story.mp3", "play", "seek 0", "play", "interrupted", "play"]);
});

test("who lets go stops the player, and the pages hear it again", () => {
  const { backgroundAudio, acquireAudio, told, tell } = phone();
  const page = vi.fn();
  backgroundAudio.onStop(page);
  const owner = acquireAudio({});
  owner.release();
  owner.release();
  tell("stop");
  expect([told, page.mock.calls.length]).toEqual([["stop"], 1]);
});

test("a phone without such a player breaks only who needs it for itself", () => {
  const { backgroundAudio, acquireAudio } = createBackgroundAudio(() => undefined);
  backgroundAudio.setSrc("/a.mp3");
  backgroundAudio.play();
  expect([backgroundAudio.getSrc(), backgroundAudio.getPlaybackRate(), backgroundAudio.getPaused()]).toEqual([
    "",
    1,
    false,
  ]);
  expect(() => acquireAudio({})).toThrow("Audio playback unavailable");
});

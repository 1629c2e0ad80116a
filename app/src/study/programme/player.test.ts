import type { ProgramDetail } from "@velmo/protocol";
import { expect, test, vi } from "vitest";
import { testBrowser } from "../../core/testBrowser";
import type { PlayerEvents, SystemPlayer } from "../../platform/systemPlayer";
import { lineAt } from "./lines";

testBrowser(() => null);
Object.assign(document, { addEventListener() {}, visibilityState: "visible" });
vi.stubGlobal("requestAnimationFrame", () => 0);
vi.stubGlobal("cancelAnimationFrame", () => {});
const { createProgrammePlayer } = await import("./player");

const sentences = [0, 5, 10].map((start, sentenceIndex) => ({ sentenceIndex, start, end: start + 5 }));
const video = { videoId: "video-1", mediaType: "video", positionSecond: 0, durationSecond: 15 };

test("whoever has heard a line to its end comes back to it, also on a phone that stops late", () => {
  const element = { currentTime: 0, seek: (seconds: number) => void (element.currentTime = seconds) };
  const silent = Object.fromEntries(["play", "pause", "stop", "show"].map((name) => [name, () => {}]));
  let tell!: Partial<PlayerEvents>;
  const open = (handlers: Partial<PlayerEvents>) => {
    tell = handlers;
    return Object.assign(element, silent) as unknown as SystemPlayer;
  };
  const player = createProgrammePlayer({ picture: open, sound: open });
  player.open({ video, sentences } as unknown as ProgramDetail, { line: 1 });
  player.setByLine(true);
  element.currentTime = 10.2;
  tell.timeUpdate!();
  expect(player.playing).toMatchObject({ isLineOver: true, isPlaying: false });
  player.close();
  expect(lineAt(sentences, video.positionSecond)).toBe(1);
});

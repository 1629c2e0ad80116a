import { effectScope, shallowRef } from "vue";
import { beforeEach, expect, test, vi } from "vitest";
import type { PlayEnd } from "../../../platform/player";
import { useFilm } from "./useFilm";
import type { WordFilm } from "./wordFilm";

/** Everybody speaks for as long as the test wants, and `heard` is what came out: who, from when, until when. */
const voice = vi.hoisted(() => ({
  seconds: 1,
  isAway: false,
  heard: [] as { text: string; from: number; until?: number }[],
  fetched: [] as string[],
  stop: () => {},
}));
const page = vi.hoisted(() => ({ hide: () => {} }));
vi.mock("../../../platform/pages/hooks", () => ({ onHide: (run: () => void) => (page.hide = run) }));
vi.mock("../../../platform/appearance", () => ({ wantsStillness: () => false }));
vi.mock("../../../study/useVoice", () => ({
  useVoice: () => {
    let begins = () => {};
    const say = (text: string) =>
      new Promise<PlayEnd>((resolve) => {
        if (voice.isAway) return void setTimeout(resolve, 2500, "failed");
        begins();
        const one: (typeof voice.heard)[number] = { text, from: clock() };
        voice.heard.push(one);
        const end = (how: PlayEnd) => {
          one.until ??= clock();
          resolve(how);
        };
        voice.stop = () => end("stopped");
        setTimeout(end, voice.seconds * 1000, "ended");
      });
    return {
      setRate() {},
      prepare() {},
      prepareWords() {},
      ahead() {},
      onHeard: (then: () => void) => (begins = then),
      stop: () => voice.stop(),
      prepareEnglish: (text: string) => voice.fetched.push(text),
      prepareChinese: async (text: string) => voice.fetched.push(text),
      tryPlaying: say,
      sayWord: ({ word }: { word: string }) => say(word),
      sayEnglish: say,
      sayChinese: say,
    };
  },
}));

const clock = () => Math.round(performance.now() / 100) / 10;
const film: WordFilm = {
  seconds: 6,
  guessedAt: 0,
  cues: [
    { at: 1, say: { word: "cat" } },
    { at: 2, say: { chinese: "猫" } },
    { at: 4, say: { english: "My cat sleeps." } },
  ],
  rests: [5.9],
  captions: [],
  pictures: [],
  stills: [],
  frame: () => "",
};

let pictureMs = 20;
function opened() {
  const scope = effectScope();
  const playing = scope.run(() => useFilm(shallowRef(film), () => ({ word: "cat" })))!;
  return { ...playing, close: () => scope.stop() };
}
const passes = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000);

beforeEach(() => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "performance"], now: 0 });
  vi.stubGlobal("navigator", {});
  vi.stubGlobal("requestAnimationFrame", (draw: (time: number) => void) =>
    setTimeout(() => draw(performance.now()), pictureMs),
  );
  vi.stubGlobal("cancelAnimationFrame", clearTimeout);
  Object.assign(voice, { seconds: 1, isAway: false, heard: [], fetched: [], stop: () => {} });
  pictureMs = 20;
  return () => vi.useRealTimers();
});

test.each([
  ["with the voice that it was made for", 1, 20, 6],
  ["with a slow one, for which it waits", 3, 20, 10],
  ["on a phone that draws five pictures a second", 1, 200, 6],
])("nobody speaks before the last one has finished, and the film keeps its pace: %s", async (_, says, ms, whole) => {
  voice.seconds = says;
  pictureMs = ms;
  const { isOver } = opened();
  const from = clock();
  while (!isOver.value && clock() - from < 30) await passes(0.1);
  expect(clock() - from).toBeGreaterThan(whole - 0.2);
  expect(clock() - from).toBeLessThan(whole + 1.2);
  expect(voice.heard.map(({ text }) => text)).toEqual(["cat", "猫", "My cat sleeps."]);
  voice.heard.slice(1).forEach((one, at) => expect(one.from).toBeGreaterThanOrEqual(voice.heard[at]!.until!));
});

test("without a network she waits for a voice once, and not again for each", async () => {
  voice.isAway = true;
  const { isOver } = opened();
  await passes(6 + 2.5 + 1.5);
  expect(isOver.value).toBe(true);
});

test("closed in the middle it is silent at once, and stays so", async () => {
  const { close } = opened();
  await passes(2.5);
  close();
  expect(voice.heard.at(-1)!.until).toBe(clock());
  await passes(10);
  expect(voice.heard).toHaveLength(2);
});

test("when a call comes it waits, and then says again what was cut short", async () => {
  const { isPlaying, play, seconds } = opened();
  await passes(2.5);
  page.hide();
  const stands = seconds.value;
  await passes(60);
  expect([isPlaying.value, seconds.value]).toEqual([false, stands]);
  play();
  await passes(0.2);
  expect(voice.heard.map(({ text }) => text)).toEqual(["cat", "猫", "猫"]);
});

test("while one is heard, what comes next is fetched", async () => {
  opened();
  await passes(1.1);
  expect(voice.fetched).toEqual(["猫", "My cat sleeps."]);
});

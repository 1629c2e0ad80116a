/*
 * Drives `createVoice` with a made-up player, phone voice and server, and checks which addresses
 * are played, in what order, and how each call ends. The mocked player notes each address in
 * `sound.heard` and stays pending until `sound.end` is called, or fails at once where
 * `sound.broken` matches. The voice keeps its player and whoever speaks at module level, so a
 * sound left open by one test would reach into the next; `beforeEach` ends it first.
 */
import { beforeEach, expect, test, vi } from "vitest";
import type { PlayEnd } from "../platform/player";
import { createVoice } from "./useVoice";

/** What sounds now, and how to end it. */
const sound = vi.hoisted(() => ({
  heard: [] as string[],
  end: undefined as ((how: PlayEnd) => void) | undefined,
  broken: /^$/,
}));
const showToast = vi.hoisted(() => vi.fn());
const post = vi.hoisted(() => vi.fn());
/** This phone has no voice, unless a test gives it one. */
const sayOnDevice = vi.hoisted(() => vi.fn());
vi.mock("../core/appSetting", () => ({ useAppSettingStore: () => ({ isIpaUK: true }) }));
vi.mock("../core/session", () => ({ hasToken: () => true }));
vi.mock("../core/apiClient", () => ({ apiClient: { post } }));
vi.mock("../platform/network", () => ({ online: { value: true } }));
vi.mock("../platform/dialogs", () => ({ showToast }));
vi.mock("../platform/deviceVoice", () => ({ sayOnDevice, stopDevice: () => {} }));
vi.mock("../platform/clips", () => ({
  prepareClips: () => {},
  createClipPlayer: () => ({
    position: { value: 2 },
    word: { value: { at: 3, length: 5 } },
    // `silence` comes here before each new sound and settles the promise of the old one; without
    // this the call that was cut short would stay pending.
    stop: () => sound.end?.("stopped"),
    play(address: string) {
      sound.heard.push(address);
      return new Promise<PlayEnd>((resolve) => {
        sound.end = resolve;
        if (sound.broken.test(address)) resolve("failed");
      });
    },
  }),
}));

const apple = { word: "apple", ukAudio: "/apple-uk.mp3", audio: "/apple-us.mp3" };
/**
 * A timer runs after the promise callbacks that are already waiting, so by then the voice has gone
 * on to its next pending sound.
 */
const turn = () => new Promise((resolve) => setTimeout(resolve));

beforeEach(() => {
  sound.end?.("ended");
  Object.assign(sound, { heard: [], broken: /^$/ });
  // Without `userActivation` the voice takes it that somebody has tapped, so failures are told.
  vi.stubGlobal("navigator", {});
  showToast.mockClear();
  sayOnDevice.mockReset().mockResolvedValue(false);
});

test("whatever speaks next ends what was being said, and only who speaks can stop it", async () => {
  const [page, card] = [createVoice(), createVoice()];
  const first = page.sayWord(apple);
  const second = card.sayWord(apple, { accent: "us" });
  expect(await first).toBe("stopped");
  expect([page.playing.value, card.playing.value]).toEqual([false, true]);
  // `speaking` belongs to the card by now, so this must change nothing.
  page.stop();
  await turn();
  expect(card.playing.value).toBe(true);
  card.stop();
  expect(await second).toBe("stopped");
  expect(sound.heard).toEqual(["/apple-uk.mp3", "/apple-us.mp3"]);
});

test("an address that comes late doesn't interrupt what was asked for meanwhile", async () => {
  const voice = createVoice();
  let answer!: (address: string) => void;
  post.mockReturnValue(new Promise((resolve) => (answer = resolve)));
  const chinese = voice.sayChinese("n. 苹果");
  void voice.sayWord(apple);
  // The word took over while this address was awaited, so the answer is dropped before it reaches
  // the player.
  answer("/chinese.mp3");
  expect(await chinese).toBe("stopped");
  expect(sound.heard).toEqual(["/apple-uk.mp3"]);
});

test("whoever can't wait goes on without a voice that doesn't come, and a long one is heard to its end", async () => {
  const voice = createVoice(undefined, 20);
  post.mockReturnValue(new Promise(() => {}));
  expect(await voice.sayChinese("书")).toBe("failed");
  expect(showToast).toHaveBeenCalledOnce();
  // It sounds for 60 ms though only 20 are allowed: calling `heard` clears the timer, so the limit
  // holds for the beginning, not the end.
  sayOnDevice.mockImplementation((_text, _language, _rate, heard: () => void) => {
    heard();
    return new Promise((resolve) => setTimeout(resolve, 60, true));
  });
  expect(await voice.sayChinese("很长很长的一句话")).toBe("ended");
});

test("where the recording is missing the word is spoken, and an outage is told once", async () => {
  const voice = createVoice();
  sound.broken = /uk\.mp3/;
  const spoken = voice.sayWord(apple);
  await turn();
  expect(sound.heard.at(-1)).toMatch("/pronounce/base?word=apple&type=1");
  sound.end?.("ended");
  expect(await spoken).toBe("ended");
  expect(showToast).not.toHaveBeenCalled();

  sound.broken = /./;
  // The word before ended well, which resets the minute of quiet. So the first of these three
  // failures is told, and the two that follow within that minute aren't.
  for (let tap = 0; tap < 3; tap++) expect(await voice.sayWord(apple)).toBe("failed");
  expect(showToast).toHaveBeenCalledOnce();
});

const ours = "/pronounce/base?word=apple&type=1";
test.each([
  ["a person's recording wins", apple, {}, ["/apple-uk.mp3"]],
  ["our voice comes before the phone's", { word: "apple" }, {}, [ours]],
  ["the phone speaks when ours can't be had", { word: "grape" }, {}, ["/pronounce/base?word=grape&type=1", "phone"]],
  [
    "but can't be told how a word with two readings is meant",
    { word: "Close" },
    {},
    ["/pronounce/base?word=close&type=1"],
  ],
  [
    "and an ear is tested with the same sound everywhere",
    { word: "week" },
    { alike: true },
    ["/pronounce/base?word=week&type=1"],
  ],
])("%s", async (_, word, manner, heard) => {
  sound.broken = /grape|close|week/;
  // `push` gives the new length, which is above 0, so the phone answers that it has spoken.
  sayOnDevice.mockImplementation(async () => sound.heard.push("phone") > 0);
  void createVoice().sayWord(word, manner);
  await turn();
  expect(sound.heard).toEqual(heard);
});

test("a long text sounds sentence by sentence, and the place of the word that is said counts from its beginning", async () => {
  vi.useFakeTimers();
  const voice = createVoice();
  // With 66 characters here and 57 in the next, the text is longer than the 90 of one breath and
  // is split.
  const first = "Every morning Zolu walks down to the river and looks at the water.";
  const second = " One day he found a small blue bottle between the stones.";
  const spoken = voice.sayEnglish(first + second, { speaker: "Edward" });
  await vi.advanceTimersByTimeAsync(0);
  expect(voice.saidWord.value).toEqual({ at: 3, length: 5 });
  sound.end?.("ended");
  await vi.advanceTimersByTimeAsync(1000);
  expect(voice.saidWord.value).toEqual({ at: first.length + 3, length: 5 });
  // The mocked player stands at 2 seconds throughout: 2 kept from the first sentence and 2 in the
  // second make 4.
  expect(voice.position.value).toBe(4);
  sound.end?.("ended");
  expect(await spoken).toBe("ended");
  expect(sound.heard.map((address) => new URLSearchParams(address.split("?")[1]).get("sentence"))).toEqual([
    first,
    second,
  ]);
  vi.useRealTimers();
});

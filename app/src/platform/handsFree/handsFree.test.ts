/*
 * Runs whole programmes through the hands-free player on a simulated phone, and compares which
 * words began, and when, with what a listener should get. The mocked player only keeps state;
 * `listen` moves its position and tells it when a sound ends, while the mocked network decides
 * whether samples arrive. Both are shared by all the tests, and the phone's handlers and position
 * carry over from one to the next.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { createHandsFree } from "./handsFree";
import type { Passage, Programme } from "./supply";

/** A phone's player whose clock the test moves: it tells what it has really played. */
const phone = vi.hoisted(() => {
  const slots: Record<string, ((...about: never[]) => void) | undefined> = {};
  const state = { src: "", rate: 1, at: 0, start: 0, length: 0, paused: true, files: new Map<string, Blob>() };
  const on = (name: string) => (run: () => void) => {
    slots[name] = run;
    // Leaving late must not remove a handler that somebody else has registered since.
    return () => slots[name] === run && delete slots[name];
  };
  const tell = (name: string, ...about: unknown[]) =>
    (slots[name] as ((...a: unknown[]) => void) | undefined)?.(...about);
  const player = {
    ...Object.fromEntries(
      ["Canplay", "Play", "Pause", "Stop", "Ended", "TimeUpdate", "Error", "Prev", "Next"].map((name) => [
        `on${name}`,
        on(name),
      ]),
    ),
    setStartTime: (seconds: number) => (state.start = seconds),
    setSrc(src: string) {
      // The length comes from the file itself: 48,044 bytes less 44, halved, over 24,000 is one
      // second. An address that was already revoked has no file here and throws, so a test fails
      // if such a one is played.
      const length = (state.files.get(src)!.size - 44) / 2 / 24_000;
      // The start time holds for one source only and has to be set before it. A new source stays
      // paused until `play`.
      Object.assign(state, { src, at: state.start, start: 0, length, paused: true });
    },
    getSrc: () => state.src,
    setPlaybackRate: (rate: number) => (state.rate = rate),
    getCurrentTime: () => state.at,
    getDuration: () => state.length,
    getPaused: () => state.paused,
    play: () => (state.paused = false),
    pause: () => (state.paused = true),
    stop: () => (state.paused = true),
  };
  return { player, state, tell };
});
/**
 * `back` collects whoever waits for the network; they go on only when a test calls them, not when
 * `works` turns true.
 */
const network = vi.hoisted(() => ({ works: true, asked: [] as string[], back: [] as (() => void)[] }));
vi.mock("../backgroundAudio", () => ({ backgroundAudio: phone.player }));
vi.mock("../network", () => ({
  isReachable: async () => network.works,
  whenReachable: () => new Promise<void>((resolve) => network.back.push(resolve)),
}));
vi.mock("./samples", () => ({
  Busy: class extends Error {},
  async samplesAt(address: string) {
    network.asked.push(address);
    if (!network.works || address.includes("broken")) throw new Error("no sound");
    // 24,000 samples, which the player above measures as one second.
    return new Int16Array(24_000);
  },
}));

beforeEach(() => {
  vi.useFakeTimers();
  network.works = true;
  network.asked = [];
  phone.state.files.clear();
  let files = 0;
  // Keeps each file under its address so that `setSrc` can measure it. Revoking removes it, so the
  // size of the map tells how many are still held.
  vi.spyOn(URL, "createObjectURL").mockImplementation((file) => {
    phone.state.files.set(`blob:${++files}`, file as Blob);
    return `blob:${files}`;
  });
  vi.spyOn(URL, "revokeObjectURL").mockImplementation((address) => void phone.state.files.delete(address));
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/** Time goes by. In a pocket only the end of a sound wakes the app. */
async function listen(seconds: number, inPocket = false) {
  for (let left = seconds; left > 0; left -= 0.1) {
    // Moves the date without firing a timer: whatever relies on `setTimeout` stands still in a
    // pocket.
    if (inPocket) vi.setSystemTime(Date.now() + 100);
    else await vi.advanceTimersByTimeAsync(100);
    // Lets chains of promises run on, since nothing else gives them a turn when the timers rest.
    for (let turn = 0; turn < 20; turn++) await Promise.resolve();
    const { state } = phone;
    if (state.paused) continue;
    // Each step is a tenth of a second by the clock, so at speed 2 the sound moves on by 0.2.
    state.at = Math.min(state.at + 0.1 * state.rate, state.length);
    if (state.at < state.length) continue;
    // Paused before the event is told, so that a handler which starts the next sound isn't undone.
    state.paused = true;
    phone.tell("Ended");
  }
}

/** Words that sound for a second each, after a rest of a second. */
async function* words(heard: string[], count = Infinity, name = (at: number) => `/${at}.mp3`): Programme {
  for (let at = 0; at < count; at++)
    yield { begins: () => heard.push(name(at)), pieces: [{ sound: name(at), restMs: 1000 }] } satisfies Passage;
}
const numbers = (count: number) => Array.from({ length: count }, (_, at) => `/${at}.mp3`);

test("a hundred words follow each other in a pocket, each once, and a handful of files is all they need", async () => {
  const heard: string[] = [];
  const ended = vi.fn();
  const handsFree = createHandsFree({ ended });
  handsFree.play(words(heard, 100), 1);
  await listen(1);
  // A hundred words of two seconds each, rest included, take 200 seconds, so 211 in all leave room
  // for the end.
  await listen(210, true);
  expect(heard).toEqual(numbers(100));
  expect(ended).toHaveBeenCalledOnce();
  expect(handsFree.playing.value).toBe(false);
  expect(phone.state.files.size).toBeLessThan(2);
});

test("two minutes without a network aren't heard; in a longer gap the last words go round, and then it goes on where it stopped", async () => {
  const heard: string[] = [];
  const waits = vi.fn();
  createHandsFree({ waits }).play(words(heard), 1);
  await listen(20);
  network.works = false;
  await listen(120, true);
  expect(waits).not.toHaveBeenCalled();
  await listen(120, true);
  expect(waits).toHaveBeenCalledExactlyOnceWith(true);
  // The highest number heard, plus one: if /79.mp3 was the last new word, this is 80, and the
  // places from 80 on must hold /0, /1 and /2 again.
  const fetched = Math.max(...heard.map((name) => parseInt(name.slice(1)))) + 1;
  expect(heard.slice(fetched, fetched + 3)).toEqual(numbers(3));
  // Cuts off the repeats, so that the search below finds the first new word and not an older
  // entry.
  heard.length = fetched;
  network.works = true;
  network.back.splice(0).forEach((goOn) => goOn());
  await listen(60);
  const goesOn = heard.indexOf(`/${fetched}.mp3`);
  expect(heard.slice(goesOn, goesOn + 10)).toEqual(numbers(fetched + 10).slice(fetched));
});

test("a recording that fails is tried twice and passed over", async () => {
  const heard: string[] = [];
  const failed = vi.fn();
  createHandsFree({ failed }).play(
    words(heard, 3, (at) => (at === 1 ? "/broken.mp3" : `/${at}.mp3`)),
    1,
  );
  await listen(8);
  // The broken word never begins; only its two events tell of it.
  expect(heard).toEqual(["/0.mp3", "/2.mp3"]);
  expect(failed.mock.calls.map(([event]) => event as string)).toEqual(["audio-retry", "audio-skipped"]);
});

test.each([0.5, 1, 2])("the sleep timer needs no clock, at speed %f", async (rate) => {
  const slept = vi.fn();
  const handsFree = createHandsFree({ slept });
  handsFree.play(words([]), rate);
  handsFree.sleepIn(15);
  await listen(1);
  // Fifteen minutes are 900 seconds: after about 899 it must still play, after 901 it must have
  // stopped. No timer fires meanwhile, so the end has to be found while sounds follow each other.
  await listen(15 * 60 - 2, true);
  expect(phone.state.paused).toBe(false);
  await listen(2, true);
  expect([phone.state.paused, handsFree.playing.value, slept.mock.calls.length]).toEqual([true, false, 1]);
});

test("a pause goes back to the beginning of the word, a call doesn't end the listening", async () => {
  const heard: string[] = [];
  const handsFree = createHandsFree({});
  handsFree.play(words(heard), 1);
  await listen(7.5);
  handsFree.pause();
  const before = heard.at(-1);
  await listen(5);
  expect(heard.at(-1)).toBe(before);
  handsFree.resume();
  await listen(0.2);
  // Twice in a row, because `begins` runs again when the word starts over.
  expect(heard.slice(-2)).toEqual([before, before]);

  // The phone fell silent by itself, and `false` says that nobody asked for it: the listening
  // still counts as going on, so `wake` may start the sound again.
  phone.state.paused = true;
  phone.tell("Pause", false);
  await listen(5);
  expect(handsFree.playing.value).toBe(true);
  handsFree.wake();
  expect(phone.state.paused).toBe(false);

  phone.state.paused = true;
  phone.tell("Pause", true); // the key on the lock screen
  handsFree.wake();
  expect([phone.state.paused, handsFree.playing.value]).toEqual([true, false]);
});

test("each word gets the time in which it was heard, and the rests count for none", async () => {
  const heard: string[] = [];
  const told = new Map<string, number[]>();
  createHandsFree({
    // Files each report under the word that began last, so a word's list runs from its first
    // report to its last.
    heard: (seconds) => told.set(heard.at(-1) ?? "", [...(told.get(heard.at(-1) ?? "") ?? []), seconds]),
  }).play(words(heard), 1);
  await listen(60);
  // The last word is left out, as it may still be sounding. Last report less first gives about one
  // second; with the rest counted in it would come near two.
  const lasted = heard.slice(0, -1).map((word) => told.get(word)!.at(-1)! - told.get(word)![0]!);
  // Without this an empty list would pass, since the smallest of nothing is Infinity and the
  // largest -Infinity.
  expect(lasted.length).toBeGreaterThan(20);
  expect(Math.min(...lasted)).toBeGreaterThan(0.8);
  expect(Math.max(...lasted)).toBeLessThan(1.2);
});

test("the last page that plays has the player; the one below waits until she asks for it", async () => {
  const [below, above]: string[][] = [[], []];
  const sentences = createHandsFree({});
  sentences.play(words(below!), 1);
  await listen(7.5);
  const last = below!.at(-1);
  const player = createHandsFree({});
  player.play(words(above!), 1);
  await listen(5);
  expect([sentences.playing.value, player.playing.value]).toEqual([false, true]);
  // Neither a pause nor a timer that is due at once may reach the phone from the page that has
  // lost it.
  sentences.pause();
  sentences.sleepIn(0);
  expect(phone.state.paused).toBe(false);

  player.close();
  // Even with the player free again, `wake` doesn't bring the lower page back; only `resume` does.
  sentences.wake();
  await listen(5);
  expect([phone.state.paused, below!.at(-1)]).toEqual([true, last]);
  sentences.resume();
  await listen(3);
  // Looks from the latest time the interrupted word began: it is heard again from its start, and
  // the next number follows.
  expect(below!.slice(below!.lastIndexOf(last!))).toEqual([last, `/${parseInt(last!.slice(1)) + 1}.mp3`]);
});

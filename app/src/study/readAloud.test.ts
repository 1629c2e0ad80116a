/*
 * Runs the real controller against a fake player, network and voice, and checks the state it shows
 * and the sounds it loads. `phone` builds a fresh set for each test, and `heard` passes one player
 * event to the handlers the controller registered, then lets pending promises finish. The fake
 * doesn't report "play" or "ended" by itself, so a started line stays "loading" until the test
 * sends "play". Texts write the places they are told to keep into the shared `saved`, which is
 * emptied before each test.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { testBrowser } from "../core/testBrowser";
import type { ReadAloudText } from "./readAloud";

vi.mock("../platform/systemPlayer", () => ({ wakePlayer: () => undefined, openBackgroundPlayer: () => undefined }));
testBrowser(() => null);
/**
 * Loading this module already creates the app's own reader and its watcher, so it must come after
 * `testBrowser`; a static import would run before it.
 */
const { createReadAloudController } = await import("./readAloud");

/** A player that sounds only when the test says so. */
function phone() {
  type Handlers = Record<string, (about?: unknown) => void>;
  const player = { handlers: {} as Handlers, loaded: [] as string[], title: "", isPaused: true, time: 0.6 };
  const sounds: string[] = [];
  const network = { isThere: true, told: 0, comesBack: () => {} };
  const controller = createReadAloudController({
    acquireAudio: ((handlers: Handlers) => {
      // Whoever held the player before is told that it is taken, before the new handlers replace
      // the old ones.
      player.handlers.interrupted?.();
      player.handlers = handlers;
      const set = (isPaused: boolean) => () => ((player.isPaused = isPaused), true);
      return {
        play: set(false),
        pause: set(true),
        restart: () => player.loaded.push("again"),
        release: () => (player.handlers = {}),
        rename: (title: string) => (player.title = title),
        getCurrentTime: () => player.time,
        getDuration: () => 2,
        // The title carries the place in the text, so `loaded` shows which lines reached the
        // player and in what order. `time` starts at `from`, which is how the tests see where in a
        // recording it begins.
        load(_: string, { title }: { title: string }, from: number) {
          player.isPaused = false;
          player.time = from;
          player.loaded.push(title);
        },
      };
    }) as never,
    network: {
      isReachable: async () => network.isThere,
      // The promise stays open until the test calls `comesBack`.
      whenReachable: () => new Promise<void>((resolve) => (network.comesBack = resolve)),
      waits: () => network.told++,
    },
    soundOf(english) {
      sounds.push(english);
      // "lost" fails even with a network, which leads to the error state; without a network every
      // line fails, which leads to waiting.
      return english === "lost" || !network.isThere
        ? Promise.reject(new Error("no network"))
        : Promise.resolve({ file: new Blob(), words: [] });
    },
  });
  // A timer fires only after the promise callbacks already queued, and those they queue in turn,
  // so a whole chain of loading is done by then.
  const soon = () => new Promise((resolve) => setTimeout(resolve));
  // After a release there are no handlers, and the event goes nowhere.
  const heard = async (event: string) => (player.handlers[event]?.(), await soon());
  return { controller, player, sounds, network, soon, heard, at: () => controller.state.value };
}
const saved: string[] = [];
const text = (key: string, ...lines: string[]): ReadAloudText => ({
  key,
  title: key,
  cover: "",
  address: `/${key}`,
  lines: lines.map((english) => ({ sentenceUid: `${key} ${english}`, english })),
  savePlace: async (sentenceUid) => void saved.push(sentenceUid),
});
beforeEach(() => {
  saved.length = 0;
  URL.createObjectURL = () => "blob:1";
  URL.revokeObjectURL = () => undefined;
});

test("line follows line, ahead of the ear, and her place is kept", async () => {
  const { controller, player, sounds, soon, heard, at } = phone();
  controller.prepare(text("ants", "one", "two", "three"), "ants two");
  expect([at().active, at().index, at().total]).toEqual([false, 1, 3]);
  controller.play();
  await soon();
  // The first is the line to be heard, the second is fetched ahead while it lies in the player.
  expect(sounds).toEqual(["two", "three"]);
  await heard("play");
  await heard("ended");
  await heard("play");
  expect(player.loaded).toEqual(["ants · 2/3", "ants · 3/3"]);
  await heard("ended");
  expect(at()).toMatchObject({ status: "ended", index: 2 });
  // A line is saved when it starts to play and again when the text ends on it, so only the
  // different ones are compared.
  expect([...new Set(saved)]).toEqual(["ants two", "ants three"]);

  // Only a sequential or recorded text begins anew after its end. Here `play` takes the last line
  // once more, and its end leads back to index 0.
  controller.setMode("article");
  controller.play();
  await soon();
  await heard("play");
  await heard("ended");
  expect(at().index).toBe(0);
  controller.setMode("sentence");
  await heard("play");
  await heard("ended");
  expect(player.loaded.at(-1)).toBe("again");
});

test("a text that comes in pieces is read on over their seams", async () => {
  const { controller, player, soon, heard, at } = phone();
  const whole = text("ants", "one", "two", "three");
  const piece = { ...whole, lines: whole.lines.slice(1, 2) };
  // `grow` finds "two" among the new lines and moves its index from 0 to 1, so the next line is
  // "three", at 3/3.
  const more = vi.fn(() => Promise.resolve(controller.grow("ants", whole.lines)));
  controller.prepare({ ...piece, more });
  controller.play();
  await soon();
  await heard("play");
  await heard("ended");
  await heard("play");
  expect(player.loaded).toEqual(["ants · 1/1", "ants · 3/3"]);
  // These lines don't contain the one being read, so `grow` ignores them: index and total stay.
  controller.grow("ants", text("ants", "far", "away").lines);
  expect(at()).toMatchObject({ status: "playing", index: 2, total: 3 });
  // From now on nothing more comes, so the last line is still the last after asking, and the text
  // ends.
  more.mockResolvedValue(undefined);
  await heard("ended");
  expect(at().status).toBe("ended");
});

test("a recording runs on by itself, and the voice reads what isn't in it", async () => {
  const { controller, player, sounds, heard, at } = phone();
  const whole = text("ants", "one", "two", "new", "four");
  // Line "new" has no times, so it is the one that the voice must read.
  const times: Record<string, [number, number]> = { "ants one": [3, 4], "ants two": [4.5, 6], "ants four": [6.5, 8] };
  const recorded = (line: string) => {
    const [start, end] = times[line] ?? [];
    return end ? { address: "a.m4a", track: "a", start: start!, end, words: [{ at: 0, start: start! }] } : undefined;
  };
  const more = () => Promise.resolve(controller.grow("ants", whole.lines));
  const until = async (time: number) => ((player.time = time), await heard("timeUpdate"));
  controller.prepare({ ...whole, lines: whole.lines.slice(0, 1), recorded, more });
  controller.play();
  await heard("play");
  expect([player.time, at().track]).toEqual([3, "a"]);
  // The first line ended at 4 and the next starts at 4.5, within the three seconds of rest
  // allowed, so the recording isn't loaded again.
  await until(4.1);
  expect(at()).toMatchObject({ status: "playing", sentenceUid: "ants two" });
  expect(player.loaded).toHaveLength(1); // without a break
  expect(player.title).toBe("ants · 2/4");
  // 4.1 is still before the word's start at 4.5; at 5 it is being said.
  expect(controller.placeSaid()).toBe(-1);
  await until(5);
  expect(controller.placeSaid()).toBe(0);
  // The second line ends at 6 and the next isn't recorded, so the voice is asked for the first
  // time.
  await until(6);
  expect([sounds[0], at().track]).toEqual(["new", ""]);
  await heard("play");
  await heard("ended");
  await heard("play");
  expect([player.time, at().track]).toEqual([6.5, "a"]);

  // The text waits at index 3 meanwhile. That place outlives the pause below, and the end returns
  // to it.
  controller.playWhole({ address: "a.m4a", track: "a" }, 2);
  await heard("play");
  expect(at()).toMatchObject({ status: "playing", track: "a", sentenceUid: "" });
  await until(7);
  controller.pause();
  controller.play();
  await heard("play");
  expect(player.time).toBe(7);
  await heard("ended");
  expect(at()).toMatchObject({ status: "ended", sentenceUid: "ants four" });
});

test("coming back changes nothing, another text ends it, and so does another player", async () => {
  const { controller, soon, heard, at } = phone();
  controller.prepare(text("ants", "one", "two"));
  controller.play();
  await soon();
  await heard("play");
  controller.prepare(text("ants", "one", "two"), "ants two");
  // The same key is still active, so the wish for "ants two" is passed over.
  expect(at()).toMatchObject({ status: "playing", index: 0 });
  await heard("interrupted");
  expect(at()).toMatchObject({ status: "paused", active: false });
  controller.play();
  await soon();
  await heard("play");
  controller.prepare(text("bees", "one"));
  expect(at()).toMatchObject({ key: "bees", status: "idle", active: false });
});

test("in a tunnel it waits, says so once, and goes on where it was", async () => {
  const { controller, player, network, soon, at } = phone();
  controller.prepare(text("ants", "one", "two"));
  network.isThere = false;
  controller.play();
  await soon();
  expect([at().status, network.told, player.loaded]).toEqual(["loading", 1, []]);
  // This comes before `comesBack`, or the new attempt would fail like the first.
  network.isThere = true;
  network.comesBack();
  await soon();
  expect(player.loaded).toEqual(["ants · 1/2"]);
});

test("what was tapped last is heard, and a lost line says so and can be tried again", async () => {
  const { controller, player, soon, heard, at } = phone();
  const warned = vi.spyOn(console, "warn").mockImplementation(() => undefined);
  controller.prepare(text("ants", "one", "two", "three", "lost"));
  controller.play();
  // Each step starts a load of its own and makes the earlier ones stale, so only the third line
  // reaches the player.
  controller.move(1);
  controller.move(1);
  await soon();
  expect(player.loaded).toEqual(["ants · 3/4"]);
  await heard("play");
  controller.pause();
  // While paused, a step only selects; at index 3 of 4 lines there is no next one.
  expect(controller.move(1)).toBe(true);
  expect([at().status, at().index, controller.move(1)]).toEqual(["paused", 3, false]);
  // The lock screen starts the player itself.
  controller.select("ants two");
  // The third line still lies in the player, but the second is selected, so "play" loads that one
  // instead.
  await heard("play");
  expect(player.loaded.at(-1)).toBe("ants · 2/4");
  controller.play("ants lost");
  await soon();
  expect(at()).toMatchObject({ status: "error", index: 3 });
  controller.play("ants one");
  await soon();
  await heard("play");
  expect(at()).toMatchObject({ status: "playing", index: 0 });
  warned.mockRestore();
});

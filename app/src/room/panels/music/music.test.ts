import { beforeEach, expect, test, vi } from "vitest";
import { createMusic, type MusicPlace } from "./music";

const store = new Map<string, string>();
/** What a browser's player does, as far as it can be heard. */
class Sounding extends EventTarget {
  static all: Sounding[] = [];
  src = "";
  paused = true;
  currentTime = 0;
  duration = 80;
  onerror?: () => void;
  constructor() {
    super();
    Sounding.all.push(this);
  }
  async play() {
    this.paused = false;
    this.dispatchEvent(new Event("loadedmetadata"));
    this.dispatchEvent(new Event("playing"));
  }
  pause() {
    if (this.paused) return;
    this.paused = true;
    this.dispatchEvent(new Event("pause"));
  }
  removeAttribute() {}
}
beforeEach(() => {
  store.clear();
  Sounding.all = [];
  vi.stubGlobal("Audio", Sounding);
  vi.stubGlobal("localStorage", {
    getItem: (name: string) => store.get(name) ?? null,
    setItem: (name: string, value: string) => void store.set(name, value),
  });
});
const heard = () => Sounding.all.filter(({ paused }) => !paused).map(({ src }) => src.split(".")[0]);

function open(more: Partial<Parameters<typeof createMusic>[0]> = {}) {
  const at = { place: "room" as MusicPlace };
  const music = createMusic({ place: () => at.place, ...more });
  music.update();
  const go = (place: MusicPlace) => {
    at.place = place;
    music.update();
    return heard();
  };
  return { music, go };
}

test("his room is quiet, a race is not, and the shop is silent", () => {
  const { go, music } = open();
  expect(heard()).toEqual(["room-music-quiet"]);
  expect(go("race")).toEqual(["race-music"]);
  expect(go("elsewhere")).toEqual([]);
  expect(go("room")).toEqual(["room-music-quiet"]);
  music.choose("off");
  expect(heard()).toEqual([]);
});

test("who wants silence in the room has it in the race, unless she asks for the tune", () => {
  const { go, music } = open();
  music.choose("off");
  expect(go("race")).toEqual([]);
  music.toggleRace();
  expect(heard()).toEqual(["race-music"]);
  expect(go("room")).toEqual([]);
  expect(open().music.level.value).toBe("off");
});

test("louder, the tune goes on where it was", () => {
  const { music } = open();
  Sounding.all[0]!.currentTime = 31;
  music.choose("10");
  expect(heard()).toEqual(["room-music"]);
  expect(Sounding.all[0]!.currentTime).toBe(31);
});

test("a tune from outside is played while it can be", async () => {
  open({ onlineTrack: async () => "blob:other" });
  await vi.waitFor(() => expect(heard()).toEqual(["blob:other"]));
  Sounding.all[0]!.paused = true;
  Sounding.all[0]!.onerror!();
  expect(heard()).toEqual(["room-music-quiet"]);
});

import { beforeEach, expect, test, vi } from "vitest";
import { createGrowthMemory } from "./growth";

const store = new Map<string, string>();
beforeEach(() => {
  store.clear();
  vi.stubGlobal("localStorage", {
    getItem: (name: string) => store.get(name) ?? null,
    setItem: (name: string, value: string) => void store.set(name, value),
  });
});

/** Everything that is played when she opens the room at these levels, one after another. */
function watch(levels: number[], account = "ann", hasMet = false) {
  const memory = createGrowthMemory();
  return levels.flatMap((level) => {
    const scenes: string[] = [];
    for (let due = memory.due(level, account, hasMet); due; due = memory.due(level, account, hasMet)) {
      scenes.push(due.name === "levelUp" ? `level ${due.level}` : due.name);
      memory.seen(due);
    }
    return scenes;
  });
}

test.each([
  ["out of the egg, while she looks on", [1, 2, 2], ["hatch"]],
  ["up to the fifth level in one evening", [1, 2, 3, 5], ["hatch", "grow", "level 4", "level 5"]],
  ["he was grown up before she had this phone", [4, 4], []],
  ["he has just grown up", [3], ["grow"]],
  ["nobody is signed in", [2, 3], [], ""],
])("%s", (_, levels, scenes, account = "ann") => expect(watch(levels, account)).toEqual(scenes));

test("the next day nothing is played again, and what she missed comes first", () => {
  expect(watch([2, 3, 4])).toEqual(["hatch", "grow", "level 4"]);
  expect(watch([6])).toEqual(["level 5", "level 6"]);
  expect(watch([6])).toEqual([]);
});

test("a new phone plays nothing that she has seen on her old one, only what is new", () => {
  expect(watch([2, 3], "ann", true)).toEqual(["grow"]);
  expect(watch([3, 4], "ben", true)).toEqual(["level 4"]);
  expect(watch([1, 2], "cleo", true)).toEqual(["hatch"]);
});

test("who was grown up when she came is no egg the next day", () => {
  createGrowthMemory().due(3, "ann");
  expect(createGrowthMemory().due(3, "ann")).toEqual({ name: "grow", level: 3 });
});

test("each learner of a phone sees him hatch", () => {
  expect(watch([2])).toEqual(["hatch"]);
  expect(watch([2], "ben")).toEqual(["hatch"]);
});

test("a full phone shows it once while the room is open", () => {
  vi.stubGlobal("localStorage", {
    getItem() {
      throw new Error("forbidden");
    },
    setItem() {
      throw new Error("full");
    },
  });
  vi.spyOn(console, "warn").mockImplementation(() => undefined);
  expect(watch([2, 2, 3, 4, 4])).toEqual(["hatch", "grow", "level 4"]);
});

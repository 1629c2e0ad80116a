import { expect, test, vi } from "vitest";
import { stateOf } from "./built.ts";
import { kinds, type Kind } from "./kinds.ts";

const changed = vi.hoisted(() => ({ file: "" }));
vi.mock("node:fs", async (original) => {
  const fs = await original<typeof import("node:fs")>();
  const readFileSync = (path: string, how: "utf8") =>
    fs.readFileSync(path, how) + (changed.file && path.endsWith(changed.file) ? "// changed" : "");
  return { ...fs, readFileSync };
});

test.each([
  ["a rule that the app shares", "rules/src/cloze.ts", "words", true],
  ["a rule of the words alone", "rules/src/cloze.ts", "programmes", false],
  ["how texts are read", "content/src/manuscript.ts", "programmes", true],
] satisfies [string, string, Kind, boolean][])("%s: %s, %s made anew: %s", (_, file, kind, isMadeAnew) => {
  const state = () => stateOf(kinds[kind].files.filter((name) => name.startsWith("src/")));
  const before = state();
  changed.file = file;
  const after = state();
  changed.file = "";
  expect(after !== before).toBe(isMadeAnew);
});

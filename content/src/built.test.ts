import { expect, test, vi } from "vitest";
import { stateOf } from "./built.ts";
import { kinds, type Kind } from "./kinds.ts";
import { contentFolder } from "./manuscript.ts";

const { changed, read } = vi.hoisted(() => ({ changed: { file: "" }, read: new Set<string>() }));
vi.mock("node:fs", async (original) => {
  const fs = await original<typeof import("node:fs")>();
  const readFileSync = (path: string, how: "utf8") => {
    read.add(path);
    const text = fs.readFileSync(path, how);
    return changed.file && path.endsWith(changed.file) ? `${text}// changed` : text;
  };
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

test.each(Object.keys(kinds) as Kind[])("%s: a change of any text that it reads makes it anew", async (kind) => {
  const { files, build } = kinds[kind];
  read.clear();
  await build(() => []);
  const texts = [...read]
    .filter((path) => path.startsWith(contentFolder))
    .map((path) => path.slice(contentFolder.length))
    .filter((file) => !/^(\.\.|src|built)\//.test(file));
  const isNamed = (file: string) =>
    files.some((name) => file === name || (name.endsWith("/") && file.startsWith(name)));
  expect(files).toContain(`src/${kind}.ts`);
  expect(texts.filter((file) => !isNamed(file))).toEqual([]);
});

import { createHash } from "node:crypto";
import { existsSync, mkdirSync, readFileSync, readdirSync, renameSync, rmSync, statSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path/posix";
import { setTimeout } from "node:timers/promises";
import { contentFolder } from "./manuscript.ts";

const built = `${contentFolder}built/`;

/** Makes `data` once for each state of its inputs. Its `version` changes only when the data does. */
export async function madeData<T>(name: string, inputs: string, make: () => T | Promise<T>) {
  const folder = await madeFiles(name, inputs, async (draft) => {
    const data = JSON.stringify(await make());
    writeFileSync(`${draft}/data.json`, data, { flush: true }); // a power cut would leave empty files
    writeFileSync(`${draft}/version`, hashOf(data), { flush: true });
  });
  return { version: versionIn(folder), read: () => JSON.parse(readFileSync(`${folder}/data.json`, "utf8")) as T };
}

const versionIn = (folder: string) => readFileSync(`${folder}/version`, "utf8");

/** Its version, when it has been made already. */
export function versionOf(name: string, inputs: string) {
  const folder = `${built}${name}-${inputs}`;
  return existsSync(folder) ? versionIn(folder) : undefined;
}

/** The same for a folder of files. One process makes it, the others wait for it: test runs start many at once. */
export async function madeFiles(name: string, inputs: string, make: (draft: string) => unknown) {
  const folder = `${built}${name}-${inputs}`;
  while (!existsSync(folder))
    await makeAlone(folder, async () => {
      // Renamed when complete, so that a build that was stopped leaves nothing that looks whole.
      const draft = `${folder}.draft`;
      rmSync(draft, { recursive: true, force: true });
      mkdirSync(draft);
      await make(draft);
      await moveWhole(draft, folder);
      clearBefore(name, folder);
    });
  return folder;
}

/** Windows refuses for a moment while somebody still reads what has just been written, such as its virus scanner. */
export async function moveWhole(draft: string, place: string) {
  for (let tries = 0; ; tries++)
    try {
      return renameSync(draft, place);
    } catch (error) {
      if (process.platform !== "win32" || existsSync(place) || tries === 50) throw error;
      await setTimeout(100);
    }
}

async function makeAlone(folder: string, make: () => unknown) {
  const lock = `${folder}.lock`;
  mkdirSync(built, { recursive: true });
  try {
    mkdirSync(lock);
  } catch {
    await setTimeout(200);
    const { mtimeMs } = statSync(lock, { throwIfNoEntry: false }) ?? { mtimeMs: Date.now() };
    // Whoever held it this long is gone.
    if (Date.now() - mtimeMs > 180_000) rmSync(lock, { recursive: true, force: true });
    return;
  }
  try {
    if (!existsSync(folder)) await make();
  } finally {
    rmSync(lock, { recursive: true, force: true });
  }
}

/** What was made of earlier states goes; somebody may still be reading the last one. */
function clearBefore(name: string, newest: string) {
  for (const entry of readdirSync(built)) {
    const path = built + entry;
    if (path === newest || !(entry.startsWith(`${name}-`) || !entry.includes("-"))) continue;
    const age = Date.now() - (statSync(path, { throwIfNoEntry: false })?.mtimeMs ?? Date.now());
    if (age > 600_000) rmSync(path, { recursive: true, force: true });
  }
}

/**
 * Changes with everything that a build reads: files and folders of the manuscript, as "books.yaml" or "words/". A module
 * of `src/` stands for those that it imports as well, the rules that the app shares among them.
 */
export function stateOf(files: string[], ...further: string[]) {
  const hash = createHash("sha256").update(further.join());
  const seen = new Set<string>();
  const add = (file: string) => {
    if (seen.has(file)) return;
    seen.add(file);
    const path = contentFolder + file;
    if (file.endsWith("/"))
      return readdirSync(path, { withFileTypes: true }).forEach((entry) =>
        add(`${file}${entry.name}${entry.isDirectory() ? "/" : ""}`),
      );
    // Films are large, and one that was made anew has another size.
    const text = /\.(mp4|m4a|webp)$/.test(file) ? String(statSync(path).size) : readFileSync(path, "utf8");
    hash.update(`${file}\n${text}`);
    if (file.endsWith(".ts"))
      for (const [, imported] of text.matchAll(/^(?:import|export) (?!type)[^;]*? from "(\.[^"]+|@velmo\/rules)"/gm))
        add(imported === "@velmo/rules" ? "../rules/src/index.ts" : join(dirname(file), imported!));
  };
  files.forEach(add);
  return hash.digest("hex").slice(0, 16);
}

export const hashOf = (text: string) => createHash("sha256").update(text).digest("hex").slice(0, 16);

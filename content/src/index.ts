import { createHash } from "node:crypto";
import { existsSync, mkdirSync, readFileSync, readdirSync, renameSync, writeFileSync } from "node:fs";
import { buildContent } from "./build.ts";
import { contentFolder } from "./manuscript.ts";
import type { Content } from "./types.ts";

export { optionsFrom, type OptionWord } from "./options.ts";
export type * from "./types.ts";

const builtFolder = `${contentFolder}built/`;

/** The built content; it is built anew when a text of the manuscript or a rule of the build has changed. */
export async function loadContent(): Promise<Content> {
  const version = inputsVersion();
  const file = `${builtFolder}content-${version}.json`;
  if (existsSync(file)) return JSON.parse(readFileSync(file, "utf8")) as Content;
  const content = await buildContent(version);
  mkdirSync(builtFolder, { recursive: true });
  // Renamed when complete: another process may be reading or building at the same moment.
  writeFileSync(`${file}.${process.pid}`, JSON.stringify(content));
  renameSync(`${file}.${process.pid}`, file);
  return content;
}

function inputsVersion() {
  const hash = createHash("sha256");
  for (const entry of readdirSync(contentFolder, { recursive: true, withFileTypes: true })) {
    const path = `${entry.parentPath}/${entry.name}`;
    if (entry.isFile() && /\.(yaml|tsv|txt|ts|svg)$/.test(entry.name) && !path.includes("node_modules") && !path.startsWith(builtFolder)) hash.update(readFileSync(path));
  }
  return hash.digest("hex").slice(0, 16);
}

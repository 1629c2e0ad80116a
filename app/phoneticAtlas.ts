import { fileURLToPath } from "node:url";
import { runnerImport, type Plugin } from "vite";

const name = "virtual:phonetic-atlas";
const manuscript = fileURLToPath(new URL("../content/src/atlas.ts", import.meta.url));

/** The chart of the sounds becomes a part of the app when it is built: it needs no network, and its texts stay in the manuscript. */
export const phoneticAtlas = (): Plugin => ({
  name: "phonetic-atlas",
  resolveId: (id) => (id === name ? `\0${name}` : undefined),
  async load(id) {
    if (id !== `\0${name}`) return undefined;
    const { module } = await runnerImport<typeof import("../content/src/atlas.ts")>(manuscript);
    return `export const PHONETIC_ATLAS = ${JSON.stringify(module.phoneticAtlas())};`;
  },
});

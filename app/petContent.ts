import { fileURLToPath } from "node:url";
import { runnerImport, type Plugin } from "vite";

const manuscript = fileURLToPath(new URL("../content/src/pet.ts", import.meta.url));
type Manuscript = typeof import("../content/src/pet.ts");

const things = "virtual:pet-things";
/** What the page shows of each. All others are the server's rules. */
const shown = "id slot name style color trim mark pattern model icon from free with empty effect level".split(" ");
/** A part of what he says: "virtual:pet-lines/refusals". */
const lines = "virtual:pet-lines/";

/** Zolu's things and lines become a part of his page when it is built, so that nothing waits for them. */
export const petContent = (): Plugin => ({
  name: "pet-content",
  resolveId: (id) => (id === things || id.startsWith(lines) ? `\0${id}` : undefined),
  async load(id) {
    const name = id.slice(1);
    if (id[0] !== "\0" || !(name === things || name.startsWith(lines))) return undefined;
    const { readPetFile, readPetThings } = (await runnerImport<Manuscript>(manuscript)).module;
    const content =
      name === things ? readPetThings() : readPetFile<Record<string, unknown>>("voice")[name.slice(lines.length)];
    if (!content) throw new Error(`nothing in content/pet for ${name}`);
    return `export default ${JSON.stringify(content, name === things ? shown : undefined)};`;
  },
});

// Lays a compressed copy beside each text of the built app, and beside the room's model, so that the server only has to hand
// it out.
import { readdir, readFile, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import { promisify } from "node:util";
import { brotliCompress, gzip } from "node:zlib";

const dist = fileURLToPath(new URL("../app/dist", import.meta.url));
const texts = (await readdir(dist, { recursive: true })).filter((name) =>
  /\.(js|css|html|svg|json|txt|glb)$/.test(name),
);

await Promise.all(
  texts.map(async (name) => {
    const file = join(dist, name);
    const text = await readFile(file);
    if (text.length < 1000) return;
    await Promise.all([
      promisify(brotliCompress)(text).then((small) => writeFile(`${file}.br`, small)),
      promisify(gzip)(text, { level: 9 }).then((small) => writeFile(`${file}.gz`, small)),
    ]);
  }),
);

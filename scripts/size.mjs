// What a phone has to fetch, compressed, before a new learner sees the home, and before she sees the pet's room.
// Fails when that grows too heavy.
import { readFileSync } from "node:fs";
import { gzipSync } from "node:zlib";

const screens = [
  {
    name: "first screen",
    manifest: "manifest",
    entries: ["index.html", "src/features/home/home.vue"],
    script: 107,
    all: 250,
  },
  // Until the first panel stands. The picture in three dimensions, and what only some open, come later.
  { name: "pet's room", manifest: "room", entries: ["room.html"], script: 60, all: 330 },
];
const dist = new URL("../app/dist/", import.meta.url);

for (const { name: screen, manifest, entries, ...most } of screens) {
  const chunks = JSON.parse(readFileSync(new URL(`.vite/${manifest}.json`, dist), "utf8"));
  const files = new Set([entries[0]]);
  const seen = new Set();
  function fetched(name) {
    if (seen.has(name)) return;
    seen.add(name);
    const { file, css = [], assets = [], imports = [] } = chunks[name];
    // Every picture that the code knows counts, also one that this screen doesn't show. Sounds are fetched when they are first heard, rare signs when one is first shown.
    for (const needed of [file, ...css, ...assets]) if (!/\.wav$|\/rareSigns-/.test(needed)) files.add(needed);
    imports.forEach(fetched);
  }
  entries.forEach(fetched);

  const size = { script: 0, all: 0 };
  for (const file of files) {
    const bytes = gzipSync(readFileSync(new URL(file, dist))).length / 1000;
    size.all += bytes;
    if (file.endsWith(".js")) size.script += bytes;
  }
  for (const [kind, name] of Object.entries({ script: "script", all: "all together" })) {
    console.log(`${screen}, ${name}: ${size[kind].toFixed(1)} of ${most[kind]} KB`);
    if (size[kind] > most[kind]) process.exitCode = 1;
  }
}

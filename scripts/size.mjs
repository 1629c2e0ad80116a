// What a new learner's phone has to fetch before she sees the home, compressed. Fails when that grows too heavy.
import { readFileSync } from "node:fs";
import { gzipSync } from "node:zlib";

const most = { script: 105_000, all: 250_000 };
const dist = new URL("../app/dist/", import.meta.url);
const chunks = JSON.parse(readFileSync(new URL(".vite/manifest.json", dist), "utf8"));

const files = new Set(["index.html"]);
const seen = new Set();
function fetched(name) {
  if (seen.has(name)) return;
  seen.add(name);
  const { file, css = [], assets = [], imports = [] } = chunks[name];
  // Every picture that the code knows counts, also one that this screen doesn't show. Sounds are fetched when they are first heard.
  for (const needed of [file, ...css, ...assets]) if (!needed.endsWith(".wav")) files.add(needed);
  imports.forEach(fetched);
}
fetched("index.html");
fetched("src/features/home/home.vue");

const size = { script: 0, all: 0 };
for (const file of files) {
  const bytes = gzipSync(readFileSync(new URL(file, dist))).length;
  size.all += bytes;
  if (file.endsWith(".js")) size.script += bytes;
}

for (const [kind, name] of Object.entries({ script: "script", all: "all together" })) {
  console.log(`first screen, ${name}: ${(size[kind] / 1000).toFixed(1)} of ${most[kind] / 1000} KB`);
  if (size[kind] > most[kind]) process.exitCode = 1;
}

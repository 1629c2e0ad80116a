// Draws the icons with which the app lies on a phone's home screen, from Zolu's own face: `node scripts/icons.mjs`.
import { mkdirSync, readFileSync } from "node:fs";
import { createRequire } from "node:module";
import { fileURLToPath } from "node:url";

const sharp = createRequire(new URL("../server/package.json", import.meta.url))("sharp");
const face = readFileSync(new URL("../app/art/zolu/face.svg", import.meta.url), "utf8");
const [, , width, height] = /viewBox="([^"]+)"/.exec(face)[1].split(" ").map(Number);
const folder = fileURLToPath(new URL("../app/public/icons/", import.meta.url));
mkdirSync(folder, { recursive: true });

/** `share` of the side is his face; `corner` rounds what no phone cuts into a shape of its own. */
const icons = [
  { name: "192", size: 192, share: 0.74, corner: 0.22 },
  { name: "512", size: 512, share: 0.74, corner: 0.22 },
  { name: "maskable", size: 512, share: 0.6, corner: 0 },
  { name: "iphone", size: 180, share: 0.72, corner: 0 },
];
for (const { name, size, share, corner } of icons) {
  const ground = `<svg xmlns="http://www.w3.org/2000/svg" width="${size}" height="${size}"><defs><linearGradient id="sky" x2="0" y2="1"><stop stop-color="#b9ecf4"/><stop offset="1" stop-color="#7fd3e2"/></linearGradient></defs><rect width="${size}" height="${size}" rx="${size * corner}" fill="url(#sky)"/></svg>`;
  const wide = Math.round(size * share);
  const drawn = await sharp(Buffer.from(face), { density: (72 * wide * 2) / width })
    .resize(wide)
    .png()
    .toBuffer();
  const tall = Math.round((wide * height) / width);
  await sharp(Buffer.from(ground))
    .composite([{ input: drawn, left: Math.round((size - wide) / 2), top: Math.round((size - tall) / 2) }])
    .png({ compressionLevel: 9, palette: true })
    .toFile(`${folder}${name}.png`);
}

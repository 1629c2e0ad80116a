// Cuts the discs that turn in the word player, and the picture that the lock screen shows, from the app's drawings.
import { mkdirSync, readFileSync } from "node:fs";
import { fileURLToPath } from "node:url";
import sharp from "sharp";

const at = (path) => fileURLToPath(new URL(`../${path}`, import.meta.url));
const target = at("app/public/resource/zuzozaz/img/appImage/");
mkdirSync(target, { recursive: true });

const covers =
  "teddy-bear castle locomotive fountain-pen elephant puzzle-piece compass suitcase speech-bubble newspaper backpack key"
    .split(" ")
    .map((name) => `content/covers/${name}.svg`);
const pictures = ["rainbow", "drum", "welcome"].map((name) => `app/art/pictures/${name}.svg`);
const side = 480;
const circle = (radius, more) => `<circle cx="${side / 2}" cy="${side / 2}" r="${radius}" ${more}/>`;
const drawn = (inside) =>
  Buffer.from(`<svg xmlns="http://www.w3.org/2000/svg" width="${side}" height="${side}">${inside}</svg>`);
const grooves = drawn(
  [232, 222, 212, 202]
    .map((radius) => circle(radius, `fill="none" stroke="#fffdf7" stroke-opacity=".5" stroke-width="2"`))
    .join(""),
);

for (const [index, file] of ["app/art/discs/pond.svg", ...covers, ...pictures].entries()) {
  const picture = await sharp(readFileSync(at(file)), { density: 300 })
    .resize(side, side, { fit: "cover" })
    .toBuffer();
  await sharp(picture)
    .composite([...(index ? [{ input: grooves }] : []), { input: drawn(circle(side / 2, "")), blend: "dest-in" }])
    .png({ palette: true, quality: 80, effort: 10 })
    .toFile(`${target}sh${index + 1}.png`);
}

const icon = 192;
const face = await sharp(readFileSync(at("app/art/zolu/face.svg")), { density: 600 })
  .resize(150, 150, { fit: "contain", background: "#0000" })
  .toBuffer();
await sharp({ create: { width: icon, height: icon, channels: 3, background: "#86d6e8" } })
  .composite([{ input: face }])
  .png({ palette: true, quality: 90, effort: 10 })
  .toFile(`${target}appiconsmall.png`);

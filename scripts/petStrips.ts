// What an animator looks at: everything that Zolu does in twelve moments, from the front and from the side, dressed. Pictures go
// to test-results/strips: `node --import tsx scripts/petStrips.ts`, or only some: `… dance eat:apple fish`. Needs a Chromium, as
// petPictures.ts does.
import { mkdirSync, writeFileSync } from "node:fs";
import { fileURLToPath } from "node:url";
import { readPetThings } from "@velmo/content";
import type { openStrips, StripWish } from "../app/src/parts/studio.ts";
import { ACTION_DURATIONS, sceneSeconds } from "../app/src/room/seconds.ts";
import type { DuckAction, YardThing } from "../app/src/room/view.ts";
import { openPetPage } from "./petPage.ts";

declare const openStudio: () => Promise<{ openStrips: typeof openStrips }>;

type Strip = Omit<StripWish, "label"> & { action: DuckAction };
const does = (name: keyof typeof ACTION_DURATIONS, more = {}): Strip => ({
  action: { name, ...more } as DuckAction,
  seconds: ACTION_DURATIONS[name],
});
const things = readPetThings();
const foods = things.filter(({ slot }) => slot === "food").map(({ id }) => id);
const eats = (food: string) => does(food === "milk" ? "drinkMilk" : food === "cola" ? "sipCola" : "feed", { food });
const plays = (Object.keys(ACTION_DURATIONS) as (keyof typeof ACTION_DURATIONS)[]).filter(
  (name) => !/feed|drink|sip/.test(name),
);
/** Where such a thing stands in the yard. */
const yard = {
  flowers: [-2.6, 2.9],
  tree: [0, -2.45],
  rabbit: [1.1, 1.77],
  bird: [-1.08, -2.04],
  pond: [1.98, 0.48],
  hills: [0, -9],
  road: [0, -9],
  sun: [3, -9],
  moon: [3, -9],
  mailbox: [1.6, 3.4],
  lamp: [0.99, 2.88],
  pet: [0, 1.68],
} satisfies Record<YardThing, [number, number]>;

const strips: Record<string, Strip> = {
  ...Object.fromEntries(plays.map((name) => [name, does(name)])),
  ...Object.fromEntries(foods.map((food) => [`eat:${food}`, eats(food)])),
  ...Object.fromEntries(plays.map((name) => [`young:${name}`, { ...does(name), level: 2 }])),
  noticeItem: does("noticeItem", { at: { x: 2.3, y: 2, z: -1 } }),
  "young:noticeItem": { ...does("noticeItem", { at: { x: 2.3, y: 2, z: -1 } }), level: 2 },
  "egg:rock": { ...does("shellRock"), level: 1 },
  "egg:knock": { ...does("shellKnock"), level: 1 },
  hatch: { action: { name: "hatch" }, level: 2, seconds: sceneSeconds.hatching },
  grow: { action: { name: "grow" }, seconds: sceneSeconds.growing },
  levelUp: { action: { name: "levelUp" }, seconds: 2.4 },
  walk: { action: { name: "walk", to: { x: 1.2, z: 0.8 } }, seconds: 3 },
  "young:walk": { action: { name: "walk", to: { x: 1.2, z: 0.8 } }, seconds: 3, level: 2 },
  sleep: { action: { name: "sleep" }, seconds: 4 },
  wake: { action: { name: "wake" }, seconds: 3 },
  ...Object.fromEntries(
    Object.entries(yard).map(([what, [x, z]]) => [
      `explore:${what}`,
      { action: { name: "explore", what: what as YardThing, at: { x, y: 0, z } }, seconds: 3.1 },
    ]),
  ),
  slide: { action: { name: "slide" }, seconds: 4.4 },
  fish: { action: { name: "fish" }, seconds: 3.6 },
  "fish:caught": { action: { name: "fish" }, from: 3, seconds: 6.7, pull: [3, 4.1] },
  "fish:weak": { action: { name: "fish" }, from: 3, seconds: 5, pull: [3, 3.5] },
  "fish:strong": { action: { name: "fish" }, from: 3, seconds: 6, pull: [3, 4.5] },
};
const asked = process.argv.slice(2);
const thing = (id: string) => things.find((one) => one.id === id)!;
const wears = { outfit: thing("Raincoat"), hat: thing("rainHat"), wings: thing("softAngelWings") };

const folder = fileURLToPath(new URL("../test-results/strips/", import.meta.url));
mkdirSync(folder, { recursive: true });
const { page, close } = await openPetPage();
await page.waitForFunction(() => "openStudio" in window);
const strip = await page.evaluateHandle(async () => (await openStudio()).openStrips());
for (const [label, wish] of Object.entries(strips)) {
  if (asked.length && !asked.some((name) => label === name || label.startsWith(`${name}:`))) continue;
  const picture = await strip.evaluate((draw, what) => draw(what), { label, wears, ...wish });
  writeFileSync(`${folder}${label.replace(":", "-")}.png`, Buffer.from(picture.split(",")[1]!, "base64"));
}
await close();

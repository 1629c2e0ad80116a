// What an animator looks at: a movement of Zolu's in twelve moments, from the front and from the side, dressed. Pictures go to
// test-results/strips: `node --import tsx scripts/petStrips.ts dance hop feed:apple`. Needs a Chromium, as petPictures.ts does.
import { mkdirSync, writeFileSync } from "node:fs";
import { fileURLToPath } from "node:url";
import { chromium } from "@playwright/test";
import { readPetThings } from "@velmo/content";
import { serveParts } from "../app/parts.ts";
import type { openStrips } from "../app/src/parts/studio.ts";
import { ACTION_DURATIONS } from "../app/src/room/seconds.ts";
import type { DuckAction } from "../app/src/room/view.ts";

declare const openStudio: () => Promise<{ openStrips: typeof openStrips }>;

const all = Object.keys(ACTION_DURATIONS).filter((name) => !/shell|playGame|feed|drink|sip/.test(name));
const foods = ["feed:cookie", "feed:apple", "feed:berryCake", "feed:dumplings", "drinkMilk:milk", "sipCola:cola"];
const asked = process.argv.slice(2);
const things = readPetThings();
const thing = (id: string) => things.find((one) => one.id === id)!;
const wears = { outfit: thing("Raincoat"), hat: thing("rainHat"), wings: thing("softAngelWings") };

const folder = fileURLToPath(new URL("../test-results/strips/", import.meta.url));
mkdirSync(folder, { recursive: true });
const parts = await serveParts();
const browser = await chromium.launch({
  executablePath: process.env.CHROMIUM ?? "/usr/bin/chromium",
  args: ["--use-angle=swiftshader", "--enable-unsafe-swiftshader", "--no-sandbox"],
});
const page = await browser.newPage();
page.on("pageerror", (error) => console.error(error.message));
await page.goto(`${parts.address}?bare#/zolu`);
await page.waitForFunction(() => "openStudio" in window);
const strip = await page.evaluateHandle(async () => (await openStudio()).openStrips());
for (const label of asked.length ? asked : [...all, ...foods]) {
  const [name, food] = label.split(":");
  const action = { name, ...(food && { food }), ...(name === "noticeItem" && { at: { x: 2.3, y: 2, z: -1 } }) };
  const wish = {
    label,
    wears,
    action: action as DuckAction,
    seconds: ACTION_DURATIONS[name as keyof typeof ACTION_DURATIONS],
  };
  const picture = await strip.evaluate((draw, what) => draw(what), wish);
  writeFileSync(`${folder}${label.replace(":", "-")}.png`, Buffer.from(picture.split(",")[1]!, "base64"));
}
await browser.close();
await parts.close();

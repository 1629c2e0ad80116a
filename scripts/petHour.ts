// An hour in Zolu's room, played in a few minutes: he dances, eats, walks, changes his clothes and has friends in. Prints every
// ten minutes what the page holds: `node --import tsx scripts/petHour.ts`. It mustn't grow. Needs a Chromium.
import type { DuckAction, RoomLayout, RoomView } from "../app/src/room/view.ts";
import { openPetPage } from "./petPage.ts";

type View = RoomView & { cost(): { geometries: number; textures: number } };
declare const view: View;

const actions: DuckAction[] = [
  { name: "dance" },
  { name: "feed", food: "apple" },
  { name: "walk", to: { x: 1.5, z: 1 } },
  { name: "jumpRope" },
  { name: "drinkMilk", food: "milk" },
  { name: "walk", to: { x: -1.5, z: 1.4 } },
];
const layouts: RoomLayout[] = [
  { outfit: "Raincoat", hat: "rainHat" },
  { outfit: "Detective", hat: "detectHat", rug: "firefly" },
  { wings: "softAngelWings", bed: "starBed", hair: "highPonyRose" },
];
const friends = ["A", "B", "C"].map((code) => ({ code, level: 4, wears: { hat: "sunStraw" } }));

const { page, close } = await openPetPage({ viewport: { width: 375, height: 812 } }, async (opened) => {
  // Without a graphics card an hour of drawing takes more than an hour, and it keeps nothing.
  await opened.addInitScript("WebGL2RenderingContext.prototype.drawElements = () => {}");
  await opened.clock.install();
});
await page.clock.runFor(1000);
await page.waitForFunction(() => "openScene" in window, undefined, { polling: 100 });
await page.evaluate("void openScene({ hour: () => 11 }).then((opened) => (window.view = opened))");
while (!(await page.evaluate(() => "view" in window))) await page.clock.runFor(100);

const devtools = await page.context().newCDPSession(page);
await devtools.send("Performance.enable");
async function held() {
  await devtools.send("HeapProfiler.collectGarbage");
  const { metrics } = await devtools.send("Performance.getMetrics");
  const of = (name: string) => metrics.find((metric) => metric.name === name)!.value;
  const { geometries, textures } = await page.evaluate(() => view.cost());
  return { megabytes: (of("JSHeapUsedSize") / 2 ** 20).toFixed(1), nodes: of("Nodes"), geometries, textures };
}

for (let minute = 0; minute <= 60; minute++) {
  const wish = { layout: layouts[minute % 3]!, guests: friends.slice(0, minute % 4), action: actions[minute % 6]! };
  await page.evaluate(({ layout, guests, action }) => {
    view.show(layout, { level: 4 }, { guests });
    void view.perform(action);
  }, wish);
  await page.clock.runFor(60_000);
  if (minute % 10 === 0) console.log(`after ${minute} minutes:`, JSON.stringify(await held()));
}
await close();

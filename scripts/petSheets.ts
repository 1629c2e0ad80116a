// What a tailor and a joiner look at: each thing to wear on him, from the front and the side, by day and by lamp; then hat,
// coat, wings and all the rest together while he waves; then his room with every piece of furniture. Sheets go to
// test-results/sheets: `node --import tsx scripts/petSheets.ts`, or only some: `… hat wings`, `… together`, `… rooms`,
// `… sunStraw`. Needs a Chromium, as petPictures.ts does.
import { mkdirSync } from "node:fs";
import { fileURLToPath } from "node:url";
import { readPetThings, type PetThing } from "@velmo/content";
import type { openStrips, StripWish } from "../app/src/parts/studio.ts";
import { roomSlots, wearSlots } from "../app/src/room/scene/slots.ts";
import type { RoomLayout, RoomView } from "../app/src/room/view.ts";
import { openPetPage } from "./petPage.ts";

declare const openStudio: () => Promise<{ openStrips: typeof openStrips }>;
declare const openScene: (options: object) => Promise<RoomView>;

const things = readPetThings().filter((thing) => !thing.empty);
const ofSlot = (slot: string) => things.filter((thing) => thing.slot === slot);
const asked = process.argv.slice(2);
const wants = (...names: string[]) => !asked.length || names.some((name) => asked.includes(name));
const hours = [11, 21];

/** The n-th of everything: as many of them as the longest list is long show each thing once. */
const nth = (slots: readonly string[], n: number) =>
  Object.fromEntries(
    slots
      .map((slot) => [slot, ofSlot(slot)] as const)
      .flatMap(([slot, all]) => (all.length ? [[slot, all[n % all.length]!]] : [])),
  );

const folder = fileURLToPath(new URL("../test-results/sheets/", import.meta.url));
mkdirSync(folder, { recursive: true });
const { browser, page, close } = await openPetPage({ viewport: { width: 375, height: 640 } });
await page.waitForFunction(() => "openStudio" in window);
const strip = await page.evaluateHandle(async () => (await openStudio()).openStrips());

type Card = { name: string; pictures: string[] };
const paper = await browser.newPage({ viewport: { width: 1440, height: 100 } });
/** Three in a row, and as many on a sheet as an eye can judge. */
async function lay(title: string, cards: Card[], perSheet = 6) {
  for (let from = 0; from < cards.length; from += perSheet) {
    const drawn = cards
      .slice(from, from + perSheet)
      .map(
        ({ name, pictures }) =>
          `<figure><figcaption>${name}</figcaption>${pictures.map((picture) => `<img src="${picture}">`).join("")}</figure>`,
      );
    await paper.setContent(
      `<style>body{margin:0;display:flex;flex-wrap:wrap;font:13px sans-serif}figure{margin:0;width:33.3%}</style>${drawn.join("")}`,
    );
    await paper.screenshot({ path: `${folder}${title}-${from / perSheet + 1}.png`, fullPage: true });
  }
}
const draw = async (name: string, wish: Omit<StripWish, "label">): Promise<Card> => {
  const pictures = [];
  for (const hour of hours)
    pictures.push(
      await strip.evaluate((make, what) => make(what), {
        label: "",
        hour,
        count: 1,
        size: [236, 250],
        ...wish,
      } as StripWish),
    );
  return { name, pictures };
};

const sailor = things.find(({ id }) => id === "Sailor")!;
for (const slot of wearSlots) {
  const cards = [];
  for (const thing of ofSlot(slot))
    if (wants(slot, thing.id))
      cards.push(
        await draw(thing.id, { wears: { outfit: sailor, [slot]: thing }, seconds: 0.2, near: 0.97, high: 1.3 }),
      );
  await lay(slot, cards);
}
if (wants("together")) {
  const cards = [];
  for (let n = 0; n < ofSlot("hat").length; n++) {
    const { hair: _, ...wears } = nth(wearSlots, n);
    const name = Object.values(wears)
      .map(({ id }: PetThing) => id)
      .join(" ");
    cards.push(await draw(name, { wears, action: { name: "wave" }, seconds: 1.6, near: 0.9, high: 1.35 }));
  }
  await lay("together", cards);
}
if (wants("rooms")) {
  await page.setViewportSize({ width: 470, height: 430 });
  const cards = [];
  for (let n = 0; n < Math.max(...roomSlots.map((slot) => ofSlot(slot).length)); n++) {
    const layout: RoomLayout = Object.fromEntries(
      Object.entries(nth(roomSlots, n)).map(([slot, { id }]) => [slot, id]),
    );
    const pictures = [];
    for (const hour of hours) {
      await page.evaluate(
        async ([at, wish]) => {
          const host = document.createElement("div");
          host.style.cssText = "position:fixed;inset:0;z-index:9;background:#fff";
          document.body.append(host);
          const view = await openScene({
            host,
            hour: () => at,
            calm: () => true,
            tell: ({ news }: { news: string }) => news === "ready" && (host.id = "ready"),
          });
          view.show(wish, { level: 3 });
          void view.look("room");
          Object.assign(window, { close: () => (view.dispose(), host.remove()) });
        },
        [hour, layout] as const,
      );
      await page.locator("#ready").waitFor();
      await page.waitForTimeout(2500);
      const seen = await page.screenshot({ timeout: 60_000 });
      pictures.push(`data:image/png;base64,${seen.toString("base64")}`);
      await page.evaluate("close()");
    }
    cards.push({ name: Object.values(layout).join(" "), pictures });
  }
  await lay("room", cards, 3);
}
await close();

// Takes the pictures of Zolu's things anew, from what he really wears and has: `node --import tsx scripts/petPictures.ts`,
// or only some of them: `… sunStraw cloudBed`. `him` takes those of phones that can't draw his room. Needs a Chromium
// (`chromium` in the path, or its path in `CHROMIUM`).
import { mkdirSync, writeFileSync } from "node:fs";
import { fileURLToPath } from "node:url";
import { readPetThings, type PetThing } from "@velmo/content";
import type { openStill } from "../app/src/parts/studio.ts";
import { openPetPage } from "./petPage.ts";

declare const openStudio: () => Promise<{ openStill: typeof openStill }>;
declare const openScene: (options: object) => Promise<{
  show(layout: object, growth: object, company: object): void;
  perform(action: object): Promise<string>;
  look(at: string): Promise<string>;
}>;

const here = (path: string) => fileURLToPath(new URL(path, import.meta.url));
const collection = here("../app/public/hybrid/html/zolu-pet/collection/");
const stills = here("../app/src/room/still/");
const save = (path: string, picture: string) => writeFileSync(path, Buffer.from(picture.split(",")[1]!, "base64"));

const asked = process.argv.slice(2);
const wants = (name: string) => !asked.length || asked.includes(name);
/** Foods, plays and what the room has anyway are drawn by hand. */
const isMade = ({ style, slot }: PetThing) => style !== undefined || slot === "outfit" || slot === "scenery";

const { page, close } = await openPetPage({ viewport: { width: 450, height: 975 }, deviceScaleFactor: 1.25 });
await page.waitForFunction(() => "openStudio" in window);
const studio = await page.evaluateHandle(async () => (await openStudio()).openStill());

mkdirSync(collection, { recursive: true });
for (const thing of readPetThings().filter(isMade)) {
  if (!wants(thing.id)) continue;
  const picture = await studio.evaluate((still, one) => still.shoot(one), thing);
  save(`${collection}${thing.id}.webp`, picture);
}

if (wants("him")) {
  const ages = await studio.evaluate((still) => still.ages());
  ["grown", "hatchling", "egg"].forEach((name, age) => save(`${stills}${name}.webp`, ages[age]!));
  // His room without him, and his bed with him.
  for (const [name, hour, company, sleeps] of [
    ["day", 11, { preview: true }, false],
    ["night", 21, { preview: true }, false],
    ["asleep", 21, {}, true],
  ] as const) {
    await page.evaluate(
      async ([at, others, isAsleep]) => {
        const host = document.createElement("div");
        host.id = "whole";
        host.style.cssText = "position:fixed;inset:0;z-index:9;background:#fff";
        document.querySelector("#whole")?.remove();
        document.body.append(host);
        const view = await openScene({ host, hour: () => at, calm: () => true });
        view.show({}, { level: 3 }, others);
        if (isAsleep) await view.perform({ name: "sleep", atOnce: true });
      },
      [hour, company, sleeps] as const,
    );
    await page.waitForTimeout(6000);
    const seen = (await page.screenshot({ timeout: 120_000 })).toString("base64");
    const picture = await page.evaluate(async (data) => {
      const image = new Image();
      image.src = `data:image/png;base64,${data}`;
      await image.decode();
      const canvas = Object.assign(document.createElement("canvas"), { width: image.width, height: image.height });
      canvas.getContext("2d")!.drawImage(image, 0, 0);
      return canvas.toDataURL("image/webp", 0.8);
    }, seen);
    save(`${stills}${name}.webp`, picture);
  }
}
await close();

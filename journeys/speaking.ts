import { mkdtempSync, readFileSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { Learner, test as base } from "./learner.ts";

type Microphone = {
  /** A recording that she speaks with, once; without one the microphone beeps. */
  says?: string;
  /** Undecided, as on a new phone: the browser is going to ask. */
  isAllowed?: boolean | "undecided";
  /** Another server than the journeys' own. */
  at?: string;
};

/** She takes a breath first: a busy machine opens its microphone slowly. */
export const breathMs = 2500;
function withBreath(name: string) {
  const spoken = readFileSync(new URL(`../server/src/providers/speech/fixtures/${name}.wav`, import.meta.url));
  const breath = Buffer.alloc(32 * breathMs);
  // What a studio wrote about itself stands before the sound; the browser's microphone would trip over it.
  const samples = spoken.subarray(spoken.indexOf("data") + 8);
  const file = Buffer.concat([spoken.subarray(0, 36), Buffer.from("data????"), breath, samples]);
  file.writeUInt32LE(file.length - 8, 4);
  file.writeUInt32LE(file.length - 44, 40);
  const path = join(mkdtempSync(join(tmpdir(), "speaking-")), `${name}.wav`);
  writeFileSync(path, file);
  return path;
}

/** Somebody with a microphone, in a browser of her own: `await speaker({ says: "native-busy" })`. */
export const test = base.extend<{ speaker: (microphone?: Microphone) => Promise<Learner> }>({
  speaker: async ({ playwright, launchOptions, baseURL, viewport, locale, hasTouch, isMobile }, use) => {
    const browsers: { close(): Promise<void> }[] = [];
    await use(async ({ says, isAllowed = true, at } = {}) => {
      const args = ["--use-fake-device-for-media-stream"];
      if (says) args.push(`--use-file-for-fake-audio-capture=${withBreath(says)}%noloop`);
      const browser = await playwright.chromium.launch({ ...launchOptions, args });
      browsers.push(browser);
      const context = await browser.newContext({
        baseURL: at ?? baseURL,
        // A phone has been told once that this certificate is all right.
        ignoreHTTPSErrors: true,
        viewport,
        locale,
        hasTouch,
        isMobile,
        permissions: isAllowed === "undecided" ? undefined : isAllowed ? ["microphone"] : [],
      });
      return new Learner(await context.newPage());
    });
    for (const browser of browsers) await browser.close();
  },
});

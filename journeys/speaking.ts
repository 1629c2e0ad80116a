import { fileURLToPath } from "node:url";
import { Learner, test as base } from "./learner.ts";

type Microphone = {
  /** A recording that she speaks with, once; without one the microphone beeps. */
  says?: string;
  isAllowed?: boolean;
};

const recording = (name: string) =>
  fileURLToPath(new URL(`../server/src/providers/speech/fixtures/${name}.wav`, import.meta.url));

/** Somebody with a microphone, in a browser of her own: `await speaker({ says: "native-busy" })`. */
export const test = base.extend<{ speaker: (microphone?: Microphone) => Promise<Learner> }>({
  speaker: async ({ playwright, launchOptions, baseURL, viewport, locale }, use) => {
    const browsers: { close(): Promise<void> }[] = [];
    await use(async ({ says, isAllowed = true } = {}) => {
      const args = ["--use-fake-device-for-media-stream"];
      if (says) args.push(`--use-file-for-fake-audio-capture=${recording(says)}%noloop`);
      const browser = await playwright.chromium.launch({ ...launchOptions, args });
      browsers.push(browser);
      const context = await browser.newContext({
        baseURL,
        viewport,
        locale,
        permissions: isAllowed ? ["microphone"] : [],
      });
      return new Learner(await context.newPage());
    });
    for (const browser of browsers) await browser.close();
  },
});

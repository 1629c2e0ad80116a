import { expect, test } from "./learner.ts";

type Heard = { taps: number[]; sounds: number[]; ends: number };
declare const heard: Heard;

const detail = "/pagesA/ipa_home/wordDetail/wordDetail";

test.beforeEach(({ page }) =>
  page.addInitScript(() => {
    const seen: Heard = { taps: [], sounds: [], ends: 0 };
    Object.assign(window, { heard: seen });
    addEventListener("pointerdown", () => seen.taps.push(performance.now()), { capture: true });
    // eslint-disable-next-line @typescript-eslint/unbound-method
    const { start } = AudioBufferSourceNode.prototype;
    AudioBufferSourceNode.prototype.start = function (...when) {
      // Until the loudspeaker has it.
      const { baseLatency, outputLatency } = this.context as AudioContext;
      seen.sounds.push(performance.now() + 1000 * (baseLatency + (outputLatency || 0)));
      this.addEventListener("ended", () => seen.ends++);
      start.apply(this, when);
    };
  }),
);

test("a word that was heard before sounds with the tap", async ({ learner, page }) => {
  const screen = await learner.open(`${detail}?words=family`);
  const say = screen.getByRole("button", { name: "播放 family" });
  const waits: number[] = [];
  for (let tap = 0; tap < 6; tap++) {
    const before = await page.evaluate(() => {
      heard.taps = [];
      return heard.sounds.length;
    });
    await say.click();
    await expect.poll(() => page.evaluate(() => heard.sounds.length)).toBeGreaterThan(before);
    waits.push(
      await page.evaluate(
        (first) => heard.sounds.slice(first).find((at) => at > heard.taps[0]!)! - heard.taps[0]!,
        before,
      ),
    );
  }
  console.log("from tap to sound, ms:", waits.map(Math.round).join(" "));
  expect(Math.min(...waits.slice(1))).toBeLessThan(150);
});

test("a word falls silent with its page", async ({ learner, page }) => {
  const screen = await learner.open(`${detail}?words=transportation`);
  await expect.poll(() => page.evaluate(() => heard.sounds.length)).toBeGreaterThan(1);
  await screen.getByRole("button", { name: "返回" }).click();
  await expect(screen).toHaveCount(0);
  const sounds = await page.evaluate(() => heard.sounds.length);
  await expect.poll(() => page.evaluate(() => heard.ends)).toBe(sounds);
  await page.waitForTimeout(1500);
  expect(await page.evaluate(() => heard.sounds.length)).toBe(sounds);
});

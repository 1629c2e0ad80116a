import type { Page } from "@playwright/test";

type Event = {
  name: string;
  ph: string;
  pid: number;
  tid: number;
  ts: number;
  dur: number;
  tdur: number;
  args: { name?: string };
};

/**
 * What each frame cost the page while `run` was going on: milliseconds that the processor worked for it, however long it
 * had to wait for a busy machine.
 */
export async function mainThreadWork(page: Page, run: () => Promise<void>): Promise<number[]> {
  const browser = page.context().browser()!;
  await browser.startTracing(page, { categories: ["devtools.timeline", "disabled-by-default-devtools.timeline"] });
  await run();
  const { traceEvents } = JSON.parse(String(await browser.stopTracing())) as { traceEvents: Event[] };
  const frames = traceEvents.filter(({ name }) => name === "FireAnimationFrame").sort((a, b) => a.ts - b.ts);
  const { pid, tid } = frames[0]!;
  const tasks = traceEvents.filter((event) => event.name === "RunTask" && event.pid === pid && event.tid === tid);
  return frames.map(({ ts }, place) => {
    const next = frames[place + 1]?.ts ?? Infinity;
    return (
      tasks
        .filter((task) => task.ts + task.dur > ts && task.ts + task.dur <= next)
        .reduce((sum, { tdur }) => sum + tdur, 0) / 1000
    );
  });
}

/** Milliseconds that a cheap phone needs to lay out a few words. */
const fewWordsOnPhone = 9;

/** How many times as long as this machine, at this moment, a cheap phone takes for what a page does. */
export async function slownessOfPhone(page: Page): Promise<number> {
  const fewWordsHere = await page.evaluate(async () => {
    const times: number[] = [];
    while (times.length < 80) {
      await new Promise((resolve) => setTimeout(resolve, 50)); // as seldom as a picture is drawn
      const begin = performance.now();
      const text = document.createElement("p");
      text.style.cssText = "position: absolute; width: 300px; visibility: hidden";
      for (let n = 0; n < 200; n++)
        text.append(Object.assign(document.createElement("b"), { textContent: `word${n} ` }));
      document.body.append(text);
      text.getBoundingClientRect();
      text.remove();
      times.push(performance.now() - begin);
    }
    return times.sort((a, b) => a - b)[40]!;
  });
  return fewWordsOnPhone / fewWordsHere;
}

/**
 * What the longest frame of a movement costs a cheap phone, in milliseconds. Whatever else the machine does only adds to
 * a frame, so each counts as it was at its calmest.
 */
export async function longestFrameOnPhone(page: Page, framesEach: number, move: () => Promise<unknown>) {
  const times = 5;
  const frames = await mainThreadWork(page, async () => {
    for (let time = 0; time < times; time++) await move();
  });
  const calmest = Array.from({ length: framesEach }, (_, frame) =>
    Math.min(...Array.from({ length: times }, (_, time) => frames[time * framesEach + frame]!)),
  );
  return Math.max(...calmest) * (await slownessOfPhone(page));
}

/*
 * Opens each page with its `/kq/` requests held back for a second, and fails when something
 * tappable jumps while the replies come in. The test signs in, starts delaying requests, visits
 * the page and puts a watcher into it, which compares places at every frame. Once nothing is
 * waiting any more, the list that the watcher keeps on `window` must be empty.
 */
import { expect, Learner, test } from "./learner";

const words = "/pagesD/ipa_home/words";
const ids = "wordIds=1|2|3";

/** What a learner taps on the way through her day. */
const pages = {
  home: "/pages/ipa_home/words/wordHome",
  films: "/pages/video/index",
  me: "/pages/mine/my",
  "today's words": `${words}/bookWordsList?bookId=1&from=5`,
  "a book's units": `${words}/bookWords?bookId=1&studyFlag=1`,
  "units to practise": `${words}/unitList?bookId=1&type=14`,
  "the plan's days": `${words}/reviewList`,
  "a word": "/pagesA/ipa_home/wordDetail/wordDetail?words=rainbow",
  "the player": `${words}/wordPlayer?${ids}`,
  "the study report": "/pagesA/ipa_home/wordDetail/report",
  "a practice": `/pagesB/ipa_home/wordsPractice/WordsPractice?type=5&${ids}`,
};

/** Follows everything that can be tapped, from the first picture on. */
function watchFingerTargets() {
  const places = new Map<Element, DOMRect>();
  const moved: string[] = [];
  const look = () => {
    for (const target of document.querySelectorAll("[data-page] :is(button, a, input)")) {
      const place = target.getBoundingClientRect();
      const before = places.get(target);
      const name = target.getAttribute("aria-label") ?? target.textContent;
      // A longer name only widens it, and what is being said swells: one of its corners, or its middle, stays.
      const shift = (part: number) =>
        before ? Math.hypot(place.x + part * place.width - before.x - part * before.width, place.y - before.y) : 0;
      // A button at x 100 that grows from 60 to 100 wide keeps its left edge, so the smallest
      // shift is 0. A move down by 7 counts in all three and is reported.
      const far = Math.min(shift(0), shift(0.5), shift(1)) > 6;
      if (before && far && place.top < innerHeight)
        moved.push(`${name?.trim()}: ${before.x}, ${before.y} to ${place.x}, ${place.y}`);
      if (place.width) places.set(target, place);
    }
    requestAnimationFrame(look);
  };
  look();
  Object.assign(window, { moved });
}

const cases = [
  ...Object.entries(pages).map(([name, address]) => ({ name, address, mobile: "13800000000" })),
  { name: "a newcomer's home", address: pages.home, mobile: undefined },
];
for (const { name, address, mobile } of cases)
  test(`replies after a second move nothing under the finger: ${name}`, async ({ page }) => {
    const learner = new Learner(page, mobile);
    await learner.signIn();
    let waiting = 0;
    await page.route("**/kq/**", async (route) => {
      waiting++;
      await new Promise((resolve) => setTimeout(resolve, 1000));
      // A request that its page gave up makes this reject; uncaught, the count would never return
      // to 0.
      await route.continue().catch(() => undefined);
      waiting--;
    });
    await learner.visit(address);
    await page.evaluate(watchFingerTargets);
    // Before the first request the count is 0 too, and the wait below would end too early.
    await expect.poll(() => waiting).toBeGreaterThan(0);
    await expect(async () => {
      expect(waiting).toBe(0);
      // A reply may set off another request, so the count has to be 0 twice, 300 ms apart.
      await page.waitForTimeout(300);
      expect(waiting).toBe(0);
    }).toPass();
    expect(await page.evaluate("moved")).toEqual([]);
  });

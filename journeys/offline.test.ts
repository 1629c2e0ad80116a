import type { Page } from "@playwright/test";
import { expect, Learner, test } from "./learner";

const home = "/pages/ipa_home/words/wordHome";
test.use({ serviceWorkers: "allow" });

/** Waits until the phone has the whole app, and a file that its address names so. */
const isKept = (page: Page, part: string) =>
  expect
    .poll(() =>
      page.evaluate(async (name) => {
        const cache = navigator.serviceWorker.controller && (await caches.open("met"));
        return cache && (await cache.keys()).some(({ url }) => url.includes(name));
      }, part),
    )
    .toBe(true);

test("in the underground the app opens: the home, today's words with their sound, an article, a film", async ({
  page,
  context,
}) => {
  const learner = new Learner(page, "13800000000");
  await expect(await learner.open(home)).toContainText("我身边的小世界");
  await isKept(page, "/pictures/lemon"); // today's words come by themselves, and this is the last one
  const article = "/pagesReading/video/readingReader?articleUid=ants-on-stilts&bodyVersion=1";
  const film = "/pagesMedia/video/mediaStudy?id=cook-01";
  const filmPlays = () => page.waitForFunction(() => document.querySelector("video")!.readyState === 4);
  await expect(await learner.visit(article)).toContainText("ants");
  await learner.visit(film);
  await filmPlays();
  await isKept(page, "/films/");

  await context.setOffline(true);
  const screen = await learner.visit(home);
  await expect(screen).toContainText("我身边的小世界");
  await screen.getByRole("button", { name: "计划学" }).click();
  const list = learner.on("/pagesD/ipa_home/words/bookWordsList");
  const said = page.waitForResponse((answer) => /pronounce|voice/.test(answer.url()) && answer.fromServiceWorker());
  await list.getByRole("article").first().getByRole("button", { name: /^\// }).click();
  expect((await said).status()).toBe(200);
  await expect(await learner.visit(article)).toContainText("ants");
  await learner.visit(film);
  await filmPlays();

  // What the phone doesn't have says so in its place, and comes with the network.
  const shelf = await learner.visit("/pagesReading/chapters/library");
  await expect(shelf).toContainText("现在没有网络");
  await context.setOffline(false);
  await expect(shelf).not.toContainText("现在没有网络");
});

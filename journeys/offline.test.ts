/*
 * Takes the network away from a browser and gives it back, to see what the app can do from what
 * its service worker has kept, and what reaches the server afterwards. The usual path: ask()
 * prepares the learner through the API, the screens are visited while there is a network, the
 * helpers wait until the files lie in the cache "met", and then the context goes offline. That
 * order matters, for what isn't kept by then can't be shown in the tunnel. Once the network is
 * back, the server's own count is compared. The journey about newer apps puts a small proxy before
 * the server instead, so that an update comes on demand.
 */
import { createServer, request } from "node:http";
import type { AddressInfo } from "node:net";
import type { Locator, Page } from "@playwright/test";
import { expect, Learner, test } from "./learner";
import {
  answerRight,
  ask,
  at,
  bookId,
  chooseMeaning,
  practise,
  practiseInTunnel,
  report,
  spell,
  today,
} from "./practising";

const home = "/pages/ipa_home/words/wordHome";
test.use({ serviceWorkers: "allow" });

/** Waits until the phone has the whole app, and a file whose address has this in it. */
const isKept = (page: Page, part: string) =>
  expect
    .poll(
      () =>
        page.evaluate(async (name) => {
          // Without a controller this is null, and the poll goes on: a page the worker hasn't
          // taken over yet would not be served by it offline, whatever the cache holds. An empty
          // cache gives false.
          const cache = navigator.serviceWorker.controller && (await caches.open("met"));
          return cache && (await cache.keys()).some(({ url }) => url.includes(name));
        }, part),
      { timeout: 60_000 }, // the voice may have other things to say first
    )
    .toBe(true);

/** Somebody with a book, whose words for today come to her phone by themselves, the first one first. */
async function openHome(learner: Learner) {
  await ask(learner, "/kq/seed/word/user/addbook", { bookId });
  const screen = await learner.visit(home);
  // One kept address is enough to go on. It proves that the worker is in charge and that sound has
  // begun to arrive, not that the sound of all the words is there.
  await isKept(learner.page, "/pronounce/");
  return screen.getByRole("button", { name: "计划学" });
}

test("in the underground the app opens: the home, today's words with their sound, an article, a film", async ({
  learner,
  page,
  context,
}) => {
  await openHome(learner);
  const article = "/pagesReading/video/readingReader?articleUid=ants-on-stilts&bodyVersion=1";
  const film = "/pagesMedia/video/mediaStudy?id=cook-01";
  const filmPlays = () => page.waitForFunction(() => document.querySelector("video")!.readyState === 4);
  await expect(await learner.visit(article)).toContainText("ants");
  await learner.visit(film);
  await filmPlays();
  // A film that plays from the network needn't be kept yet, so its file has to turn up in the
  // cache before the network goes.
  await isKept(page, "/films/");

  await context.setOffline(true);
  await (await learner.visit(home)).getByRole("button", { name: "计划学" }).click();
  const list = learner.on("/pagesD/ipa_home/words/bookWordsList");
  // The wait is set up before the tap, or the answer could be over before anybody listens.
  // fromServiceWorker() tells the kept sound from one that came another way.
  const said = page.waitForResponse((answer) => /pronounce|voice/.test(answer.url()) && answer.fromServiceWorker());
  await list.getByRole("article").first().getByRole("button", { name: /^\// }).click();
  expect((await said).status()).toBe(200);
  await expect(await learner.visit(article)).toContainText("ants");
  await learner.visit(film);
  await filmPlays();

  // What the phone doesn't have says so in its place, and comes with the network.
  const shelf = await learner.visit("/pagesReading/chapters/library");
  await expect(shelf).toContainText("现在没有网络");
  // Nothing is tapped or visited again after this: the shelf has to notice by itself that the
  // network is back.
  await context.setOffline(false);
  await expect(shelf).not.toContainText("现在没有网络");
});

test("after her very first look at the home she learns in a tunnel, and the home counts it", async ({
  learner,
  page,
  context,
}) => {
  const screen = await learner.open(home);
  await screen.getByRole("button", { name: "选择词书" }).last().click();
  const books = learner.on("/pagesD/ipa_home/words/bookList");
  await books.getByRole("button", { name: "我身边的小世界" }).click();
  await expect(screen).toContainText("新学 · 已下载", { timeout: 90_000 });
  const { list } = await ask(learner, "/kq/wordreview/study", { bookId });

  await context.setOffline(true);
  await screen.getByRole("button", { name: "计划学" }).click();
  await page.getByRole("button", { name: "背单词" }).click();
  await page.getByRole("button", { name: "快速背词" }).click();
  const run = learner.on("/pagesB/ipa_home/wordsPractice/WordsPracticeNew");
  await at(run, "1/10");
  await chooseMeaning(run, list[0]!);
  await spell(run, list[0]!);
  // The count moves on when both the meaning and the spelling of list[0] are done. The run then
  // shows the place of the next word, 2/10, while the home shows what is finished, 1 / 10.
  await at(run, "2/10");
  await learner.visit(home);
  await expect(screen).toContainText("1 / 10");
  // The phone may have his page already, or not yet: it is one of ours that says why he isn't there.
  const tab = await learner.visit("/pages/pet/index");
  const told = [tab.getByText("现在没有网络"), page.frameLocator("iframe").getByText("暂时连不上Zolu的小屋")];
  // isVisible() looks once and doesn't wait, so both places are asked again in each round until
  // one of them shows its text.
  await expect.poll(async () => (await Promise.all(told.map((text) => text.isVisible()))).includes(true)).toBe(true);

  await context.setOffline(false);
  await learner.visit(home);
  await expect.poll(async () => (await today(learner)).learned).toBe(1);
  await expect(screen).toContainText("1 / 10");
});

test("a ride through tunnels costs nothing: words, an article, a film and the player go on, and all of it arrives once", async ({
  learner,
  page,
  context,
}) => {
  test.slow();
  const article = "/pagesReading/video/readingReader?articleUid=ants-on-stilts&bodyVersion=1";
  const film = "/pagesMedia/video/mediaStudy?id=cook-01";
  const player = "/pagesD/ipa_home/words/wordPlayer?wordIds=1|2|3";
  const play = (screen: Locator) => screen.getByRole("button", { name: "播放", exact: true });
  const keptOf = (part: string) =>
    page.evaluate(
      async (name) => (await (await caches.open("met")).keys()).filter(({ url }) => url.includes(name)).length,
      part,
    );

  // On the platform she begins four things.
  await openHome(learner);
  const disc = await learner.visit(player);
  await play(disc).click();
  // Playing through to the last of the three words makes the player ask for their sound while
  // there is a network. Later, without one, 2/3 shows that it still goes from word to word.
  await expect(disc).toContainText("3/3", { timeout: 120_000 }); // on an older processor the voice is slow
  await learner.visit(film);
  await page.waitForFunction(() => document.querySelector("video")!.readyState === 4);
  const text = await learner.visit(article);
  await play(text).click();
  const lines = await text.locator("[data-line]").count();
  // At least as many kept files as the article has lines: with 12 lines, 11 files are too few for
  // the tunnel, and 13 do no harm.
  await expect.poll(() => keptOf("entence"), { timeout: 150_000 }).toBeGreaterThanOrEqual(lines);
  await practiseInTunnel(learner, 10);
  await learner.visit(article);
  // text and disc are locators, looked up anew at each use, so they still serve after their page
  // was left and visited again.
  await text.locator("[data-line]").first().locator("[data-word]").first().click();
  await text.getByRole("button", { name: "收藏句子" }).click();
  await play(text).click();
  await expect(text).toContainText(`3/${lines}`, { timeout: 40_000 });
  const seen = await learner.visit(film);
  await seen.getByRole("button", { name: "收藏", exact: true }).first().click();
  await page.waitForFunction(() => document.querySelector("video")!.currentTime > 3);
  await learner.visit(player);
  await play(disc).click();
  await expect(disc).toContainText("2/3", { timeout: 40_000 });

  await context.setOffline(false);
  await expect.poll(() => today(learner)).toMatchObject({ learned: 10, inPlan: 10 });
  // The sorted kinds are compared as a whole, which catches a loss and a double alike: a reading
  // sent twice would give READING, READING, VIDEO.
  const kept = () => ask(learner, "/kq/seed/youtube/sentence/favorite/list", { includeReading: true });
  await expect
    .poll(async () => (await kept()).list.map(({ contentType }) => contentType).sort())
    .toEqual(["READING", "VIDEO"]);
});

test("the network goes in the middle of today's words: they are done all the same, and the day ends once it is back", async ({
  learner,
  page,
  context,
}) => {
  await learner.signIn();
  await ask(learner, "/kq/seed/word/user/addbook", { bookId });
  // Two words make a day that can be finished within the test. This has to be saved before the
  // list is asked for, as the loop below goes through that list and expects places out of 2.
  await ask(learner, "/kq/wordreview/savesettings", { dayCount: 2 });
  const { list: words } = await ask(learner, "/kq/wordreview/study", { bookId });
  const plan = await learner.visit(`/pagesD/ipa_home/words/bookWordsList?bookId=${bookId}&from=5`);
  await plan.getByRole("button", { name: "背单词" }).click();
  // Ids of the words whose details have arrived in full. A set, because one word asked for twice
  // must not pass for two and let the network go too early.
  const asked = new Set<unknown>();
  page.on("requestfinished", (request) => {
    if (request.url().endsWith("/word/detail/id/v2")) asked.add(request.postDataJSON().wordId);
  });
  await page.getByRole("button", { name: "快速背词" }).click();
  const run = learner.on("/pagesB/ipa_home/wordsPractice/WordsPracticeNew");
  await expect.poll(() => asked.size).toBe(2);
  await context.setOffline(true);
  for (const [place, word] of words.entries()) {
    await at(run, `${place + 1}/2`);
    await chooseMeaning(run, word);
    await spell(run, word);
  }
  await learner.on(report).getByRole("button", { name: "完成" }).click();
  // Still without a network: the plan has to know by itself that both words are done. What
  // tomorrow brings is awaited after the network is back.
  await expect(plan.getByRole("heading", { name: "今天的 2 个词都学完了" })).toBeInViewport();
  await context.setOffline(false);
  await expect(plan.getByText("明天见：2 个词")).toBeVisible();
});

test("on a phone four times as slow, the kept app shows the home within a second", async ({
  learner,
  page,
  context,
  browser,
}) => {
  await openHome(learner);
  await context.setOffline(true);
  await learner.visit(home); // from now on the browser has the code as it runs it
  // Runs in each later document before the app's own scripts. It looks once a frame and leaves the
  // mark "home" when the figure is there; workOfStart() searches the trace for that mark.
  await page.addInitScript(() => {
    const look = () =>
      document.querySelector("[data-page] main b") ? performance.mark("home") : requestAnimationFrame(look);
    requestAnimationFrame(look);
  });
  /** What the processor works until the home is there, however long it has to wait for others. */
  async function workOfStart() {
    // An empty page throws the running app away, so the next goto is a whole start and not a step
    // within it. Tracing begins in between, to miss nothing of that start.
    await page.goto("about:blank");
    await browser.startTracing(page, {
      categories: ["devtools.timeline", "disabled-by-default-devtools.timeline", "blink.user_timing"],
    });
    await page.goto("/", { waitUntil: "commit" });
    await learner.on(home).getByRole("button", { name: "计划学" }).waitFor();
    const { traceEvents } = JSON.parse(String(await browser.stopTracing())) as {
      traceEvents: { name: string; pid: number; tid: number; ts: number; tdur?: number }[];
    };
    const shown = traceEvents.find(({ name }) => name === "home")!;
    // Tasks count if they began before the mark and on the thread that set it. tdur is processor
    // time in microseconds, without the waiting: 30 tasks of 4000 make 120 ms.
    return traceEvents
      .filter(({ name, pid, tid, ts }) => name === "RunTask" && pid === shown.pid && tid === shown.tid && ts < shown.ts)
      .reduce((sum, { tdur = 0 }) => sum + tdur / 1000, 0);
  }
  // 120 to 150 ms. A busy machine works more slowly, too, so the quickest start says most.
  const starts = [await workOfStart(), await workOfStart(), await workOfStart(), await workOfStart()];
  console.log(`until the kept app shows the home, ms of work: ${starts.map(Math.round).join(" ")}`);
  // The slow phone is reckoned, not imitated: a quickest start of 150 ms becomes 600 and passes,
  // one of 250 becomes 1000 and fails.
  expect(4 * Math.min(...starts)).toBeLessThan(1000);
});

/** What the browser has begun to fetch holds up a newer app, and the voice may be long at a recording: here all sound like this. */
const anySound = "/hybrid/html/zolu-pet/voices/wave.mp3";

/** The same server under an address of its own, which hands out a newer app as soon as that is said. */
async function renewable(behind: string) {
  let edition = "first";
  const server = createServer((asked, answer) => {
    // These two are changed on their way, so they are asked for uncompressed: text can't be
    // replaced in packed bytes. Other files are piped through as they come.
    const isPage = asked.url === "/" || asked.url === "/offline.js";
    const headers = { ...asked.headers, ...(isPage && { "accept-encoding": "identity" }) };
    const path = /^\/(voice|pronounce)\//.test(asked.url!) ? anySound : asked.url;
    const passedOn = request(`${behind}${path}`, { method: asked.method, headers }, async (reply) => {
      if (!isPage) return void reply.pipe(answer.writeHead(reply.statusCode!, reply.headers));
      // $& keeps what was found, so edition = "abc" becomes edition = "second abc". A worker
      // script with other bytes is what the browser takes for a newer one.
      const text = (await reply.toArray()).join("").replace('edition = "', `$&${edition} `);
      // The text has grown, and with the old length its end would be cut off. Without that header
      // Node sends it in chunks.
      const { "content-length": _, ...others } = reply.headers;
      answer
        .writeHead(reply.statusCode!, others)
        .end(text.replace("<title>", `<meta name="edition" content="${edition}">$&`));
    });
    asked.pipe(passedOn.on("error", () => answer.destroy()));
  }).listen(0, "127.0.0.1");
  // Port 0 lets the system choose one, and address() can't tell which before the server listens.
  await new Promise((listening) => server.once("listening", listening));
  return {
    baseURL: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    renew: (name: string) => void (edition = name),
    close: () => {
      server.closeAllConnections();
      server.close();
    },
  };
}

const editionOf = (page: Page) => page.locator("[name=edition]").getAttribute("content");

/** As when the phone goes into the pocket, or somebody looks at another tab. */
const lookAway = (page: Page, state: "hidden" | "visible" = "hidden") =>
  page.evaluate((now) => {
    // The browser's own visibilityState can't be written, so a property on the document itself
    // covers it; configurable lets the next call replace it. The event has to be sent by hand,
    // since nothing really changed.
    Object.defineProperty(document, "visibilityState", { configurable: true, get: () => now });
    document.dispatchEvent(new Event("visibilitychange"));
  }, state);

/**
 * Waits until a newer worker is installed but not yet in charge. Without this, an unchanged
 * edition might merely mean that nothing had arrived.
 */
const isNewerThere = (page: Page) =>
  expect
    .poll(() => page.evaluate(async () => !!(await navigator.serviceWorker.getRegistration())?.waiting), {
      timeout: 60_000,
    })
    .toBe(true);

test("a newer app comes between two visits, and never into a practice", async ({ browser, baseURL }) => {
  const server = await renewable(baseURL!);
  const phone = await browser.newContext({ baseURL: server.baseURL, serviceWorkers: "allow", locale: "zh-CN" });
  const [page, other] = [await phone.newPage(), await phone.newPage()];
  // The clock belongs to the context, so runFor() moves the timers in both tabs. It is installed
  // before the app is opened, so that the app's timers run on it from the start.
  await phone.clock.install();
  const learner = new Learner(page);
  await openHome(learner);
  const { words, screen } = await practise(new Learner(other, learner.mobile), "choose the word", 3);

  // The home lies in her pocket, but in another tab she is practising.
  server.renew("second");
  await lookAway(page);
  await isNewerThere(page);
  await phone.clock.runFor(60_000);
  expect([await editionOf(page), await editionOf(other)]).toEqual(["first", "first"]);
  await answerRight(screen, words[0]!);
  await at(screen, "2/3");
  await other.close();
  await expect
    .poll(async () => {
      await phone.clock.runFor(20_000);
      // While the page changes to the newer app, reading it may fail. That counts as not yet, and
      // the next round looks again.
      return editionOf(page).catch(() => undefined);
    })
    .toBe("second");

  // With the practice in her pocket nothing changes, until she comes again.
  const run = await practise(learner, "choose the word", 3);
  server.renew("third");
  await answerRight(run.screen, run.words[0]!);
  await at(run.screen, "2/3");
  await phone.clock.runFor(5000); // the app looks after itself once the first screen is there
  await lookAway(page);
  await isNewerThere(page);
  await phone.clock.runFor(60_000);
  await lookAway(page, "visible");
  expect(await editionOf(page)).toBe("second");
  await answerRight(run.screen, run.words[1]!);
  await at(run.screen, "3/3");
  // With the last page gone the old worker has nobody left to serve, and the waiting one may take
  // over. A reload would not do, as the page would hold on to the old one.
  await page.close();
  await new Promise((later) => setTimeout(later, 2000)); // the browser tidies up behind her
  const later = new Learner(await phone.newPage(), learner.mobile);
  await later.visit(home);
  expect(await editionOf(later.page)).toBe("third");
  await phone.close();
  server.close();
});

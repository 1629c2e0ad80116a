/*
 * Follows a learner through films, articles, likes, kept sentences and search, with the network
 * cut, slowed or refusing at chosen moments. Screens are told apart by their paths, and
 * `learner.on` looks at one that is already there. `ask` prepares what a journey needs by speaking
 * to the server directly, without the screens. Interceptions and waits for a response are set up
 * before the action that causes the request, else the request could slip by.
 */
import type { Locator, Route } from "@playwright/test";
import { expect, Learner, test } from "./learner.ts";
import { ask } from "./practising.ts";

// A journey opens a film by its address, where a learner taps; without a tap a browser doesn't let it begin.
test.use({
  launchOptions: {
    executablePath: process.env.CHROMIUM ?? "/usr/bin/chromium",
    args: ["--autoplay-policy=no-user-gesture-required"],
  },
});

const media = "/pages/video/index";
const mine = "/pagesMedia/video/userLibrary";
const kept = "/pagesMedia/video/sentenceFavorites";
const search = "/pagesMedia/video/search";
/**
 * Belongs to the column named below: the journeys look for this film in that column's dialog.
 */
const film = { videoId: "cook-01", title: "Pancakes Without... Something" };
const column = "The Cook Who Forgets";

/**
 * Finds a card by any part of its text, not just its title; the kept sentences are found in this
 * way by their Chinese line.
 */
const card = (screen: Locator, title: string) => screen.getByRole("article").filter({ hasText: title });
const heart = (place: Locator) => place.getByRole("button", { name: "收藏" });

test("a visitor looks around, signs in for what she wants, and goes on with it", async ({ learner }) => {
  const { page } = learner;
  // She isn't signed in yet. Looking at the tab, searching and even opening a film must work like
  // this.
  const screen = await learner.visit(media);
  await expect(card(screen, column)).toContainText("0/");
  await screen.getByRole("button", { name: "搜索Tavvo" }).click();
  await page.getByRole("textbox").fill("pancakes");
  await page.keyboard.press("Enter");
  await card(learner.on(search), film.title).getByRole("button", { name: film.title }).click();
  await expect(learner.on("/pagesMedia/video/mediaStudy")).toContainText("Rosa");
  await page.goBack();
  await expect(learner.on(search)).toBeVisible();
  // Two steps back, from the film to the search and from there to the tab, so `screen` is in front
  // again.
  await page.goBack();

  // This is the first thing that asks her to sign in. Afterwards the column's dialog must open by
  // itself, as the test doesn't tap the column again.
  await screen.getByRole("button", { name: column }).click();
  await learner.logIn();

  const programmes = page.getByRole("dialog", { name: column });
  await programmes.getByRole("button", { name: film.title }).click();
  await expect(learner.on("/pagesMedia/video/mediaStudy")).toBeVisible();
  // Back from the film she must come to the tab. A login page left in the history would appear
  // here instead.
  await page.goBack();
  await expect(card(screen, column)).toBeVisible();
  await expect(learner.on("/pages/login/login")).toBeHidden();
});

test("what she likes is hers on every phone, and nobody else's", async ({ learner, browser }) => {
  const { page } = learner;
  const screen = await learner.open(media);
  await heart(card(screen, column)).click();
  await screen.getByRole("button", { name: column }).click();
  const programmes = page.getByRole("dialog", { name: column });
  await heart(card(programmes, film.title)).click();
  await expect(card(programmes, film.title).getByRole("button", { name: "取消收藏" })).toBeVisible();
  // The article is liked without a screen, so that the list has something of both kinds.
  await ask(learner, "/kq/seed/reading/favorite/update", {
    targetType: "ARTICLE",
    targetUid: "smell-of-rain",
    favoriteFlag: 1,
  });

  const other = await browser.newContext();
  // The same account in a fresh browser context, which shares no storage with the first. What it
  // shows can have come only from the server.
  const secondPhone = new Learner(await other.newPage(), learner.mobile);
  const library = await secondPhone.open(mine);
  await library.getByRole("button", { name: "收藏内容" }).click();
  // The film and the article. The liked column isn't among them; it has a list of its own, opened
  // further down.
  await expect(library.getByRole("article")).toHaveCount(2);
  await expect(card(library, "雨的味道")).toBeVisible();

  // The network is gone: what she wants is kept, and the server hears of it later.
  const hearts = "**/favorite/update";
  await secondPhone.page.route(hearts, (route) => route.abort());
  await card(library, film.title).getByRole("button", { name: "取消收藏" }).click();
  await expect(library.getByRole("article")).toHaveCount(1);
  // Waiting begins before the way is free again, so a quick second attempt can't be missed. The
  // aborted ones don't count, as they never get a response.
  const told = secondPhone.page.waitForResponse(/favorite\/update/);
  await secondPhone.page.unroute(hearts);
  await told;
  // Loaded anew, the list shows what the server knows: one article left means that it has heard of
  // the change.
  await secondPhone.page.reload();
  await library.getByRole("button", { name: "收藏内容" }).click();
  await expect(library.getByRole("article")).toHaveCount(1);

  // A column leads back to the tab, where it opens by itself.
  await library.getByRole("button", { name: "收藏栏目" }).click();
  await library.getByRole("button", { name: column }).click();
  await expect(secondPhone.page.getByRole("dialog", { name: column })).toBeVisible();
  await other.close();

  // Another learner on the first phone's own page, where the storage of the one before may still
  // lie. None of her likes may show through.
  const stranger = new Learner(page);
  const hers = await stranger.open(mine);
  await hers.getByRole("button", { name: "收藏内容" }).click();
  await expect(hers).toContainText("还没有收藏节目或文章");
});

/** Lines of a film, and one of an article. */
async function keep(learner: Learner, lines: number) {
  const { sentences } = await ask(learner, "/kq/seed/youtube/program/detail", { videoId: film.videoId });
  // One after the other and not at once, so that the order of keeping is certain. The article is
  // kept last and therefore stands first in the list.
  for (const { english, chinese, sentenceMd5, sentenceIndex } of sentences.slice(0, lines))
    await ask(learner, "/kq/seed/youtube/sentence/relation/update", {
      videoId: film.videoId,
      sentenceMd5,
      sentenceIndex,
      sentence: english,
      sentenceCn: chinese,
      favoriteFlag: 1,
    });
  const { article, paragraphs } = await ask(learner, "/kq/seed/reading/article/detail", {
    articleUid: "smell-of-rain",
  });
  const { sentenceUid, english } = paragraphs[0]!.sentences[0]!;
  const { articleUid, bodyVersion } = article;
  await ask(learner, "/kq/seed/reading/sentence/relation/update", {
    articleUid,
    bodyVersion,
    sentenceUid,
    favoriteFlag: 1,
  });
  return { line: sentences[0]!.chinese, ofArticle: english };
}

test("a kept sentence leads back to its place, and stays when it can't be let go", async ({ learner }) => {
  const { page } = learner;
  // Two lines and one sentence of an article make the three that are counted below.
  const { line, ofArticle } = await keep(learner, 2);
  const screen = await learner.visit(kept);
  const sentences = screen.getByRole("article");
  await expect(sentences).toHaveCount(3);
  // One heading for all three: they were kept on the same day and are grouped under it.
  await expect(screen.getByRole("heading", { name: "今天" })).toHaveCount(1);
  await expect(sentences.first()).toContainText("时文");

  // The request itself succeeds, and the refusal stands in the body. A page that looked only at
  // the HTTP status would take this for done.
  await page.route("**/relation/update", (route) =>
    route.fulfill({ json: { status: 4000, datas: null, message: "" } }),
  );
  // A locator is looked up again at each use, so the same one serves for the refused tap and for
  // the one that works.
  const letGo = card(screen, line).getByRole("button", { name: "取消" });
  await letGo.click();
  await learner.hears("取消失败，收藏已保留");
  await expect(sentences).toHaveCount(3);
  await page.unroute("**/relation/update");
  await letGo.click();
  await learner.hears("已取消收藏");
  await expect(sentences).toHaveCount(2);
  // The reload proves that the sentence is gone on the server and not merely from the screen.
  await page.reload();
  await expect(sentences).toHaveCount(2);

  // One line of the film and the article's sentence are left; this filter keeps the latter.
  await screen.getByRole("button", { name: "时文阅读" }).click();
  await expect(sentences).toHaveCount(1);
  await screen.getByRole("button", { name: /雨的味道/ }).click();
  await expect(learner.on("/pagesReading/video/readingReader")).toContainText(ofArticle.slice(0, 12));
});

test("on a slow network the list stays where she left it", async ({ learner }) => {
  const { page } = learner;
  // Thirty lines and an article, 31 in all, are more than the twenty that the list shows at first.
  await keep(learner, 30);
  const screen = await learner.visit(kept);
  await expect(screen.getByRole("article")).toHaveCount(20);
  // The last of the first twenty. Scrolling to it brings more, and number 22 shows that she is
  // past the first load.
  const last = screen.getByRole("article").nth(19);
  await last.scrollIntoViewIfNeeded();
  await expect(screen.getByRole("article").nth(22)).toBeAttached();
  await last.scrollIntoViewIfNeeded();
  // Text and place are both remembered: a locator by number would find some card at index 19 even
  // if the list had shifted.
  const text = await last.innerText();
  const before = await last.boundingBox();

  await last.getByRole("button", { name: /节目/ }).click();
  await expect(learner.on("/pagesMedia/video/mediaStudy")).toBeVisible();
  // The list's answer is held back for a second and a half, which leaves time to look before it
  // arrives.
  await page.route("**/favorite/list", async (route) => {
    await new Promise((resolve) => setTimeout(resolve, 1500));
    await route.continue();
  });
  const loaded = page.waitForResponse("**/favorite/list");
  await page.goBack();
  // Compared at once and without retrying, while the answer is still on its way: the old list must
  // stand there already, scrolled as it was.
  expect(await last.boundingBox()).toEqual(before);
  await loaded;
  // Gives the page time to draw the answer that has just come, as that is when the list could
  // jump.
  await page.waitForTimeout(300);
  expect(await last.innerText()).toBe(text);
  expect(await last.boundingBox()).toEqual(before);
});

test("a search that is overtaken by the next one shows nothing of itself", async ({ learner }) => {
  const { page } = learner;
  const screen = await learner.open(search);
  // Requests for "cheese" are stored here and stay unanswered until the test lets them go; others
  // pass straight through.
  const held: Route[] = [];
  await page.route("**/media/search", (route) =>
    route.request().postData()!.includes("cheese") ? void held.push(route) : route.continue(),
  );
  const field = screen.getByRole("textbox");
  await field.fill("cheese");
  await field.press("Enter");
  // The first search must really be under way before the second is typed, or nothing would be
  // overtaken.
  await expect.poll(() => held.length).toBe(1);
  await field.fill("煎饼");
  await field.press("Enter");
  await expect(card(screen, film.title)).toBeVisible();
  const late = page.waitForResponse("**/media/search");
  // Now the older answer comes after the newer one. The heading and the first card must still be
  // those of 煎饼.
  await held[0]!.continue();
  await late;
  await expect(screen).toContainText("“煎饼”共找到");
  await expect(screen.getByRole("article").first()).toContainText(film.title);

  // Playwright asks the route added last first, so this one goes before the holding one above.
  await page.route("**/media/search", (route) => route.abort());
  await field.fill("rain");
  await field.press("Enter");
  await expect(screen.getByRole("alert")).toContainText("搜索失败");
  // A failed search puts up its alert but leaves the earlier finds in place.
  await expect(screen).toContainText("“煎饼”共找到");
  await page.unrouteAll();
  // She looks at what she had found meanwhile; the last search is made up for when she comes back.
  await card(screen, film.title).getByRole("button", { name: film.title }).click();
  await expect(learner.on("/pagesMedia/video/mediaStudy")).toContainText("Rosa");
  await page.goBack();
  await expect(screen).toContainText("“rain”共找到");
  await expect(card(screen, "雨的味道")).toBeVisible();
  // The film that she opened goes on in one small player, which coming back mustn't double.
  await expect(screen.getByRole("region", { name: "正在播放" })).toHaveCount(1);
  await learner.findsNoBarrier();
});

// Opened by their addresses, these pages have no earlier page of the app in the history, so the
// back button must find the tab by itself.
test("whoever came by a link finds Tavvo behind a film or an article", async ({ learner }) => {
  for (const link of [
    "/pagesReading/video/readingDetail?articleUid=ants-on-stilts",
    `/pagesMedia/video/mediaStudy?id=${film.videoId}`,
  ]) {
    const screen = await learner.open(link);
    await screen.getByRole("button", { name: "返回" }).click();
    await expect(card(learner.on(media), column)).toBeVisible();
  }
});

test("a film that goes on in the small player falls silent when she begins to read", async ({ learner, page }) => {
  const study = await learner.open(`/pagesMedia/video/mediaStudy?id=${film.videoId}`);
  // Without a video on the page this is `undefined === false`, hence false, the same as paused.
  const isPlaying = () => page.evaluate(() => document.querySelector("video")?.paused === false);
  await expect.poll(isPlaying).toBe(true);
  await study.getByRole("button", { name: "返回" }).click();
  const screen = learner.on(media);
  await screen.getByRole("button", { name: "时文阅读" }).click();
  await screen
    .getByRole("article")
    .filter({ hasText: "时文 ·" })
    .first()
    .getByRole("heading")
    .getByRole("button")
    .click();
  const article = learner.on("/pagesReading/video/readingDetail");
  await expect(article).toContainText(/\d+ 词/);
  // Looked at once and not polled: merely opening the article must not have stopped the film. It
  // may stop only at the tap that follows.
  expect(await isPlaying()).toBe(true);
  await article.getByRole("button", { name: "开始阅读" }).click();
  await expect(learner.on("/pagesReading/video/readingReader").locator("[data-line]").first()).toBeVisible();
  await expect.poll(isPlaying).toBe(false);
});

test("one film after the other begins by itself", async ({ learner, page }) => {
  // No video counts as 0. More than half a second shows that it really runs and hasn't just been
  // loaded.
  const played = () => page.evaluate(() => document.querySelector("video")?.currentTime ?? 0);
  const screen = await learner.open(media);
  // Two different series in one visit, so the second film has to start in an app that has already
  // played one.
  for (const [series, title] of [
    [column, film.title],
    ["Flat Seven", "Gerald"],
  ] as const) {
    await screen.getByRole("button", { name: series }).click();
    await page.getByRole("dialog", { name: series }).getByRole("button", { name: title }).click();
    const study = learner.on("/pagesMedia/video/mediaStudy");
    await expect(study.getByRole("button", { name: "返回" })).toBeVisible();
    await expect.poll(played).toBeGreaterThan(0.5);
    await study.getByRole("button", { name: "返回" }).click();
    // Clears away the series' dialog, which would otherwise lie over the tab when the next series
    // is tapped.
    await page.keyboard.press("Escape");
  }
});

/*
 * Plays a learner's days with Zolu's room in a real browser, from the egg to a visitor who hasn't
 * signed in. The tests mostly act inside the iframe of the pet tab, while `learn` posts a word to
 * the server past the screen, after which the room is opened again to show the effect. Network
 * trouble is staged with routes that abort, hold back or swallow the answer, and with the context
 * set offline. Steps build on each other within a test, since coins, remaining treats and what the
 * phone has stored carry over.
 */
import type { Page } from "@playwright/test";
import { withClock } from "./clock.ts";
import { expect, filmSeen, test, type Learner } from "./learner.ts";
import { ask } from "./practising.ts";

const tab = "/pages/pet/index?view=plain";
const home = "/pages/ipa_home/words/wordHome";
/**
 * A frame locator looks for its iframe anew at each use, so a `room` taken once goes on working
 * after a reload or another visit to the tab.
 */
const roomOf = (page: Page) => page.frameLocator('iframe[title="Zolu的小屋"]');

async function openRoom(learner: Learner) {
  await learner.open(tab);
  const room = roomOf(learner.page);
  // Callers may go on only once a digit stands before 级, since the iframe can be there before the
  // level is.
  await expect(room.locator("#growth-level")).toHaveText(/\d级/);
  return room;
}
/** One word is enough for the day's check-in. */
const learn = (learner: Learner, wordId = 1) =>
  ask(learner, "/kq/wordreview/commit", { wordId, star: 4, answeredAt: Date.now() });

/** The server does it, and the phone never hears of it. */
const loseReply = (page: Page, action: string) =>
  page.route(
    `**/kq/seed/zolu/${action}`,
    async (route) => {
      // The request really reaches the server before the page is told it failed; without the fetch
      // nothing would have been bought or drawn. The route serves one request, so whatever the
      // page asks next gets through.
      await route.fetch();
      await route.abort();
    },
    { times: 1 },
  );

test("an egg hatches with her first word, is fed, grows up the next day, and gets a pin that is paid once", async ({
  browser,
}, { outputDir }) => {
  await withClock(browser, outputDir, async (learner, { nextMorning }) => {
    const { page } = learner;
    const room = await openRoom(learner);
    await expect(room.locator("#growth-level")).toHaveText("1级");
    await expect(room.locator("#menu-hint")).toContainText("送你 3 次干饭和 3 次逗逗");
    await room.locator("[data-menu=feed]").click({ force: true });
    await expect(room.locator("#menu-hint")).toContainText("需要破壳后才能干饭");
    await room.getByRole("button", { name: "去打卡" }).click();
    await expect(learner.on(home)).toBeVisible();

    await learn(learner);
    await openRoom(learner);
    await expect(room.locator("#growth-level")).toHaveText("2级");
    await room.locator("[data-menu=feed]").click();
    await room.getByRole("button", { name: "可乐，本次消耗 0 鸭币" }).click();
    await expect(room.locator(".care-gain").first()).toBeVisible();
    // Three meals were given and one is eaten: 3 - 1 = 2.
    await expect(room.locator("[data-menu=feed]")).toContainText("2次");
    await expect(room.locator("#stage img[src*=cola]")).toBeHidden(); // drunk up

    await nextMorning();
    await learn(learner, 2);
    await openRoom(learner);
    await expect(room.locator("#growth-level")).toHaveText("3级");
    const coins = async () => Number(await room.locator("#profile-coins").innerText());
    const before = await coins();
    await room.getByRole("link", { name: "商店" }).click();
    await room.getByRole("button", { name: "配饰" }).click();
    await room.getByRole("group", { name: "配饰" }).getByRole("button", { name: "胸针" }).click();
    // A route catches only requests sent after it's in place, so it must stand before the tap.
    await loseReply(page, "purchase");
    const pin = room.locator('[data-product="flowerPin"]');
    // The price is taken from the card that holds the pin's button, so the sums below hold
    // whatever the shop asks.
    const price = Number(await room.locator(".shop-card", { has: pin }).locator(".effect-note").first().innerText());
    await pin.click();
    // The answer got lost, the pin didn't: the shop has looked, and her purse too.
    await expect(pin).toHaveText("装备");
    // The same button now puts the pin on instead of buying it, which is why one price is missing
    // from the purse after two taps.
    await pin.click();
    await expect(room.locator("#activity")).toContainText("已装备");
    expect(await coins()).toBe(before - price);

    await room.locator("[data-menu=wear]").click();
    await room.getByRole("button", { name: "配饰" }).click();
    await expect(room.locator("[data-thing=flowerPin]")).toContainText("已装备");
    await page.reload();
    await room.locator("[data-menu=wear]").click();
    await room.getByRole("button", { name: "配饰" }).click();
    await expect(room.locator("[data-thing=flowerPin]")).toContainText("已装备");
    await room.locator("#tray-close").click();

    await room.getByRole("link", { name: "商店" }).click();
    await room.getByRole("button", { name: "盲盒" }).click();
    await loseReply(page, "draw");
    await room.locator("#blind-draw").click();
    // The draw was made on the server though its answer is lost, so the button offers the result
    // instead of a new draw.
    await expect(room.locator("#blind-draw")).toHaveText("查看开盒结果");
    await page.reload(); // the box is still hers to open
    await room.getByRole("link", { name: "商店" }).click();
    await room.getByRole("button", { name: "盲盒" }).click();
    await room.locator("#blind-draw").click();
    await room.getByRole("button", { name: "衣服" }).click(); // she looks at something else, and finds it when she comes back
    await expect(room.locator("#shop-goods")).toBeVisible();
    await room.getByRole("button", { name: "盲盒" }).click();
    await expect(room.locator("#blind-prize-name")).toContainText("抽到");
    await room.locator("#shop-back").click();
    // The pin and one box are paid, each once: with 200 coins before and a pin at 30, 200 - 30 -
    // 25 = 145 are left. A second draw instead of the kept one would take another 25.
    expect(await coins()).toBe(before - price - 25);
  });
});

test("the back key closes what lies open in his room first, and the tabs stay where they are", async ({ learner }) => {
  await learner.hasPet({ level: 3 });
  const room = await openRoom(learner);
  for (const [open, opened] of [
    ["[data-menu=feed]", "#tray"],
    ["#rank-open", "#rank-board"],
    ["#diary-open", "#diary-book"],
  ] as const) {
    await room.locator(open).click();
    await expect(room.locator(opened)).toBeVisible();
    await learner.page.goBack();
    await expect(room.locator(opened)).toBeHidden();
  }
  await room.getByRole("link", { name: "商店" }).click();
  await expect(room.getByRole("heading", { name: "商店" })).toBeVisible();
  await expect(learner.page.getByRole("navigation", { name: "主要页面" })).toBeVisible();
  await learner.page.goBack();
  await expect(room.locator("#growth-level")).toBeVisible();
  await expect(room.getByRole("heading", { name: "商店" })).toBeHidden();
  await expect(learner.on(tab)).toBeVisible();
});

test("what hasn't come before the network went says so, and opens once it is back", async ({ learner, page }) => {
  // Init scripts run in documents loaded later, frames included, so this must come before the room
  // is opened.
  await page.addInitScript(() => (window.requestIdleCallback = () => 0)); // nothing is fetched ahead
  await learner.hasPet({ level: 3 });
  const room = await openRoom(learner);
  const opens = { "#shop-link": "#shop-page", "#diary-open": "#diary-book", "#friends-open": "#friends-panel" };
  await expect(room.locator("#room-share-invite")).toBeEnabled(); // what belongs to the page itself has come
  await page.context().setOffline(true);
  // All three are tried offline first; the second loop then taps the same links, so a failed load
  // must not be remembered as final.
  for (const open of Object.keys(opens)) {
    await room.locator(open).click();
    await expect(room.locator("#menu-hint")).toContainText("网络异常");
  }
  await page.context().setOffline(false);
  for (const [open, opened] of Object.entries(opens)) {
    await room.locator(open).click();
    await expect(room.locator(opened)).toBeVisible();
    await page.goBack();
  }
});

test("without a network he says so, and what she did comes later", async ({ learner }) => {
  const { page } = learner;
  await page.route("**/room-music-*", (route) => route.abort()); // a tune that is still coming keeps the network busy
  const room = await openRoom(learner);
  await page.waitForLoadState("networkidle"); // what taps open has come, too
  await page.context().setOffline(true);
  await room.locator("[data-menu=play]").click();
  await room.getByRole("button", { name: /^打招呼/ }).click();
  await expect(room.locator("#menu-hint")).toContainText("网络异常");
  await page.context().setOffline(false);
  await room.getByRole("button", { name: /^打招呼/ }).click();
  // The greeting that failed isn't counted: 3 - 1 = 2, where two counted ones would leave 1.
  await expect(room.locator("[data-menu=play]")).toContainText("2次");
});

test("a phone that has never seen him shows no egg in his place; later he is as old as last time", async ({
  learner,
}) => {
  const { page } = learner;
  await learner.hasPet({ level: 3 });
  // The server knows the pet, but this phone has never received a room, so there is nothing older
  // to show.
  await page.route("**/kq/seed/zolu/room", (route) => route.abort());
  await learner.open(tab);
  const room = roomOf(page);
  const failure = room.getByRole("alert").filter({ hasText: "暂时连不上" });
  await expect(failure).toBeVisible();
  await expect(room.getByRole("button", { name: "Zolu", exact: true })).toBeHidden();
  await page.unroute("**/kq/seed/zolu/room");
  await failure.getByRole("button", { name: "重新加载" }).click();
  await expect(room.locator("#growth-level")).toHaveText("3级");
  await expect(room.locator("#stage img[src*=grown]")).toBeVisible();

  // The same failure again, but now a room has come once: the grown duck is shown from it and no
  // alert appears.
  await page.route("**/kq/seed/zolu/room", (route) => route.abort());
  await learner.visit(tab);
  await expect(room.locator("#stage img[src*=grown]")).toBeVisible();
  await expect(failure).toHaveCount(0);
});

test("until her room has come, his menus say what they wait for", async ({ learner }) => {
  const { page } = learner;
  let bring = () => {};
  // A promise runs its executor at once, so `bring` is the real resolver before the route is set.
  // Each room request waits for that one promise, and later ones pass straight through.
  const isComing = new Promise<void>((resolve) => (bring = resolve));
  await page.route("**/kq/seed/zolu/room", (route) => isComing.then(() => route.continue()));
  await learner.open(tab);
  const room = roomOf(page);
  await room.locator("[data-menu=play]").click();
  await room.getByRole("button", { name: "打招呼，暂不可用" }).click({ force: true });
  await expect(room.locator("#menu-hint")).toContainText("同步中，请稍后再试");
  bring();
  await room.getByRole("button", { name: "打招呼，本次消耗 0 鸭币" }).click();
  await expect(room.locator("[data-menu=play]")).toContainText("2次");
});

test("who signs in after her finds a duck of his own", async ({ learner }) => {
  const room = await openRoom(learner);
  await room.locator("#rename-open").click();
  await room.getByLabel("小屋的名字").fill("饼干研究所");
  await room.getByRole("button", { name: "保存" }).click();
  await expect(room.locator("#room-name")).toHaveText("饼干研究所");
  await learner.open(tab);
  await expect(room.locator("#room-name")).toHaveText("饼干研究所");

  // In another tab of the same browser somebody else signs in.
  const { Learner } = await import("./learner.ts");
  // A page from the same context shares cookies and local storage with the first, so signing in
  // here reaches the open room, which must change its name without being touched.
  const ben = new Learner(await learner.page.context().newPage());
  await ben.open(home);
  await expect(room.locator("#room-name")).toHaveText("Zolu的小屋");
});

test("a visitor may look around", async ({ learner }) => {
  await learner.store(filmSeen, "seen");
  await learner.page.goto("/hybrid/html/zolu-pet/index.html?view=plain");
  await expect(learner.page.locator("#growth-next")).toContainText("登录后开始孵化");
  await learner.findsNoBarrier();
});

/*
 * Plays the app's page stack in a browser: steps forward and back, reloads, tabs, guards, sheets,
 * and code that doesn't load. One parts server, started before the first journey, hands out small
 * pages whose heading bears their number, so a journey makes a move and then reads from the
 * heading where it stands. What can't be seen on the screen, such as a page being unloaded, is
 * read from a list the pages keep on window.journal. Journeys that go to "/" or to the pet's room
 * use the app itself. As a rule a step waits for its heading before the next one, except where
 * haste is the point.
 */
import { expect, test, type Page } from "@playwright/test";
import { serveParts } from "../app/parts";

// The page stack is played on pages of its own, so these journeys hold whatever the features do.
test.describe.configure({ mode: "default" });
let parts: Awaited<ReturnType<typeof serveParts>>;
test.beforeAll(async () => {
  parts = await serveParts();
});
test.afterAll(() => parts.close());

const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true });
const title = (page: Page) => page.getByRole("heading", { level: 1 });
const journal = (page: Page) => page.evaluate(() => (window as unknown as { journal: string[] }).journal);

/**
 * from is the page she stands on: walk(page, 1, 3) taps twice and awaits pages 2 and 3, and equal
 * numbers do nothing. Waiting for the heading keeps the next tap off a page that is just leaving.
 */
async function walk(page: Page, from: number, to: number) {
  for (let n = from + 1; n <= to; n++) {
    await button(page, "下一页").click();
    await expect(title(page)).toHaveText(`第 ${n} 页`);
  }
}

test("twelve pages of one address lie on each other, each as it was left", async ({ page }) => {
  await page.goto(`${parts.address}#/walk?n=1`);
  await page.getByLabel("随手记").fill("第一页的话");
  await walk(page, 1, 12);
  // Page 12 runs the same code as page 1. Its empty field shows that it is a page of its own and
  // didn't take over the words written on the first.
  await expect(page.getByLabel("随手记")).toHaveValue("");
  for (let n = 11; n >= 1; n--) {
    // The two ways back take turns: odd pages are reached by the browser's button, even ones by
    // the arrow, so 11 comes by goBack() and 10 by a tap.
    await (n % 2 ? page.goBack() : button(page, "返回").click());
    await expect(title(page)).toHaveText(`第 ${n} 页`);
    await expect(page).toHaveTitle(`第 ${n} 页`);
  }
  await expect(page.getByLabel("随手记")).toHaveValue("第一页的话");
  const left = (await journal(page)).filter((line) => line.startsWith("unload"));
  // Pages 2 to 12 are gone and must have been unloaded once each; page 1 is still open and may not
  // be in the list. Both sides are sorted as text, where 10 comes before 2.
  expect(left.sort()).toEqual([2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12].map((n) => `unload ${n}`).sort());
});

/** The app opens on the home, which leads a visitor to the login. */
const expectOpened = (page: Page) => expect(page.locator('[data-page="pages/login/login"]')).toBeVisible();

test("whoever opens the app for the first time is asked to sign in", async ({ page }) => {
  await page.goto("/");
  await expectOpened(page);
});

test("a reload keeps the way back, and forward opens the page again", async ({ page }) => {
  await page.goto(`${parts.address}#/walk?n=1`);
  await walk(page, 1, 3);
  await page.reload();
  await expect(title(page)).toHaveText("第 3 页");
  await button(page, "返回").click();
  await expect(title(page)).toHaveText("第 2 页");
  await page.goBack();
  await expect(title(page)).toHaveText("第 1 页");
  await page.goForward();
  await expect(title(page)).toHaveText("第 2 页");
  await page.goForward();
  await expect(title(page)).toHaveText("第 3 页");
  // Three back from page 3 is one more than the way holds, for only pages 2 and 1 lie below. She
  // must land on the home rather than outside the app or nowhere.
  await button(page, "退三页").click();
  await expect(title(page)).toHaveText("首页");
});

test("a link to a deep page has a way home, an unknown one leads there", async ({ page }) => {
  await page.goto(`${parts.address}#/walk?n=7`);
  // A page opened by its link has nothing below it, so the arrow has to put the home there.
  await button(page, "返回").click();
  await expect(title(page)).toHaveText("首页");
  await page.evaluate(() => (location.hash = "#/walk?n=8"));
  await expect(title(page)).toHaveText("第 8 页");
  await page.goBack();
  await expect(title(page)).toHaveText("首页");
  // Through an empty page the next goto loads the app anew. Otherwise just the part after the #
  // would change, which is a step within the running app.
  await page.goto("about:blank");
  await page.goto(`${parts.address}#/unwritten`);
  await expect(title(page)).toHaveText("首页");
});

// The arrow can ask before anything moves. With the browser's button the history has already gone
// back when the app hears of it, and a "no" has to bring the address back as well.
for (const [way, leave] of [
  ["the arrow", (page: Page) => button(page, "返回").click()],
  ["the browser's button", (page: Page) => page.evaluate(() => history.back())],
] as const)
  test(`a guarded page asks before ${way} leaves it`, async ({ page }) => {
    await page.goto(`${parts.address}#/walk?n=1`);
    await button(page, "有守卫的下一页").click();
    await expect(title(page)).toHaveText("第 2 页");
    await leave(page);
    await button(page, "继续练习").click();
    await expect(title(page)).toHaveText("第 2 页");
    // Back while she is being asked means: not now.
    await leave(page);
    await expect(page.getByRole("dialog")).toBeVisible();
    await page.evaluate(() => history.back());
    await expect(page.getByRole("dialog")).toBeHidden();
    await expect(title(page)).toHaveText("第 2 页");
    await leave(page);
    await button(page, "退出练习").click();
    await expect(title(page)).toHaveText("第 1 页");
    // After the refusals and the leaving, the history must be in order again: the next step opens
    // page 2 as usual.
    await walk(page, 1, 2);
  });

test("a hasty double tap opens one page", async ({ page }) => {
  await page.goto(`${parts.address}#/walk?n=1`);
  // The place is measured once and tapped by its coordinates. A click on the button by name would
  // wait until it can be clicked again, and the second tap would not be hasty.
  const place = (await button(page, "下一页").boundingBox())!;
  for (const pauseMs of [0, 60, 120]) {
    const before = Number((await title(page).textContent())!.match(/\d+/)![0]);
    await page.mouse.click(place.x + 9, place.y + 9);
    await page.waitForTimeout(pauseMs);
    await page.mouse.click(place.x + 9, place.y + 9);
    await expect(title(page)).toHaveText(`第 ${before + 1} 页`);
    // A second page might open late, so the heading is read again after a pause and once all
    // movement is over. If 2 was right after the first look, 3 here would betray it.
    await page.waitForTimeout(400);
    await page.waitForFunction(() => !document.getAnimations().length);
    await expect(title(page)).toHaveText(`第 ${before + 1} 页`);
  }
});

test("a tab stays as it was left, until everything begins anew", async ({ page }) => {
  const scroller = page.locator("main");
  await page.goto(`${parts.address}#/pages/mine/my`);
  await page.getByLabel("随手记").fill("还在");
  await scroller.evaluate((element) => element.scrollTo(0, 400));
  await page.getByRole("link", { name: "记单词" }).click();
  await expect(title(page)).toHaveText("首页");
  await page.getByRole("link", { name: "我的" }).click();
  await expect(page.getByLabel("随手记")).toHaveValue("还在");
  expect(await scroller.evaluate((element) => element.scrollTop)).toBe(400);

  // The tab's own page bears the number 0, so a walk from it begins there.
  await walk(page, 0, 2);
  await button(page, "去我的").click();
  await expect(page.getByLabel("随手记")).toHaveValue("还在");
  await walk(page, 0, 1);
  await button(page, "重新开始").click();
  await expect(title(page)).toHaveText("第 0 页");
  await expect(page.getByLabel("随手记")).toHaveValue("");
  // Going to another tab and back must not have unloaded the page; beginning anew must, and once.
  expect((await journal(page)).filter((line) => line === "unload 0")).toHaveLength(1);
});

test("the back key closes a sheet and leaves the page alone; the focus returns", async ({ page }) => {
  await page.goto(`${parts.address}#/walk?n=1`);
  await button(page, "打开弹层").click();
  await expect(page.getByRole("dialog", { name: "弹层" })).toBeVisible();
  await page.evaluate(() => history.back());
  await expect(page.getByRole("dialog")).toBeHidden();
  await expect(title(page)).toHaveText("第 1 页");
  await expect(button(page, "打开弹层")).toBeFocused();

  // A page opened from a sheet finds the sheet again on its way back.
  await button(page, "打开弹层").click();
  await button(page, "从弹层去下一页").click();
  await expect(title(page)).toHaveText("第 2 页");
  await button(page, "返回").click();
  await expect(page.getByRole("dialog", { name: "弹层" })).toBeVisible();
  await page.keyboard.press("Escape");
  await expect(page.getByRole("dialog")).toBeHidden();
  await expect(title(page)).toHaveText("第 1 页");
});

test("choices that she was offered don't follow her to another address", async ({ page }) => {
  await page.goto(`${parts.address}#/walk?n=1`);
  await walk(page, 1, 2);
  await page.goBack();
  // The first round goes forward from page 1 to 2, the second by address from 2 to 3. Neither
  // touches the open choices, so these have to vanish because the page changed.
  for (const goElsewhere of [() => history.forward(), () => void (location.hash = "#/walk?n=3")]) {
    await button(page, "选一个").click();
    await expect(button(page, "甲")).toBeVisible();
    await page.evaluate(goElsewhere);
    await expect(title(page)).not.toHaveText("第 1 页");
    await expect(button(page, "甲")).toBeHidden();
  }
  await expect(title(page)).toHaveText("第 3 页");
});

test("below a tab lies a floor: back closes its sheet and asks its guard, and only then leaves the app", async ({
  page,
}) => {
  // The empty page is what lies before the app in the history, so that the last step back has
  // somewhere to lead.
  await page.goto("about:blank");
  await page.goto(`${parts.address}#/pages/mine/my?guarded=1`);
  await button(page, "打开弹层").click();
  await page.goBack();
  await expect(page.getByRole("dialog")).toBeHidden();
  await expect(title(page)).toHaveText("第 0 页");
  await page.goBack();
  await button(page, "继续练习").click();
  await expect(title(page)).toHaveText("第 0 页");
  // A page opened above the tab and left again must not use up the floor: the guard has to ask at
  // the next back, too.
  await walk(page, 0, 1);
  await page.goBack();
  await expect(title(page)).toHaveText("第 0 页");
  await page.goBack();
  await button(page, "退出练习").click();
  await expect(page).toHaveURL("about:blank");
});

test("where nothing lies before the app, it stays usable after a press of back", async ({ page: opener }) => {
  await opener.goto(parts.address);
  const opened = opener.waitForEvent("popup");
  // A window opened by a script has no history before the app. void keeps the window object from
  // becoming the result, which evaluate would have to carry back to the test.
  await opener.evaluate((address) => void window.open(address), `${parts.address}#/pages/mine/my`);
  const page = await opened;
  await expect(title(page)).toHaveText("第 0 页");
  const depth = () => page.evaluate(() => (history.state as { way: unknown[] }).way.length);
  await page.evaluate(() => history.back());
  // Back leads from the tab, a way of 1, down to the floor, a way of 0. As there is nothing below
  // to go on to, the app has to climb up to 1 again by itself.
  await expect.poll(depth).toBe(0);
  await expect.poll(depth).toBe(1);
  await walk(page, 0, 1);
  await page.goBack();
  await expect(title(page)).toHaveText("第 0 页");
});

test("a page whose code doesn't come says why, and opens later", async ({ page }) => {
  await page.goto(parts.address);
  let fails = true;
  await page.route(/walk.*\.js/, (route) => (fails ? route.abort() : route.continue()));
  // With this blocked as well, the app speaks of the network. Once it comes through while the
  // page's code still fails, the app offers to load itself anew. The code's own route stays and
  // follows the variable fails.
  await page.route(/parts\.html/, (route) => route.abort());
  await button(page, "去散步").click();
  await expect(page.getByText("页面没有打开，请检查网络后重试")).toBeVisible();
  await expect(title(page)).toHaveText("首页");
  await page.unroute(/parts\.html/);
  await button(page, "去散步").click();
  await expect(page.getByRole("dialog", { name: "需要重新加载" })).toBeVisible();
  fails = false;
  await page.getByRole("dialog").getByRole("button", { name: "重新加载" }).click();
  await button(page, "去散步").click();
  await expect(title(page)).toHaveText("第 1 页");
});

test("a page hears its end and a pull from above", async ({ browser }) => {
  const context = await browser.newContext({ hasTouch: true, viewport: { width: 375, height: 812 } });
  const page = await context.newPage();
  await page.goto(`${parts.address}#/walk?n=1`);
  await page.locator("main").evaluate((element) => element.scrollTo(0, element.scrollHeight));
  await expect.poll(() => journal(page)).toContain("bottom 1");
  await page.locator("main").evaluate((element) => element.scrollTo(0, 0));
  const touch = await context.newCDPSession(page);
  // Touches are sent through the browser's protocol, for Playwright's touchscreen can tap but not
  // drag. Lifting the finger is called without y, which gives the empty list that a touchEnd
  // needs.
  const finger = (type: string, y?: number) =>
    touch.send("Input.dispatchTouchEvent", { type: type as "touchStart", touchPoints: y ? [{ x: 180, y }] : [] });
  await finger("touchStart", 200);
  // Ten moves of 20 pixels, from 220 to 400, with the content scrolled to its top before: further
  // down the same pull would merely scroll.
  for (let y = 220; y <= 400; y += 20) await finger("touchMove", y);
  await finger("touchEnd");
  await expect.poll(() => journal(page)).toContain("refresh 1");
  await expect(page.locator(".pulled")).toHaveCount(0);
  await context.close();
});

test("a hasty learner always stands where the address says", async ({ page }) => {
  await page.goto(`${parts.address}#/walk?n=1`);
  const moves = [
    "下一页",
    "下一页",
    "下一页",
    "有守卫的下一页",
    "换成下一页",
    "返回",
    "退三页",
    "打开弹层",
    "继续练习",
    "退出练习",
    "去我的",
    "记单词",
    "back",
    "back",
    "forward",
  ];
  let chance = 7;
  // A simple generator with a fixed start instead of Math.random(), so each run makes the same
  // moves and a failure can be repeated. roll(15) gives 0 to 14, an index into the fifteen moves.
  const roll = (sides: number) => Math.floor((chance = (chance * 1103515245 + 12345) % 2 ** 31) / 65536) % sides;
  for (let round = 0; round < 12; round++) {
    const done: string[] = [];
    for (let i = 0; i < 5; i++) {
      const move = moves[roll(moves.length)]!;
      done.push(move);
      await page.evaluate((name) => {
        // Back is left out when the way is down to one page, for it could lead out of the app. A
        // button that isn't there is passed over, where a locator would wait for it.
        const { way } = history.state as { way: unknown[] };
        if (name === "forward") history.forward();
        else if (name === "back" && way.length > 1) history.back();
        else
          [...document.querySelectorAll<HTMLElement>("button, a")]
            .find((it) => (it.ariaLabel ?? it.textContent.trim()) === name)
            ?.click();
      }, move);
      await page.waitForTimeout([0, 0, 5, 30, 120][roll(5)]!);
    }
    // After the haste the page may still be on its way, so address and heading are read together
    // anew in each try; the short limit inside keeps an old address from being waited for. An
    // address without n stands for page 0.
    await expect(async () => {
      const n = /n=(\d+)/.exec(page.url())?.[1] ?? "0";
      await expect(title(page), done.join(", ")).toHaveText(page.url().includes("wordHome") ? "首页" : `第 ${n} 页`, {
        timeout: 100,
      });
    }).toPass({ timeout: 15_000 });
  }
});

test("a first page that doesn't come through can be asked for again", async ({ page }) => {
  await page.route(/login-.*\.js/, (route) => route.abort());
  await page.goto("/");
  const again = page.getByRole("button", { name: "重新加载" });
  await expect(again).toBeVisible();
  await page.unrouteAll();
  await again.click();
  await expectOpened(page);
});

test("the pet's room opens as a page of its own, and its models may be unpacked", async ({ page }) => {
  // The listeners are in place before the page is opened, so that errors of its very first scripts
  // are caught as well.
  const broken: string[] = [];
  page.on("pageerror", (error) => broken.push(error.message));
  page.on("console", (message) => message.type() === "error" && broken.push(message.text()));
  await page.goto("/hybrid/html/zolu-pet/index.html");
  await expect(page.locator("#room canvas, #room img").first()).toBeVisible();
  const smallest = [0, 97, 115, 109, 1, 0, 0, 0];
  // Compiling fails if the page's content policy forbids it. The module is turned into text inside
  // the page, as it can't be carried back to the test itself.
  expect(await page.evaluate((module) => WebAssembly.compile(new Uint8Array(module)).then(String), smallest)).toBe(
    "[object WebAssembly.Module]",
  );
  expect(broken).toEqual([]);
});

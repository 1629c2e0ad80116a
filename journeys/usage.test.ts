import type { Page } from "@playwright/test";
import { expect, Learner, test } from "./learner.ts";

const home = "/pages/ipa_home/words/wordHome";
const account = "/pages/mine/my";
const login = "/pages/login/login";
const search = "/pagesAccount/ipa_home/ipaSearch/ipaSearch";
const day = new Date().toLocaleDateString("sv-SE", { timeZone: "Asia/Shanghai" });

/** What the server says about a learner's day, in seconds: in front, and in use. */
async function secondsOf(learner: Learner, feature: string) {
  const { tokenInfo } = await learner.signIn();
  const reply = await learner.page.request.post("/kq/analytics/usage", {
    data: { day },
    headers: { kqkey: tokenInfo.accessToken },
  });
  const { list } = (
    (await reply.json()) as { datas: { list: { featureCode: string; frontMillis: number; usedMillis: number }[] } }
  ).datas;
  const { frontMillis = 0, usedMillis = 0 } = list.find(({ featureCode }) => featureCode === feature) ?? {};
  return { front: frontMillis / 1000, used: usedMillis / 1000 };
}

async function expectMinutes(learner: Learner, feature: string, front: number, used: number) {
  await expect(async () => {
    const said = await secondsOf(learner, feature);
    expect(Math.abs(said.front - front), `${feature} in front: ${said.front} s`).toBeLessThanOrEqual(1);
    expect(Math.abs(said.used - used), `${feature} in use: ${said.used} s`).toBeLessThanOrEqual(1);
  }).toPass({ timeout: 15_000 });
}

/** Time passes only when the journey says so. It is noon, so that nobody's day ends meanwhile. */
async function holdTime(page: Page) {
  const noon = new Date(`${day}T12:00:00+08:00`);
  await page.clock.install({ time: noon });
  await page.clock.pauseAt(new Date(noon.getTime() + 1000));
  return async (seconds: number) => {
    for (let left = seconds; left > 0; left -= 5) await page.clock.runFor(Math.min(left, 5) * 1000);
  };
}

/** The timer's code comes after the first page. Whoever imports it again waits until it runs. */
async function timerRuns(page: Page, come: Promise<{ url(): string }>) {
  await page.evaluate((url) => import(url).then(() => undefined), (await come).url());
}

test("two learners on one phone, a lost network: each gets her own minutes", async ({ page, context }) => {
  const [ann, bob] = [new Learner(page), new Learner(page)];
  const pass = await holdTime(page);
  const started = async (learner: Learner) => {
    const timer = page.waitForResponse(/pipeline/);
    await learner.open(home);
    await pass(1);
    await timerRuns(page, timer);
  };

  await started(ann);
  await page.mouse.click(5, 400);
  await pass(40);
  await page
    .getByRole("link", { name: "我的", exact: true })
    .or(page.getByRole("button", { name: "我的", exact: true }))
    .first()
    .click();
  await expect(ann.on(account)).toBeVisible();
  await pass(20);
  await context.setOffline(true);
  await page.mouse.click(5, 400);
  await pass(25);
  await page.evaluate(() => {
    // She puts the phone away.
    Object.defineProperty(document, "visibilityState", { value: "hidden" });
    document.dispatchEvent(new Event("visibilitychange"));
  });
  await pass(60);
  await page.goto("about:blank");
  await context.setOffline(false);

  await started(bob);
  await pass(50);
  await page.goto("about:blank");

  // Whoever comes back sends what she couldn't send before, and nobody else does.
  await expectMinutes(ann, "ACCOUNT_SETTINGS", 20, 0);
  await started(ann);
  await pass(11);
  await expectMinutes(ann, "APP_NAVIGATION", 40, 30);
  await expectMinutes(ann, "ACCOUNT_SETTINGS", 45, 25);
  await started(bob);
  await pass(11);
  await expectMinutes(bob, "APP_NAVIGATION", 50, 0);
  await expectMinutes(bob, "ACCOUNT_SETTINGS", 0, 0);
});

test("what a learner does before the timer's code has come counts too", async ({ page, learner }) => {
  const pass = await holdTime(page);
  const timer = page.waitForResponse(/pipeline/);
  let letIn = () => {};
  const later = new Promise<void>((resolve) => (letIn = resolve));
  await page.route(/pipeline/, async (route) => {
    await later;
    await route.continue();
  });
  await learner.open(home);
  await pass(2);
  await page.mouse.click(5, 400);
  await pass(8);
  letIn();
  await timerRuns(page, timer);
  await pass(35);
  // Coming back sends what was left.
  await learner.visit(home);
  await pass(1);
  await expectMinutes(learner, "APP_NAVIGATION", 45, 30);
});

test("what she did before the timer's code has come stays hers when somebody else signs in", async ({ page }) => {
  const [ann, bob] = [new Learner(page), new Learner(page)];
  let letIn = () => {};
  const later = new Promise<void>((resolve) => (letIn = resolve));
  await page.route(/pipeline/, async (route) => {
    await later;
    await route.continue();
  });
  const screen = await ann.open(account);
  await page.getByRole("link", { name: "记单词" }).click();
  await ann.on(home).getByRole("button", { name: "查单词句子中文" }).click();
  await ann.on(search).getByRole("searchbox").fill("rainbow");
  await expect(ann.on(search)).toContainText("彩虹");
  await page.goBack();
  await page.getByRole("link", { name: "我的" }).click();
  await screen.getByRole("button", { name: "退出登录" }).click();
  await page.getByRole("dialog").getByRole("button", { name: "退出登录" }).click();

  const bobsLogin = await page.request.post("/test/sign-in", { data: { mobile: bob.mobile } });
  await page.route("**/kq/seed/oauth/loginbymobile", (route) => route.fulfill({ response: bobsLogin }));
  await bob.on(login).getByLabel("手机号").fill(bob.mobile);
  await bob.on(login).getByLabel("验证码", { exact: true }).fill("1234");
  await bob.on(login).getByRole("checkbox").click();
  await bob.on(login).getByRole("button", { name: "登录" }).click();
  await expect(bob.on(home)).toBeVisible();

  const timer = page.waitForResponse(/pipeline/);
  letIn();
  await timerRuns(page, timer);
  const sent = page.waitForRequest(
    (request) => /analytics\/batch/.test(request.url()) && request.postData()!.includes("WORD_SEARCH"),
  );
  const { userInfo } = await ann.signIn();
  await ann.visit(home);
  expect((await sent).postData()).toContain(`"userNo":"${userInfo.userNo}"`);
});

test("whoever runs the server hears what goes wrong in a timer, behind a promise and in Zolu's room", async ({
  learner,
  page,
  mistakes,
}) => {
  const pet = await learner.open("/pages/pet/index?view=plain");
  await expect(pet.frameLocator("iframe").locator("#room img").first()).toBeVisible();
  const room = page.frames().find((frame) => frame.url().includes("zolu-pet"))!;
  await page.evaluate(
    () =>
      void setTimeout(() => {
        throw new Error("in a timer");
      }),
  );
  await page.evaluate(() => void Promise.reject(new Error("behind a promise")));
  await room.evaluate(() => void Promise.reject(new Error("in his room")));
  const told = () => mistakes.map((one) => (one as { build?: string; message: string }).build && one);
  for (const message of ["in a timer", "behind a promise", "in his room"])
    await expect.poll(told).toContainEqual(expect.objectContaining({ message }));
  mistakes.length = 0;
});

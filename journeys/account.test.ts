import { codeFor, expect, Learner, test } from "./learner.ts";

const home = "/pages/ipa_home/words/wordHome";
const login = "/pages/login/login";
const my = "/pages/mine/my";

test("a new learner signs in with her phone and stands on the home", async ({ learner }) => {
  const { page, mobile } = learner;
  await page.goto("/");
  const screen = learner.on(login);
  const number = screen.getByLabel("手机号");
  const code = screen.getByLabel("验证码", { exact: true });
  const enter = screen.getByRole("button", { name: "登录" });

  await number.fill(mobile.slice(0, 10));
  await screen.getByRole("button", { name: "获取验证码" }).click();
  await learner.hears("请检查手机号");

  await number.fill(mobile);
  await screen.getByRole("button", { name: "获取验证码" }).click();
  const counting = screen.getByRole("button", { name: /^\d+s$/ });
  await counting.click();
  await number.fill(`${mobile.slice(0, 10)}x`);
  await expect(screen.getByRole("button", { name: "获取验证码" })).toBeVisible();
  await number.fill(mobile);
  await expect(counting).toBeVisible();
  await expect.poll(() => codeFor(mobile)).toMatch(/^\d{4}$/);
  const right = await codeFor(mobile);

  await code.fill(right);
  await enter.click();
  await learner.hears("未勾选用户协议及隐私条款");

  await screen.getByRole("checkbox").click();
  await code.fill(right === "0000" ? "1111" : "0000");
  await enter.click();
  await learner.hears("验证码错误");

  await code.fill(right);
  await enter.click();
  await expect(learner.on(home)).toBeVisible();
  await page.reload();
  await expect(learner.on(home).getByRole("button", { name: "登录" })).toBeHidden();
});

test("who has a sub-account chooses whose plan to open", async ({ learner, page }) => {
  const { userInfo } = await learner.signIn(["b"]);
  await page.evaluate(() => localStorage.removeItem("kToken.token"));
  await page.route("**/kq/seed/oauth/loginbymobile", async (route) => {
    const reply = await page.request.post("/test/sign-in", { data: { mobile: learner.mobile } });
    await route.fulfill({ response: reply });
  });
  const screen = await learner.visit(login);
  await screen.getByLabel("手机号").fill(learner.mobile);
  await screen.getByLabel("验证码", { exact: true }).fill("1234");
  await screen.getByRole("checkbox").click();
  await screen.getByRole("button", { name: "登录" }).click();

  const chooser = page.getByRole("dialog", { name: "选择用户" });
  await expect(chooser.getByRole("button", { name: "子账号A" })).toBeHidden();
  await chooser.getByRole("button", { name: "子账号B" }).click();
  await expect(learner.on(home)).toBeVisible();
  await expect(await learner.visit(my)).toContainText(userInfo.userNoB);
});

test("an expired token is renewed once, whoever asks", async ({ learner, page }) => {
  await learner.signIn();
  const calls: string[] = [];
  let expired = true;
  await page.route("**/kq/**", async (route) => {
    const path = new URL(route.request().url()).pathname;
    calls.push(path);
    if (path.endsWith("/refreshtoken")) expired = false;
    else if (expired) return route.fulfill({ json: { status: 9104, datas: null, message: "" } });
    await route.continue();
  });
  await expect((await learner.visit(my)).getByRole("button", { name: /^账号 \d+ 复制$/ })).toBeVisible();
  expect(calls.filter((path) => path.endsWith("/refreshtoken"))).toHaveLength(1);
});

test("without a network the learner hears so, and stays signed in", async ({ learner, page }) => {
  await learner.open(home);
  await page.route("**/kq/**", (route) => route.abort());
  await page.getByRole("link", { name: "我的" }).click();
  await learner.hears("网络异常");
  await page.unroute("**/kq/**");
  await page.getByRole("link", { name: "记单词" }).click();
  await page.getByRole("link", { name: "我的" }).click();
  await expect(learner.on(my).getByRole("button", { name: /^账号 \d+ 复制$/ })).toBeVisible();
});

test("what couldn't be loaded of her is neither copied nor changed, and comes when she tries again", async ({
  learner,
  page,
}) => {
  const profile = "**/kq/seed/user/info*";
  await page.route(profile, (route) => route.abort());
  const me = await learner.open("/pages/mine/my");
  await expect(me.getByRole("button", { name: "绑定手机号" })).toHaveCount(0);
  await expect(me.getByRole("button", { name: /复制/ })).toHaveCount(0);
  await page.unroute(profile);
  await me.getByRole("button", { name: "重新加载" }).click();
  await expect(me).toContainText(learner.mobile);
});

test("a page whose code doesn't come says so, and opens when the network is back", async ({ learner, context }) => {
  const terms = (await learner.open(my)).getByRole("button", { name: "隐私政策" });
  await context.setOffline(true);
  await terms.click();
  await learner.hears("请检查网络");
  await context.setOffline(false);
  await terms.click();
  await expect(learner.on("/pages/common/webview")).toBeVisible();
});

test("appearance and script are chosen once and stay", async ({ learner, page }) => {
  const screen = await learner.open(my);
  await screen.getByRole("button", { name: "外观模式" }).click();
  await page.getByRole("button", { name: "深色模式" }).click();
  await expect(page.locator("html")).toHaveClass(/theme-dark/);
  await screen.getByRole("button", { name: "显示语言" }).click();
  await page.getByRole("button", { name: "繁體中文" }).click();
  await expect(screen).toContainText("外觀模式");

  await page.reload();
  await expect(page.getByRole("link", { name: "記單詞" })).toBeVisible();
  await expect(page.locator("html")).toHaveClass(/theme-dark/);

  // Also while the app's code is still on its way.
  await page.route(/\.(js|css)$/, (route) => route.abort());
  await page.reload();
  await expect(page.getByText("你好！")).toBeVisible();
  await expect(page.locator("html")).toHaveCSS("background-color", "rgb(20, 17, 15)");
});

test("two learners at one browser never see each other's account", async ({ learner, page }) => {
  const ben = new Learner(page);
  const numbers = [(await learner.signIn()).userInfo.userNo, (await ben.signIn()).userInfo.userNo] as const;
  const screen = await learner.open(my);
  await expect(screen).toContainText(numbers[0]);
  await screen.getByRole("button", { name: "退出登录" }).click();
  await page.getByRole("dialog").getByRole("button", { name: "退出登录" }).click();
  await expect(learner.on(login)).toBeVisible();
  await page.goBack();
  await expect(learner.on(my)).toContainText("立即登录");
  await expect(learner.on(my)).not.toContainText(numbers[0]);
  await expect(await ben.open(my)).toContainText(numbers[1]);
  await expect(ben.on(my)).not.toContainText(numbers[0]);
});

test("the tabs of a browser agree on who is signed in and on the colours", async ({ learner, page, context }) => {
  const screen = await learner.open(my);
  await expect(screen.getByRole("button", { name: /^账号 \d+ 复制$/ })).toBeVisible();
  const ben = new Learner(await context.newPage());
  const { userInfo } = await ben.signIn();
  await expect(page.getByText(userInfo.userNo)).toBeVisible();
  await (await ben.visit(my)).getByRole("button", { name: "外观模式" }).click();
  await ben.page.getByRole("button", { name: "深色模式" }).click();
  await expect(page.locator("html")).toHaveClass(/theme-dark/);
});

test("a deleted account is gone", async ({ learner, page }) => {
  const screen = await learner.open(my);
  await screen.getByRole("button", { name: "注销账号" }).click();
  await page.getByRole("button", { name: "注销", exact: true }).click();
  await page.getByRole("button", { name: "取消" }).click(); // back at the notice
  await page.getByRole("button", { name: "注销", exact: true }).click();
  await page.getByRole("button", { name: "确定" }).click();
  await learner.hears("注销成功");
  await expect(screen).toContainText("立即登录");
});

test("a learner gives up her number, also when she closes the dialog before she has typed the code", async ({
  learner,
  page,
}) => {
  const screen = await learner.open(my);
  const ask = async () => {
    await screen.getByRole("button", { name: /^手机号/ }).click();
    await page.getByRole("button", { name: "继续修改" }).click();
  };
  const old = page.getByRole("dialog", { name: "验证旧手机号" });
  await ask();
  await old.getByRole("button", { name: "取消" }).click();
  await ask();
  await expect.poll(() => codeFor(learner.mobile)).toMatch(/^\d{4}$/);
  await old.getByLabel("验证码").fill(await codeFor(learner.mobile));
  await old.getByRole("button", { name: "确认解绑" }).click();
  await learner.hears("解绑成功");
  const next = page.getByRole("dialog", { name: "绑定手机号" });
  await expect(next.getByLabel("手机号")).toBeVisible();
  await next.getByRole("button", { name: "取消" }).click();
  await expect(screen.getByRole("button", { name: "绑定手机号" })).toBeVisible();
});

test("a visitor may turn back from the login, and what she has written outlives it", async ({ learner, page }) => {
  await page.route("**/kq/seed/oauth/loginbymobile", async (route) => {
    const reply = await page.request.post("/test/sign-in", { data: { mobile: learner.mobile } });
    await route.fulfill({ response: reply });
  });
  const screen = learner.on(login);
  const aCase = "/pagesDetective/video/themeCase?caseUid=night-train";
  await page.goto(`/#${aCase}`);
  await screen.getByRole("button", { name: "返回" }).click();
  await expect(learner.on(aCase)).toContainText("登录后就能看");
  await page.waitForTimeout(1000); // it would be there again by now
  await expect(screen).toBeHidden();

  const tutor = "/pagesD/socratic/study";
  await page.goto(`/#${tutor}`);
  const lesson = learner.on(tutor);
  const text = lesson.getByRole("textbox", { name: "课文内容" });
  await text.fill("Ann has a red apple. She gives it to her brother.");
  await lesson.getByRole("textbox", { name: "重点词" }).fill("apple");
  await lesson.getByRole("checkbox").click();
  await lesson.getByRole("button", { name: /开始探索/ }).click();
  await screen.getByLabel("手机号").fill(learner.mobile);
  await screen.getByLabel("验证码", { exact: true }).fill("1234");
  await screen.getByRole("checkbox").click();
  await screen.getByRole("button", { name: "登录" }).click();
  await expect(text).toHaveValue(/red apple/);
});

test("the keyboard alone signs in and reaches every tab", async ({ learner, page }) => {
  await page.route("**/kq/seed/oauth/loginbymobile", async (route) => {
    const reply = await page.request.post("/test/sign-in", { data: { mobile: learner.mobile } });
    await route.fulfill({ response: reply });
  });
  await learner.visit(login);
  const tabTo = async (name: string | RegExp) => {
    for (let i = 0; i < 40; i++) {
      await page.keyboard.press("Tab");
      const focused = await page.evaluate(
        () => document.activeElement?.getAttribute("aria-label") ?? document.activeElement?.textContent?.trim() ?? "",
      );
      if (typeof name === "string" ? focused === name : name.test(focused)) return;
    }
    throw new Error(`the keyboard never reaches ${name}`);
  };
  await tabTo("手机号");
  await page.keyboard.type(learner.mobile);
  await tabTo("验证码");
  await page.keyboard.type("1234");
  await tabTo(/^同意/);
  await page.keyboard.press("Space");
  await tabTo("登录");
  await page.keyboard.press("Enter");
  await expect(learner.on(home)).toBeVisible();

  const tabs = await page.getByRole("navigation", { name: "主要页面" }).getByRole("link").allTextContents();
  expect(tabs.length).toBeGreaterThan(1);
  for (const tab of tabs.reverse()) {
    await tabTo(tab.trim());
    await page.keyboard.press("Enter");
    await expect(page.getByRole("link", { name: tab.trim(), exact: true })).toHaveAttribute("aria-current", "page");
  }
});

test("an old link to the start leads to the home", async ({ learner }) => {
  await learner.signIn();
  await learner.page.goto("/#/pages/index/index");
  await expect(learner.on(home)).toBeVisible();
});

for (const [name, url] of [
  ["home", home],
  ["login", login],
  ["account tab", my],
  ["privacy terms", "/pages/common/webview?url=%2Fterms%2Fprivacy.html&title=%E9%9A%90%E7%A7%81%E5%8D%8F%E8%AE%AE"],
] as const) {
  test(`the ${name} keeps nobody out`, async ({ learner }) => {
    await learner.open(url);
    await learner.findsNoBarrier();
  });
}

/*
 * Puts learners into browser contexts of their own and checks what passes between their rooms.
 * `withRoom` signs somebody in, gives her a duck at level 5 with 50 coins, opens the tab and
 * returns her page, room, friend code and shown name. Where there are two, the tests switch
 * between their rooms. What the other side has done is awaited with `aTick`, as it arrives only
 * when the phone next asks.
 */
import type { Browser } from "@playwright/test";
import { expect, Learner, test } from "./learner.ts";
import { ask } from "./practising.ts";

const tab = "/pages/pet/index?view=plain";
/** Phones ask every 15 s who is there. */
const aTick = { timeout: 40_000 };

/** Somebody with a grown duck, who looks at her room. */
async function withRoom(browser: Browser, things: string[] = []) {
  const learner = new Learner(await (await browser.newContext()).newPage());
  const { userInfo } = await learner.signIn();
  await learner.hasPet({ level: 5, coins: 50, things });
  await learner.store("velmo.zoluPet.roomWelcome.seen", "seen");
  await learner.open(tab);
  const room = learner.page.frameLocator('iframe[title="Zolu的小屋"]');
  await expect(room.locator("#growth-level")).toHaveText("5级");
  const { code } = await ask(learner, "/kq/seed/zolu/friends", {});
  // The app shows a learner by the last four characters of her number: 10042317 becomes 学员2317.
  return { learner, room, code, name: `学员${userInfo.userNo.slice(-4)}` };
}

test("a code is typed, a friend comes to see her, is treated to a meal, and goes again", async ({ browser }) => {
  const [ann, ben] = await Promise.all([withRoom(browser), withRoom(browser)]);
  // Names match by part unless `exact` is set, and 邀请好友 contains 好友 as well.
  await ann.room.getByRole("button", { name: "好友", exact: true }).click();
  await ann.room.getByLabel("好友码").fill("12345");
  await ann.room.getByRole("button", { name: "添加" }).click();
  await expect(ann.room.locator("#friends-status")).toHaveText("请输入 6 位好友码");
  // The right code in small letters must do as well as in capitals.
  await ann.room.getByLabel("好友码").fill(ben.code.toLowerCase());
  await ann.room.getByRole("button", { name: "添加" }).click();
  await expect(ann.room.locator("#friends-list")).toContainText(`${ben.name}等待接受`);

  // Forty seconds hold two rounds of asking, 2 × 15 = 30, with ten to spare for a slow machine.
  await expect(ben.room.locator("#invite-notice")).toContainText(`${ann.name} 想加你为好友`, aTick);
  await ben.room.getByRole("button", { name: "接受好友" }).click();
  await expect(ben.room.locator("#invite-notice")).toBeHidden();
  await expect(ann.room.getByRole("button", { name: "串门" })).toBeVisible(aTick);
  await ann.room.getByRole("button", { name: "串门" }).click();
  await expect(ann.room.locator("#visit-banner")).toContainText(`正在 ${ben.name} 串门 · 1 位客人`);
  await expect(ben.room.locator("#visit-banner")).toContainText("1 位好友正在小屋做客", aTick);

  await ann.room.locator("[data-menu=feed]").click();
  await ann.room.getByRole("button", { name: /^小饼干/ }).click();
  await expect(ann.room.locator("#menu-hint")).toContainText("好友的Zolu收到啦！");
  // She began with 50, the first code brought 100 and the biscuit cost 2: 50 + 100 - 2 = 148.
  await expect(ann.room.locator("#profile-coins")).toHaveText("148"); // she is new, and it was her first code
  await expect(ann.room.locator("#visit-banner")).toContainText("串门");
  await ann.room.getByRole("button", { name: "回家" }).click();
  await expect(ben.room.locator("#visit-banner")).toBeHidden(aTick);

  // He has had enough of her.
  await ben.room.getByRole("button", { name: "好友", exact: true }).click();
  await ben.room.getByRole("button", { name: `和${ann.name}解除好友` }).click();
  // Without `exact` this would also match the button above, whose name ends in the same words.
  await ben.room.getByRole("button", { name: "解除好友", exact: true }).click();
  await expect(ben.room.getByText("还没有好友")).toBeVisible();
  await ann.room.getByRole("button", { name: "好友", exact: true }).click();
  await expect(ann.room.getByText("还没有好友")).toBeVisible(aTick);
  // The code is valid, so the refusal comes from the ended friendship and not from the check of
  // its length.
  await ann.room.getByLabel("好友码").fill(ben.code);
  await ann.room.getByRole("button", { name: "添加" }).click();
  await expect(ann.room.locator("#friends-status")).toContainText("暂时加不了这位好友");
});

test("a room of the board gets a heart, and she finds her place in the list again", async ({ browser }) => {
  const { room, learner } = await withRoom(browser);
  await room.getByRole("button", { name: "丫丫排行榜" }).click();
  await expect(room.locator("#rank-mine")).toHaveText(/第 \d+ 名 · 5级/);
  // Looked up anew at each use: when the first place still bears the same name after the preview,
  // she is back where she was.
  const first = room.locator("#rank-list li").first();
  const name = await first.locator(".rank-name").innerText();
  await first.getByRole("button", { name: /^看/ }).click();
  await expect(room.locator("#rank-preview")).toContainText(name);
  await expect(room.locator("#friends-open")).toBeHidden();
  const heart = room.getByRole("button", { name: "给小屋点赞" });
  // Only the digits are kept, so 12 赞 gives 12 and the tap must make it 13 赞.
  const before = parseInt((await heart.innerText()).replace(/\D/g, ""));
  await heart.click();
  await expect(heart).toHaveAttribute("aria-pressed", "true");
  await expect(heart).toContainText(`${before + 1} 赞`);
  await room.getByRole("button", { name: "返回榜单" }).click();
  await expect(first).toContainText(name);
  await room.getByRole("button", { name: "关闭排行榜" }).click();
  await expect(room.locator("#friends-open")).toBeVisible();
  await learner.page.context().close();
});

test("an invitation leads a new learner to the app, and her first code brings both coins", async ({ browser }) => {
  const [ann, eve] = await Promise.all([withRoom(browser), withRoom(browser)]);
  await ann.room.getByRole("button", { name: /^邀请好友/ }).click();
  await expect(ann.room.locator("#friend-share-code")).toHaveText(ann.code);
  const { page } = eve.learner;
  // Eve's page leaves the app for the invitation here; `eve.room` works again once the tab is open
  // below.
  await page.goto(`/zolu-invite/index.html?code=${ann.code}`);
  await expect(page.locator("#friend-code")).toHaveText(ann.code);
  await page.getByRole("link", { name: "打开 Velmo单词" }).click();
  await expect(eve.learner.on("/pages/ipa_home/words/wordHome")).toBeVisible();

  await eve.learner.open(tab);
  await eve.room.getByRole("button", { name: "好友", exact: true }).click();
  await eve.room.getByLabel("好友码").fill(ann.code);
  await eve.room.getByRole("button", { name: "添加" }).click();
  await expect(eve.room.locator("#friends-status")).toContainText("你和好友各获得 100 鸭币");
  // 50 at the start and 100 for the code.
  await expect(eve.room.locator("#profile-coins")).toHaveText("150");
});

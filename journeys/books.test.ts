import type { Path } from "@velmo/protocol";
import type { Page } from "@playwright/test";
import { expect, Learner, test } from "./learner.ts";
import { ask, ownBook } from "./practising.ts";

const shelf = "/pagesC/ipa_home/books/myWordBooks";
const bookWords = "/pagesD/ipa_home/words/bookWords";
const dialog = (page: Page) => page.getByRole("dialog");
const button = (page: Page, name: string | RegExp) => page.getByRole("button", { name, exact: true });

/** The server does what it is asked, and its reply gets lost on the way back. */
const loseReply = (page: Page, path: Path) =>
  page.route(
    `**${path}`,
    async (route) => {
      await route.fetch();
      await route.abort();
    },
    { times: 1 },
  );

/** What the server has: each unit with its words. */
async function contentsOf(learner: Learner, bookId: string) {
  const { tags } = await ask(learner, "/kq/seed/word/book/tagList/v2", { bookId });
  const { list } = await ask(learner, "/kq/seed/word/book/word/list/v2", { bookId });
  return tags.map(
    ({ id, tag }) => `${tag}: ${list.flatMap((entry) => (entry.tagId === id ? [entry.word] : [])).join(" ")}`,
  );
}
const ownBooks = async (learner: Learner) =>
  (await ask(learner, "/kq/seed/word/book/mine", { isSys: 1 })).list.map(({ bookName, type }) =>
    type ? `*${bookName}` : bookName,
  );

test("a new book gets its first unit, and one of each however often a reply is lost", async ({ learner, page }) => {
  await learner.open(shelf);
  await button(page, "＋ 新建词书").click();
  await dialog(page).getByLabel("词书名称").fill(" 旅行 ");
  await loseReply(page, "/kq/seed/word/book/units/v2/create-book");
  await button(page, "创建词书").click();
  await learner.hears("网络异常");
  await dialog(page).getByLabel("词书名称").fill("去旅行");
  await button(page, "创建词书").click();

  await expect(learner.on(bookWords)).toBeVisible();
  await expect(dialog(page).getByLabel("单元名称")).toHaveValue("Unit 1");
  await loseReply(page, "/kq/seed/word/book/units/v2/manage");
  await button(page, "创建单元").click();
  await expect(dialog(page).getByRole("alert")).toContainText("网络异常");
  await button(page, "创建单元").click();
  await learner.hears("单元已创建");

  expect(await ownBooks(learner)).toEqual(["去旅行"]);
  await expect(dialog(page)).toBeHidden();
  await expect(button(page, "导入单词")).toBeVisible();
  await button(page, "全部单元").click();
  await expect(dialog(page).getByRole("listitem")).toHaveCount(1);
  await button(page, "管理单元").click();
  await button(page, "删除 Unit 1").click();
  await expect(dialog(page).getByRole("alert")).toContainText("每本书至少保留一个单元");
});

test("units get names and an order, and the words of one that goes move into another", async ({ learner, page }) => {
  const { bookId } = await ownBook(
    learner,
    { Plane: ["ticket", "seat"], Train: ["seat", "platform"], Ship: [] },
    "旅行",
  );
  await learner.open(`${bookWords}?from=1&bookId=${bookId}`);
  await button(page, "全部单元").click();
  await button(page, "管理单元").click();
  await button(page, "上移 Plane").click(); // stands first already
  await button(page, "上移 Ship").click();
  await expect(dialog(page).getByRole("listitem")).toContainText(["Plane", "Ship", "Train"]);
  await button(page, "改名 Ship").click();
  await dialog(page).getByLabel("单元名称").fill("  ");
  await button(page, "保存名称").click();
  await expect(dialog(page).getByRole("alert")).toContainText("请输入单元名称");
  await dialog(page).getByLabel("单元名称").fill("Boat");
  await button(page, "保存名称").click();
  await button(page, "删除 Plane").click();
  await button(page, "Train").click();
  await expect(dialog(page).last()).toContainText("“Plane”中的内容将全部移至“Train”，学习记录保留。");
  await button(page, "确定").click();

  await expect(dialog(page)).toHaveCount(0);
  await expect(learner.on(bookWords)).toContainText("ticket"); // she stands where the words went
  expect(await contentsOf(learner, bookId)).toEqual(["Boat: ", "Train: seat platform ticket"]);
});

test("a book gets a name, a label and the first place, and goes for good", async ({ learner, page }) => {
  await ownBook(learner, { A: ["ticket"] }, "旅行");
  await ownBook(learner, { A: ["exam"] }, "考试");
  const screen = await learner.open(shelf);
  const cover = (name: string) => screen.getByRole("article").filter({ hasText: name });

  await button(page, "设置旅行").click();
  await dialog(page).getByLabel("词书名称").fill("去海边");
  await button(page, "保存名称").click();
  await learner.hears("名称已保存");

  await button(page, "设置去海边").click();
  await button(page, /^设置词书标签/).click();
  await dialog(page).getByLabel("或输入新标签").fill("暑假");
  await button(page, "保存标签").click();
  await expect(button(page, /^设置词书标签/)).toContainText("暑假");
  await button(page, "设为主词书").click();
  await learner.hears("已设置为主词书");
  await expect(cover("去海边")).toContainText("主词书");

  await button(page, "暑假 1").click();
  await expect(cover("考试")).toBeHidden();
  await screen.getByLabel("搜索书本名称").fill("考");
  await expect(screen).toContainText("没有符合条件的词书");
  await button(page, "查看全部").click();
  await expect(cover("考试")).toBeVisible();

  await button(page, "设置去海边").click();
  await button(page, "移除词书").click();
  await button(page, "取消").click();
  await button(page, "移除词书").click();
  await button(page, "确定").click();
  await expect(cover("去海边")).toBeHidden();
  await expect(button(page, "暑假 1")).toBeHidden();
  expect(await ownBooks(learner)).toEqual(["考试"]);
});

test("a code carries a book to others, each with a copy of her own", async ({ learner, page, browser }) => {
  const { bookId } = await ownBook(learner, { Plane: ["ticket", "seat"], Train: [] }, "旅行");
  await learner.open(shelf);
  await button(page, "分享《旅行》").click();
  await button(page, "生成分享码").click();
  const code = (await dialog(page).getByLabel("分享码").textContent())!;
  expect(code).toMatch(/^[2-9A-HJ-NP-Z]{12}$/);

  const bob = new Learner(await (await browser.newContext()).newPage());
  await bob.open(shelf);
  await button(bob.page, "分享码").click();
  const says = (text: string) => expect(dialog(bob.page).getByRole("alert")).toContainText(text);
  const redeem = async (typed: string) => {
    await dialog(bob.page).getByLabel("分享码").fill(typed);
    await button(bob.page, "加入书架并打开").click();
  };
  await redeem("ABCD-EFGH-23");
  await says("请输入有效的 12 位分享码");
  await redeem("ABCDEFGH2345");
  await says("分享码不存在，请核对后重试");
  await loseReply(bob.page, "/kq/seed/word/book/share/redeem");
  await redeem(` ${code.toLowerCase()} `);
  await says("网络异常");
  await redeem(code);
  await expect(bob.on(bookWords)).toContainText("ticket");

  expect(await ownBooks(bob)).toEqual(["旅行"]);
  const copy = new URLSearchParams(bob.page.url().split("?")[1]).get("bookId")!;
  await ask(bob, "/kq/seed/word/book/units/v2/manage", { bookId: copy, kind: "word", action: "create", name: "Ship" });
  expect(await contentsOf(bob, copy)).toEqual(["Plane: ticket seat", "Train: ", "Ship: "]);
  // A code isn't used up.
  expect(await ask(new Learner(bob.page), "/kq/seed/word/book/share/redeem", { code })).toMatchObject({ kind: "word" });
  await bob.page.context().close();
  expect(await contentsOf(learner, bookId)).toEqual(["Plane: ticket seat", "Train: "]);
});

test("a book goes to a sub-account's shelf once, also when the reply is lost", async ({ learner, page }) => {
  await learner.signIn(["b"]);
  await ownBook(learner, { A: ["ticket"] }, "旅行");
  await learner.visit(shelf);
  await button(page, "分享《旅行》").click();
  const sync = async () => {
    await button(page, "同步给子账号").click();
    await button(page, "同步给子账号 B").click();
  };
  await loseReply(page, "/kq/seed/word/book/share/sync");
  await sync();
  await expect(dialog(page).getByRole("alert")).toContainText("网络异常");
  await sync();
  await learner.hears("已同步到子账号 B 的书架");
  const { userInfo } = await learner.signIn();
  const child = await ask(learner, "/kq/seed/user/chooseuser", { userNo: userInfo.userNoB });
  const reply = await page.request.post("/kq/seed/word/book/mine", {
    data: { isSys: 1 },
    headers: { kqkey: child.tokenInfo.accessToken },
  });
  expect((await reply.json()).datas.list).toMatchObject([{ bookName: "旅行", wordCount: 1 }]);
});

test("nobody is kept out of what opens over the shelf", async ({ learner, page }) => {
  await ownBook(learner, { Plane: ["ticket"], Train: [] }, "旅行");
  await learner.open(shelf);
  await button(page, "设置旅行").click();
  await learner.findsNoBarrier();
  await button(page, /^设置词书标签/).click();
  await learner.findsNoBarrier();
  await button(page, "关闭").click();
  await button(page, "分享《旅行》").click();
  await button(page, "生成分享码").click();
  await learner.findsNoBarrier();
});

test("nobody is kept out of the units of her book", async ({ learner, page }) => {
  await ownBook(learner, { Plane: ["ticket"], Train: [] }, "旅行");
  await learner.open(shelf);
  await button(page, "打开旅行").click();
  await button(page, "全部单元").click();
  await button(page, "管理单元").click();
  await learner.findsNoBarrier();
});

test("without a network a change says so once and leaves the shelf as it was", async ({ learner, page, context }) => {
  await ownBook(learner, { A: ["ticket"] }, "旅行");
  const screen = await learner.open(shelf);
  await expect(screen.getByRole("article")).toBeVisible();
  const before = await screen.textContent();
  await context.setOffline(true);
  const sheet = dialog(page).first();

  await button(page, "设置旅行").click();
  for (const change of [
    async () => {
      await sheet.getByLabel("词书名称").fill("海边");
      await button(page, "保存名称").click();
    },
    () => button(page, "设为主词书").click(),
    async () => {
      await button(page, "移除词书").click();
      await button(page, "确定").click();
    },
  ]) {
    await change();
    await learner.hears("网络异常");
    await expect(page.getByRole("status").filter({ hasText: "网络异常" })).toBeHidden();
  }
  await button(page, /^设置词书标签/).click();
  await sheet.getByLabel("或输入新标签").fill("暑假");
  await button(page, "保存标签").click();
  await expect(sheet.getByRole("alert")).toContainText("网络异常");
  await button(page, "关闭").click();

  expect(await screen.textContent()).toBe(before);
  await context.setOffline(false);
  expect(await ownBooks(learner)).toEqual(["旅行"]);
  expect((await ask(learner, "/kq/seed/word/book/labels/list", {})).labels).toEqual([]);
});

test("the catalogue leads to a new main book, and my books back from it", async ({ learner, page }) => {
  const screen = await learner.open("/pagesD/ipa_home/words/myBooks");
  await button(page, "添加词书").click();
  await button(page, "搜词书").click();
  await page.getByRole("searchbox").fill("qwzx");
  await page.keyboard.press("Enter");
  await button(page, "找人要课本").click();
  await learner.hears("我们已经收到");
  await page.getByRole("searchbox").fill("小世界");
  await expect(button(page, "找人要课本")).toBeHidden();
  await page.keyboard.press("Enter");
  await page.getByRole("button", { name: /小世界/ }).click();
  await expect(screen.getByRole("listitem").first()).toContainText("主词书");
  await screen.getByRole("button", { name: /收藏本/ }).click();
  await learner.hears("设置成功");
  await expect(screen.getByRole("listitem").first()).toContainText(/收藏本.*主词书/);
  await button(page, "移除我身边的小世界").click();
  await button(page, "确定").click();
  await learner.hears("移除书本不会删除学习记录");
  await expect(screen.getByRole("listitem")).toHaveCount(2);
});

for (const page of [
  "/pagesD/ipa_home/words/bookWords?bookId=99999",
  "/pagesD/ipa_home/words/bookWordsList?bookId=99999&from=8",
  "/pagesA/ipa_home/wordDetail/bookSentence?bookId=99999&from=5",
  "/pagesA/ipa_home/wordDetail/bookStatics?bookId=99999",
  "/pagesD/ipa_home/words/unitList?bookId=99999&type=1",
])
  test(`${page}: an old link to a book that is gone says so and leads back`, async ({ learner }) => {
    const screen = await learner.open(page);
    await expect(screen.getByRole("alert")).toContainText("没有找到这本书");
    await expect(learner.page.getByText("没有找到这本书")).toHaveCount(1); // no message beside it
    await expect(screen.getByRole("button", { name: "重新加载" })).toHaveCount(0);
    await screen.getByRole("alert").getByRole("button", { name: "返回" }).click();
    await expect(learner.on("/pages/ipa_home/words/wordHome")).toBeVisible();
  });

test("a newcomer finds a friend's book after she has signed in, with its sentences and units to listen to", async ({
  learner,
  browser,
  baseURL,
}) => {
  const { userInfo } = await learner.signIn();
  const { address } = await ownBook(learner, { 水果: ["apple", "banana"], 动物: ["cat"] });
  const friend = new Learner(await (await browser.newContext({ baseURL })).newPage());
  const { page } = friend;
  await page.route("**/kq/seed/oauth/loginbymobile", async (route) => {
    await route.fulfill({ response: await page.request.post("/test/sign-in", { data: { mobile: friend.mobile } }) });
  });
  await page.goto(`/#${address}&shareFlag=1&userNo=${userInfo.userNo}`);
  const login = friend.on("/pages/login/login");
  await login.getByLabel("手机号").fill(friend.mobile);
  await login.getByLabel("验证码", { exact: true }).fill("1234");
  await login.getByRole("checkbox").click();
  await login.getByRole("button", { name: "登录" }).click();

  const book = friend.on(bookWords);
  await expect(book).toContainText("apple");
  await book.getByRole("button", { name: "句子" }).click();
  await expect(friend.on("/pagesA/ipa_home/wordDetail/bookSentence")).toContainText("当前单元暂无句子");
  await page.goBack();
  await book.getByRole("button", { name: "随身听" }).click();
  await friend.on("/pagesD/ipa_home/words/wordPlayer").getByRole("button", { name: "单元" }).click();
  await dialog(page).getByRole("button", { name: /动物/ }).click();
  await expect(friend.on("/pagesD/ipa_home/words/wordPlayer")).toContainText("1/1");
});

import { expect, Learner, test } from "./learner.ts";
import { ask, at, option, ownBook, practice, uncover } from "./practising.ts";
import { longestFrameOnPhone } from "./work.ts";

const bookWords = "/pagesD/ipa_home/words/bookWords";
const bookWordsList = "/pagesD/ipa_home/words/bookWordsList";
const manage = "/kq/seed/word/book/units/v2/manage";

test.describe.configure({ timeout: 120_000 });

test("ten thousand words open, stand in another order, pass a filter and scroll without a halt", async ({
  learner,
  page,
}) => {
  await learner.signIn();
  await learner.store(
    "handedWords:1",
    Array.from({ length: 10_000 }, (_, index) => index + 1),
  );
  const screen = await learner.visit(`${bookWordsList}?from=7&wordsKey=1`);
  const rows = screen.getByRole("listitem");
  const first = screen.locator('[aria-posinset="1"]');
  await expect(first).toHaveAttribute("aria-setsize", "10000", { timeout: 30_000 });
  const word = await first.getByRole("button").first().textContent();

  await screen.getByRole("button", { name: "顺序" }).click();
  await page.getByRole("button", { name: "倒序" }).click();
  await expect(first).not.toContainText(word!);
  await screen.getByRole("button", { name: "已学" }).click();
  await expect(screen.getByRole("button", { name: "全部里有 10000 个" })).toBeVisible();
  await screen.getByRole("button", { name: "未学" }).click();
  await expect(first).toHaveAttribute("aria-setsize", "10000");

  const fling = () =>
    screen.locator("main").evaluate(async (main) => {
      let most = 0;
      for (let frame = 0; frame < 40; frame++) {
        main.scrollTop += 120;
        await new Promise(requestAnimationFrame);
        most = Math.max(most, main.querySelectorAll('[role="listitem"]').length);
      }
      return most;
    });
  const longest = await longestFrameOnPhone(page, 40, async () => expect(await fling()).toBeLessThanOrEqual(60));
  expect(longest, "ms a frame").toBeLessThan(50);
  await expect(rows.first()).not.toHaveAttribute("aria-posinset", "1");
});

test("quick taps on units over a slow line end at the last one, and no other unit's words stand under its name", async ({
  learner,
  page,
}) => {
  const waits: Record<string, number> = {};
  await page.route("**/kq/seed/word/book/units/v2", async (route) => {
    const { unitName = "" } = route.request().postDataJSON() as { unitName?: string };
    await page.waitForTimeout(waits[unitName] ?? 0);
    await route.continue().catch(() => undefined); // the page may be gone
  });
  const screen = await learner.open(`${bookWords}?bookId=1`);
  const unit = (place: number) => screen.getByRole("tablist", { name: "单元" }).getByRole("tab").nth(place);
  await expect(unit(3)).toBeAttached();
  const names = await screen.getByRole("tablist", { name: "单元" }).getByRole("tab").allTextContents();
  const wordsOf = async (place: number) =>
    (await ask(learner, "/kq/seed/word/book/units/v2", { bookId: 1, unitName: names[place] })).list.map(
      ({ word }) => word,
    );
  const firsts = await Promise.all([0, 1, 2, 3].map(async (place) => (await wordsOf(place))[0]!));

  [waits[names[1]!], waits[names[3]!], waits[names[2]!]] = [1500, 100, 700];
  const seen = page.evaluate(async () => {
    const pairs = new Set<string>();
    for (const end = performance.now() + 3000; performance.now() < end; await new Promise(requestAnimationFrame)) {
      const tab = document.querySelector('[role="tab"][aria-selected="true"]')!.textContent;
      const word = document.querySelector('[role="listitem"] .spelling')?.getAttribute("aria-label");
      if (word) pairs.add(`${tab}: ${word}`);
    }
    return [...pairs];
  });
  for (const place of [1, 3, 2]) await unit(place).click();
  await expect(unit(2)).toHaveAttribute("aria-selected", "true");
  await expect(screen.getByRole("listitem").first().getByRole("button").first()).toHaveAccessibleName(firsts[2]!);
  const right = firsts.map((word, place) => `${names[place]}: ${word}`);
  expect((await seen).filter((pair) => !right.includes(pair))).toEqual([]);
});

test("masked words and meanings show themselves at a tap, one row at a time", async ({ learner, page }) => {
  const screen = await learner.open(`${bookWords}?bookId=1`);
  const [first, second] = [screen.getByRole("listitem").nth(0), screen.getByRole("listitem").nth(1)];
  const word = await first.getByRole("button").first().textContent();
  await screen.getByRole("button", { name: "遮挡" }).click();
  for (const part of ["遮挡单词", "遮挡中文"]) await page.getByRole("switch", { name: part }).click();
  await page.goBack();
  await expect(first).not.toContainText(word!);
  await first.getByRole("button", { name: "显示单词" }).click();
  await expect(first).toContainText(word!);
  await expect(first.getByRole("button", { name: "显示释义" })).toBeVisible();
  await expect(second.getByRole("button", { name: "显示单词" })).toBeVisible();
});

test("in her own book a learner corrects, explains, moves and removes words", async ({ learner, page }) => {
  const book = await ownBook(learner, { Fruit: ["apple", "pear", "grape", "lemon"], Rest: ["school"] });
  const screen = await learner.open(book.address);
  const row = (word: string) =>
    screen.getByRole("listitem").filter({ has: page.getByRole("button", { name: word, exact: true }) });
  const order = () =>
    screen
      .getByRole("listitem")
      .evaluateAll((rows) => rows.map((it) => it.querySelector(".spelling")!.getAttribute("aria-label")));

  await row("pear").getByRole("button", { name: "pear", exact: true }).click();
  await row("pear").getByRole("button", { name: "修改单词" }).click();
  await page.getByRole("textbox").fill("peach");
  await page.getByRole("button", { name: "确认修改" }).click();
  await row("peach").getByRole("button", { name: "我的释义" }).click();
  await page.getByRole("textbox", { name: "单词释义" }).fill("桃子\n毛茸茸的");
  await page.getByRole("button", { name: "确认释义" }).click();
  await expect(row("peach")).toContainText("毛茸茸的");

  // With the arrow keys, faster than the server answers; then with a finger.
  await row("lemon").getByRole("button", { name: "长按拖动排序" }).focus();
  for (const key of ["ArrowUp", "ArrowUp", "ArrowUp"]) await page.keyboard.press(key);
  await expect.poll(order).toEqual(["lemon", "apple", "peach", "grape"]);
  await expect.poll(() => book.wordsIn("Fruit")).toEqual(["lemon", "apple", "peach", "grape"]);
  const grip = (await row("lemon").getByRole("button", { name: "长按拖动排序" }).boundingBox())!;
  const goal = (await row("grape").boundingBox())!;
  await page.mouse.move(grip.x + 20, grip.y + 20);
  await page.mouse.down();
  await page.mouse.move(grip.x + 20, grip.y + 60); // too soon: she scrolls
  await page.mouse.up();
  await page.mouse.move(grip.x + 20, grip.y + 20);
  await page.mouse.down();
  await page.waitForTimeout(500);
  await page.mouse.move(grip.x + 20, goal.y + goal.height / 2, { steps: 5 });
  await page.mouse.up();
  await expect.poll(order).toEqual(["apple", "peach", "grape", "lemon"]);
  await expect.poll(() => book.wordsIn("Fruit")).toEqual(["apple", "peach", "grape", "lemon"]);

  await row("grape").getByRole("button", { name: "grape", exact: true }).click();
  await row("grape").getByRole("button", { name: "移除单词" }).click();
  await page.getByRole("button", { name: "确定" }).click();
  await expect(row("grape")).toHaveCount(0);

  await screen.getByRole("button", { name: "更多" }).click();
  await page.getByRole("button", { name: "批量" }).click();
  for (const word of ["lemon", "apple"]) await row(word).getByRole("button").first().click();
  await screen.getByRole("button", { name: "单元 自建词书" }).click();
  await page.getByRole("button", { name: "我的词书" }).click();
  await page.getByRole("radio", { name: "Rest" }).click();
  await page.getByRole("button", { name: "确定" }).click();
  await learner.hears("已移动到“Rest”");
  await expect.poll(() => book.wordsIn("Rest")).toEqual(["school", "apple", "lemon"]);
  expect(await book.wordsIn("Fruit")).toEqual(["peach"]);
});

test("five hundred words come in with one request to look and one to store; what nobody knows stays in the box", async ({
  learner,
  page,
}) => {
  const book = await ownBook(learner, { One: ["apple"], Two: [], Three: [] });
  const { list } = await ask(learner, "/kq/wordreview/user/word/list/ids/v2", {
    wordIds: Array.from({ length: 499 }, (_, index) => 2000 + index).join("|"),
  });
  const words = list.map(({ word }) => word);
  const screen = await learner.open(book.address);
  await expect(screen.getByRole("listitem")).toHaveCount(1);
  const answeredAfter: number[] = [];
  page.on("requestfinished", (request) => {
    if (request.url().endsWith("/contents")) answeredAfter.push(request.timing().responseEnd);
  });
  const box = page.getByRole("textbox", { name: "要导入的单词" });
  await screen.getByRole("button", { name: "导入" }).click();
  for (const unit of ["Two", "Three"]) {
    await page.getByRole("button", { name: /添加到单元/ }).click();
    await page.getByRole("dialog").getByRole("button", { name: unit }).click();
    await box.fill([...words, "qwzxv"].join("\n"));
    await page.getByRole("button", { name: "确认导入" }).click();
    await page.getByRole("button", { name: `确认导入（${words.length}词）` }).click();
    await learner.hears(`导入${words.length}个单词成功`);
    await expect(box).toHaveValue("qwzxv");
    expect(await book.wordsIn(unit)).toEqual(words);
  }
  await expect.poll(() => answeredAfter.length).toBe(4);
  const [look, store, lookAgain, storeAgain] = answeredAfter as [number, number, number, number];
  expect(Math.min(look + store, lookAgain + storeAgain), "ms for both requests").toBeLessThan(2000);
});

/** Sixty lines, as teachers type, copy and photograph them. */
const teachersList = `Unit 3 My School 单词表
1. classmate /ˈklɑːsmeɪt/ n. 同学
2. library n.图书馆
3. look after 照顾
4. schoolbag [ˈskuːlbæɡ] n. 书包
5、tiger 老虎
6）lion 狮子
(7) bear 熊
⑧ zebra n. 斑马
• monkey.
★ rabbit,
kitchen（厨房）
lemon	柠檬
pear 梨
苹果 apple
Ｆｉｓｈ 鱼
look at sb. 看着某人
good morning! 早上好
good night
take care of 照顾；照料
be good at 擅长
play (the) piano 弹钢琴
to swim = 游泳
dance: 跳舞
sing —— 唱歌
window / door
panda; koala
red, yellow, blue
go went gone 去
children 孩子们
teeth 牙齿（复数）
bigger 更大的
T-shirt T恤衫
ice cream 冰淇淋
beautiful adj. 美丽的 P12
quickly adv. 快地
comfort n. 舒适 v. 安慰
because conj. 因为
under prep. 在……下面
three num. 三
she pron. 她
a.m. 上午
Monday 星期一
January n. 一月
China 中国
eraser    橡皮
ruler    尺子
pencil box 铅笔盒
breakfast n. [C,U] 早餐
vegetable /ˈvedʒtəbl/ n. 蔬菜
hospital ['hɒspɪtl] 医院
teacher (n.) 教师
mother/father
12. grandmother 祖母；外婆
13.grandfather 祖父
14 uncle 叔叔
15 . aunt 阿姨
mathematics (maths) 数学
science 科学
history 历史
geography 地理
music 音乐`;

test("a teacher's list of sixty lines comes in as she pasted it, and says what her sheet says", async ({
  learner,
  page,
}) => {
  const book = await ownBook(learner, { One: ["tiger"] });
  const screen = await learner.open(book.address);
  await screen.getByRole("button", { name: "导入" }).click();
  await page.getByRole("textbox", { name: "要导入的单词" }).fill(`${teachersList}\nbeautifull`);
  await page.getByRole("button", { name: "确认导入" }).click();
  const review = page.getByRole("dialog", { name: "确认导入单词" });
  await expect(review.getByRole("button", { name: "tiger 已有" })).toBeDisabled();
  await expect(review.getByRole("button", { name: "未收录" })).toHaveCount(0);
  await expect(review.getByRole("button", { name: "children → child" })).toBeVisible();
  await review.getByRole("button", { name: "beautifull → beautiful?" }).click();
  await review.getByRole("button", { name: /^确认导入（\d\d词）$/ }).click();
  await learner.hears(/导入\d\d个单词成功/);
  const words = await book.wordsIn("One");
  expect(words.length).toBeGreaterThan(64);
  await expect(screen.getByRole("listitem").filter({ hasText: "library" })).toContainText("n.图书馆");
});

test("a printed list opens as a PDF with the words in the order on the screen", async ({ learner, page }) => {
  const screen = await learner.open(`${bookWords}?bookId=1`);
  await screen.getByRole("button", { name: "顺序" }).click();
  await page.getByRole("button", { name: "倒序" }).click();
  await screen.getByRole("button", { name: "更多" }).click();
  await page.getByRole("button", { name: "导出" }).click();
  await page.getByRole("radio", { name: /卡片模式/ }).click();
  const asked = page.waitForRequest("**/kq/wordreview/word/export/pdf");
  const [view] = await Promise.all([
    page.waitForEvent("popup"),
    page.getByRole("button", { name: "确认导出" }).click(),
  ]);
  await view.waitForURL(/\.pdf$/, { waitUntil: "commit" });
  expect((await (await page.request.get(view.url())).body()).subarray(0, 5).toString()).toBe("%PDF-");
  const shown = await screen
    .getByRole("listitem")
    .evaluateAll((rows) => rows.map((it) => it.querySelector(".spelling")!.getAttribute("aria-label")));
  const { wordIds } = (await asked).postDataJSON() as { wordIds: string };
  const { list } = await ask(learner, "/kq/wordreview/user/word/list/ids/v2", { wordIds });
  expect(list.map(({ word }) => word).slice(0, shown.length)).toEqual(shown);
});

test("a word that can't be heard and a list that can't be printed say so", async ({ learner, page }) => {
  const screen = await learner.open(`${bookWordsList}?from=8&bookId=1`);
  await page.route(/\/pronounce\/|\/export\/pdf/, (route) => route.abort());
  await screen.getByRole("listitem").first().getByRole("button").first().click();
  await learner.hears("播放失败，请重试");
  await screen.getByRole("button", { name: "导出" }).click();
  await page.getByRole("button", { name: "确认导出" }).click();
  const failure = page.getByRole("dialog", { name: "导出未完成" });
  await expect(failure.getByRole("button")).toHaveText(["确定"]);
  await failure.getByRole("button").click();
  await expect(page.getByRole("button", { name: "确认导出" })).toBeEnabled();
});

test("who gets a link to a learner's book reads it, and can change nothing", async ({ learner, browser }) => {
  const book = await ownBook(learner, { Fruit: ["apple", "pear"], Rest: ["school"] });
  const { userInfo } = await learner.signIn();
  const context = await browser.newContext({ viewport: { width: 375, height: 812 } });
  const friend = new Learner(await context.newPage());
  const screen = await friend.open(`${book.address}&userNo=${userInfo.userNo}&shareFlag=1&tagId=${book.units.Fruit}`);
  await screen.getByRole("button", { name: "apple", exact: true }).click();
  await expect(screen.getByRole("button", { name: "收藏" })).toBeVisible();
  for (const change of ["导入", "修改单词", "我的释义", "移除单词", "长按拖动排序"])
    await expect(screen.getByRole("button", { name: change })).toHaveCount(0);
  await screen.getByRole("button", { name: "全部单元" }).click();
  const drawer = friend.page.getByRole("dialog", { name: "单元" });
  await expect(drawer.getByRole("button", { name: "Fruit" })).toBeVisible();
  await expect(drawer.getByRole("button", { name: "编辑" })).toHaveCount(0);
  await drawer.getByRole("button", { name: "Rest" }).click();
  await expect(screen.getByRole("button", { name: "school", exact: true })).toBeVisible();
  await screen.getByRole("button", { name: "搜索" }).click();
  await friend.page.getByRole("searchbox").fill("pear");
  await friend.page.getByRole("dialog").getByRole("button", { name: /^pear/ }).first().click();
  await expect(screen.getByRole("tab", { name: "Fruit" })).toHaveAttribute("aria-selected", "true");

  const { list } = await ask(friend, "/kq/seed/word/book/tags/v3", {
    bookId: book.bookId,
    tagId: book.units.Fruit!,
    userNo: userInfo.userNo,
  });
  const ids = list.map(({ bookWordId }) => bookWordId);
  const unitId = book.units.Fruit!;
  expect(await ask(friend, "/kq/seed/word/user/removenewword", { bookWordIds: ids.join(",") })).toBeNull();
  expect(
    await ask(friend, manage, {
      bookId: book.bookId,
      kind: "word",
      action: "reorderWords",
      unitId,
      previousIds: ids,
      contentIds: ids.toReversed(),
    }),
  ).toBeNull();
  expect(await book.wordsIn("Fruit")).toEqual(["apple", "pear"]);
  await context.close();
});

test("practice gets the words as they stand on the screen, and begins at the one that was tapped", async ({
  learner,
  page,
}) => {
  const { list } = await ask(learner, "/kq/seed/word/book/word/list/v2", { bookId: 1 });
  for (const { word, wordId } of list.slice(-2))
    await ask(learner, "/kq/seed/word/user/addword/v2", { studyFlag: 0, type: 2, word, wordId });
  const screen = await learner.visit(`${bookWordsList}?from=8&bookId=1`);
  await screen.getByRole("button", { name: "顺序" }).click();
  await page.getByRole("button", { name: "倒序" }).click();
  await screen.getByRole("button", { name: "熟练度" }).click();
  await page.getByRole("button", { name: "去熟" }).click();
  const third = list.at(-5)!;
  await screen.getByRole("button", { name: third.word, exact: true }).click();
  await screen.getByRole("button", { name: "专项练习" }).click();
  await page.getByRole("button", { name: "看中选英" }).click();
  const question = learner.on(practice);
  await at(question, `1/${list.length - 2}`);
  await uncover(question);
  await option(question, third).click();
  await at(question, "2/");
  await uncover(question);
  await expect(option(question, list.at(-6)!)).toBeVisible();
});

test("a mark for many at once also holds for the word that she has just marked by hand", async ({ learner, page }) => {
  const screen = await learner.open(`${bookWords}?bookId=1`);
  const rows = screen.getByRole("listitem");
  await rows.first().getByRole("button").first().click();
  await screen.getByRole("button", { name: "设置熟练度" }).click();
  await page.getByRole("dialog").getByRole("button", { name: "较熟" }).click();
  await learner.hears("操作成功");
  await screen.getByRole("button", { name: "更多" }).click();
  await page.getByRole("button", { name: "批量" }).click();
  await screen.getByRole("checkbox", { name: "全部" }).click();
  await screen.getByRole("button", { name: "标熟 全部很熟" }).click();
  await page.getByRole("button", { name: "确定" }).click();
  await learner.hears("操作成功🍄");
  await screen.getByRole("button", { name: "退出编辑" }).click();
  const all = (await rows.first().getAttribute("aria-setsize"))!;
  await screen.getByRole("button", { name: "熟练度", exact: true }).click();
  await page.getByRole("dialog").getByRole("button", { name: "很熟" }).click();
  await expect(rows.first()).toHaveAttribute("aria-setsize", all);
});

test("a tag book's units are arranged in one go, and the words of one that is taken out stay in the book", async ({
  page,
}) => {
  const learner = new Learner(page, "13800000000"); // only she has such a book
  const { list: books } = await ask(learner, "/kq/seed/word/book/mine", { isSys: 1 });
  const bookId = books.find(({ bookName }) => bookName === "课堂笔记")!.id;
  const tags = async () => (await ask(learner, "/kq/seed/word/book/tagList/v2", { bookId })).tags;
  await ask(learner, "/kq/seed/word/book/tagList/save", {
    bookId,
    tagIds: JSON.stringify([{ ...(await tags())[0], tag: "听写" }]),
  });

  const screen = await learner.visit(`${bookWords}?bookId=${bookId}&from=1`);
  const rows = screen.getByRole("listitem");
  const all = (await rows.first().getAttribute("aria-setsize"))!;
  const sizeIs = (size: number) => expect(rows.first()).toHaveAttribute("aria-setsize", String(size));
  const drawer = page.getByRole("dialog", { name: "单元" });
  const agree = () => page.getByRole("dialog", { name: "提示" }).getByRole("button", { name: "确定" }).click();
  const openEditor = async () => {
    await screen.getByRole("button", { name: "全部单元" }).click();
    await drawer.getByRole("button", { name: "编辑" }).click();
  };

  await openEditor();
  await drawer.getByRole("button", { name: "在 听写 后加单元" }).click();
  await agree();
  const choice = page.getByRole("dialog", { name: /选择单元|新建单元/ });
  const name = `旅行${Date.now()}`;
  await choice.getByRole("button", { name: "新增单元" }).click();
  await choice.getByRole("textbox").fill(name);
  await choice.getByRole("button", { name: "新增单元" }).click();
  await choice.getByRole("button", { name: "确定" }).click();
  await drawer.getByRole("button", { name: `上移 ${name}` }).click();
  await drawer.getByRole("button", { name: "改名 听写" }).click();
  await agree();
  await page.getByRole("dialog", { name: "修改单元" }).getByRole("textbox").fill("默写");
  await page.getByRole("button", { name: "确认修改" }).click();
  await expect(drawer.getByRole("button", { name: "默写", exact: true })).toBeVisible();
  expect((await tags()).map(({ tag }) => tag)).toEqual(["听写"]);
  await drawer.getByRole("button", { name: "保存" }).click();
  await expect(screen.getByRole("tab")).toHaveText([name, "默写"]);
  await page.goBack();

  await screen.getByRole("button", { name: "更多" }).click();
  await page.getByRole("button", { name: "批量" }).click();
  for (const place of [0, 1]) await rows.nth(place).getByRole("button").first().click();
  await screen.getByRole("button", { name: "单元 自建词书" }).click();
  await page.getByRole("button", { name: "课堂笔记" }).click();
  await choice.getByRole("radio", { name }).click();
  await choice.getByRole("button", { name: "确定" }).click();
  await sizeIs(Number(all) - 2);
  await screen.getByRole("button", { name: "退出编辑" }).click();
  await screen.getByRole("tab", { name }).click();
  await sizeIs(2);

  await openEditor();
  await drawer.getByRole("button", { name: `删除 ${name}` }).click();
  await agree();
  await drawer.getByRole("button", { name: "保存" }).click();
  await expect(screen.getByRole("tab")).toHaveText(["默写"]);
  await sizeIs(Number(all));
});

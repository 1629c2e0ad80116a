import type { WordRow } from "@velmo/protocol";
import { expect, test, type Learner } from "./learner.ts";
import { answerRight, ask, at, idOf, next, practice, report, spell } from "./practising.ts";

const shelf = "/pagesD/ipa_home/words/cardBooks";
const wordList = "/pagesD/ipa_home/words/bookWordsList";
const cardPage = "/pagesD/ipa_home/words/card?legacy=1";
const cardTest = "/pagesB/ipa_home/wordsPractice/WordsPracticeCard";

test("a card book is studied to its end, through a lost answer and a reload", async ({ learner, page }) => {
  let screen = await learner.open(shelf);
  await screen.getByRole("button", { name: /我的第一本动物卡，已学 0/ }).click();
  screen = learner.on(wordList);
  await expect(screen.getByText("cat", { exact: true })).toBeVisible();
  const { list } = await ask(learner, "/kq/seed/card/books/detail", { cardBookId: 1 });
  const words = list as [WordRow, ...WordRow[]];

  await screen.getByRole("button", { name: /专项练习/ }).click();
  await page.getByRole("dialog").getByRole("button", { name: "看中选英" }).click();
  screen = learner.on(practice);
  await at(screen, `1/${words.length}`);

  // Until the server has a word, it stays.
  const commit = "**/session/commit";
  await page.route(commit, (route) => route.abort(), { times: 1 });
  await answerRight(screen, words[0]);
  await learner.hears("保存失败，请点击下一题重试");
  await page.waitForTimeout(1500); // it would have moved on by itself
  await at(screen, "1/");
  await next(screen).click();
  await at(screen, "2/");
  await answerRight(screen, words[1]!);
  await at(screen, "3/");
  await screen.getByRole("button", { name: "单词列表" }).click();
  await page.getByRole("dialog").getByRole("button", { name: words[4]!.word, exact: true }).click();
  await learner.hears("请按顺序完成学习");

  await page.reload();
  await learner.hears(`接着上次学，还有 ${words.length - 2} 个单词`);
  for (const [place, word] of words.slice(2).entries()) {
    await at(screen, `${place + 1}/${words.length - 2}`);
    await answerRight(screen, word);
  }
  await learner.on(report).getByRole("button", { name: "再练一次" }).click();
  await at(learner.on(practice), `1/${words.length}`);

  screen = await learner.visit(shelf);
  await expect(screen.getByRole("button", { name: /我的第一本动物卡/ })).toContainText("已学完");
});

/** Spells so many cards; each brings in a coin. */
async function earn(learner: Learner, coins: number) {
  const books = await Promise.all(
    [7, 8].map((cardBookId) => ask(learner, "/kq/seed/card/books/detail", { cardBookId })),
  );
  const ids = books.flatMap(({ cards }) => cards.map(({ cardId }) => cardId)).slice(0, coins);
  expect(ids).toHaveLength(coins);
  await Promise.all(ids.map((id) => ask(learner, "/kq/seed/card/commit", { id, score: 5 })));
}

test("cards are drawn until the coins run out, by two taps at once and on two phones", async ({ learner, page }) => {
  await learner.signIn();
  await earn(learner, 35);
  const screen = await learner.visit(cardPage);
  const onOtherPhone = ask(learner, "/kq/seed/card/my/newone", {});
  await screen.getByRole("button", { name: /抽卡/ }).dblclick();
  const result = page.getByRole("dialog", { name: "抽卡" });
  await expect(result.getByRole("button", { name: /^播放/ })).toBeInViewport();
  await onOtherPhone;

  await result.getByRole("button", { name: "再抽一张🥳" }).click();
  await expect(result.getByRole("button", { name: "再抽一张🥳" })).toBeEnabled();
  await result.getByRole("button", { name: "再抽一张🥳" }).click();
  await learner.hears("还差 5 个金币");
  await expect(result.getByRole("button", { name: /^播放/ })).toBeInViewport(); // the last card stays in her hand
  await result.getByRole("button", { name: "不抽了" }).click();
  await expect(screen.getByRole("button", { name: /抽卡/ })).toHaveText("抽卡5🌟");

  await screen.getByRole("button", { name: "我的" }).click();
  await page.getByRole("button", { name: "all(全部)" }).click();
  await page.keyboard.press("Escape");
  await expect(screen.locator(".tile")).toHaveCount(3);
  await screen.getByRole("button", { name: "卡牌天梯" }).click();
  await expect(page.getByRole("dialog")).toContainText("集卡数: 3");
  await page.keyboard.press("Escape");

  await page.route("**/card/my/newone", (route) =>
    route.fulfill({ json: { status: 1001, datas: { list: [], coin: 5 }, message: "" } }),
  );
  await screen.getByRole("button", { name: /抽卡/ }).click();
  await learner.hears("暂时没有可抽的卡片");
  await expect(result).toBeHidden();
});

test("of a thousand cards only those on the screen stand in the page", async ({ learner, page }) => {
  await learner.signIn();
  const { cards } = await ask(learner, "/kq/seed/card/books/detail", { cardBookId: 1 });
  const list = Array.from({ length: 1000 }, (_, at) => ({
    ...cards[at % 15],
    id: at + 1,
    title: `card ${at}`,
    cates: [],
  }));
  await page.route("**/sys/category/detail", (route) =>
    route.fulfill({ json: { status: 1001, datas: { list }, message: "" } }),
  );
  const screen = await learner.visit(cardPage);
  await expect(screen.getByRole("button", { name: "card 0", exact: true })).toBeVisible();
  await screen.locator("main").evaluate((main) => main.scrollTo(0, main.scrollHeight));
  await expect(screen.getByRole("button", { name: "card 999" })).toBeInViewport();
  expect(await screen.locator(".tile").count()).toBeLessThan(60);
});

test("chosen cards are spelled, and what went wrong comes again", async ({ learner, page }) => {
  const screen = await learner.open(cardPage);
  for (const word of ["cat", "panda"]) {
    await screen.getByRole("button", { name: word, exact: true }).click();
    await expect(page.getByRole("dialog", { name: word })).toBeVisible();
    await page.keyboard.press("Escape");
  }
  await screen.getByRole("button", { name: "练习✍️" }).click();
  const asked = learner.on(cardTest);
  const grades: unknown[] = [];
  page.on("request", (request) => request.url().endsWith("/card/commit") && grades.push(request.postDataJSON()));

  await at(asked, "1/2");
  await spell(asked, { word: "cut" } as WordRow);
  await expect(asked.getByRole("img", { name: "第2个字母 u 错误" })).toBeVisible();
  await page.keyboard.type("a"); // waits until a letter is taken away
  await expect(asked.getByRole("img", { name: "第3个字母 t", exact: true })).toBeVisible();
  for (const key of ["Backspace", "Backspace", "a", "t"]) await page.keyboard.press(key);
  await expect(asked.getByText("猫")).toBeVisible();

  await at(asked, "2/2"); // by itself
  await page.reload();
  await at(asked, "2/2");
  await asked.getByRole("button", { name: /提示/ }).click();
  await expect(asked.getByRole("button", { name: "panda" })).toBeVisible();
  await spell(asked, { word: "panda" } as WordRow);

  const summary = learner.on(report);
  await expect(summary).toContainText("使用提示");
  expect(grades).toMatchObject([{ score: 4 }, { score: 5 }]);
  await summary.getByRole("button", { name: "重练错词" }).click();
  await at(asked, "1/1");
  await spell(asked, { word: "cat" } as WordRow);
  await expect(summary).toContainText("100%首次正确率");
});

test("cards that are spelled while the network is gone count all the same", async ({ learner, context }) => {
  const ids = [await idOf(learner, "cat"), await idOf(learner, "dog")];
  const asked = await learner.open(`${cardTest}?cardIds=${ids.join()}`);
  const learned = async () => (await ask(learner, "/kq/seed/word/book/index", {})).todayStudyCount;
  await at(asked, "1/2");
  await context.setOffline(true);
  await spell(asked, { word: "cat" } as WordRow);
  await at(asked, "2/2");
  await spell(asked, { word: "dog" } as WordRow);
  await expect(learner.on(report)).toContainText("100%首次正确率");
  expect(await learned()).toBe(0);
  await context.setOffline(false);
  await expect.poll(learned).toBe(2);
});

test("a card book opens as cards or as a list, as it was left, and at the same word", async ({ learner, page }) => {
  const { list } = await ask(learner, "/kq/seed/card/books/detail", { cardBookId: 7 });
  const word = list[13]!;
  const address = `${wordList}?from=8&cardBookId=7`;
  const screen = await learner.visit(address);
  await screen.getByRole("button", { name: "切换为卡片模式" }).click();
  const card = screen.locator(`#card-word-${word.wordId}`);
  await screen.locator("main").evaluate((main) => main.scrollTo(0, 1100));
  await card.click();
  const dialog = page.getByRole("dialog", { name: word.word });
  await expect(dialog).toContainText(word.word);
  await dialog.getByRole("button", { name: "查看单词详情" }).click();
  await expect(learner.on("/pagesA/ipa_home/wordDetail/wordDetail")).toContainText(word.word);
  await page.goBack();
  await page.keyboard.press("Escape");
  await expect(card).toBeInViewport();

  await learner.visit(address);
  await expect(card).toBeInViewport();
  await screen.getByRole("button", { name: "切换为单词列表" }).click();
  await expect(card).toContainText("/"); // with its phonetics: a row
  await expect(card).toBeInViewport();
});

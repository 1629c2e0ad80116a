import type { Body, Path, Reply, WordRow } from "@velmo/protocol";
import type { Locator } from "@playwright/test";
import { expect, test, type Learner } from "./learner.ts";

const practice = "/pagesB/ipa_home/wordsPractice/WordsPractice";
const report = "/pagesB/ipa_home/wordsPractice/WordTestReport";
const pages = {
  "choose the word": `${practice}?type=7`,
  "fill the gap": `${practice}?type=8`,
  spell: `${practice}?type=3`,
  "learn quickly": "/pagesB/ipa_home/wordsPractice/WordsPracticeNew?from=8",
  "her own stages": "/pagesB/ipa_home/wordsPractice/WordsPracticeAll?type=10",
};
const bookId = "1";

/** What the server says to this learner, whatever her screen shows. */
async function ask<P extends Path>(learner: Learner, path: P, body: Body<P>): Promise<Reply<P>> {
  const { tokenInfo } = await learner.signIn();
  const reply = await learner.page.request.post(path, { data: body, headers: { kqkey: tokenInfo.accessToken } });
  return ((await reply.json()) as { datas: Reply<P> }).datas;
}

/** On the first question of a run through the first words of her new book. */
async function practise(learner: Learner, kind: keyof typeof pages, count: number) {
  await ask(learner, "/kq/seed/word/user/addbook", { bookId });
  const { list } = await ask(learner, "/kq/wordreview/study", { bookId });
  const words = list.slice(0, count);
  const screen = await learner.visit(`${pages[kind]}&practiceBookId=${bookId}&wordIds=${words.map((word) => word.wordId).join("|")}`);
  return { words, screen };
}

const next = (screen: Locator) => screen.getByRole("button", { name: /NEXT|去学习/ });
const option = (screen: Locator, word: WordRow) => screen.getByRole("button", { name: word.word, exact: true });
const at = (screen: Locator, place: string) => expect(next(screen)).toContainText(place);

async function uncover(screen: Locator) {
  await screen.getByRole("button", { name: "点击显示选项" }).click();
}
async function answerRight(screen: Locator, word: WordRow) {
  await uncover(screen);
  await option(screen, word).click();
}
async function answerWrong(screen: Locator, word: WordRow) {
  await uncover(screen);
  await screen.locator(".option").filter({ hasNotText: word.word }).first().click();
}

/** By its meaning; where that isn't offered, "都不对" is right. */
async function chooseMeaning(screen: Locator, word: WordRow, isRight = true) {
  await uncover(screen);
  const meaning = (JSON.parse(word.tranMemo) as string[])[0]!;
  const right = screen.locator(".option").filter({ hasText: meaning });
  const answer = (await right.count()) ? right : screen.getByRole("button", { name: "都不对" });
  await (isRight ? answer : screen.locator(".option").filter({ hasNotText: (await answer.textContent())! })).first().click();
}
async function spell(screen: Locator, word: WordRow) {
  await expect(screen.getByRole("button", { name: "第1个字母 空" })).toBeVisible();
  await screen.page().keyboard.type(word.word.toLowerCase());
}

/** Today as the server has it after everything has arrived: new words learned, and how each went. */
async function today(learner: Learner) {
  const { todayStudyCount } = await ask(learner, "/kq/seed/word/book/index", {});
  const { list: week } = await ask(learner, "/kq/wordreview/user/daka/list", {});
  const { units } = await ask(learner, "/kq/seed/word/book/units/list", { bookId });
  const { studiedWordIds } = await ask(learner, "/kq/seed/word/user/review/abhs/list", {});
  const checkedIn = week.find((day) => day.current)!.studyWords.map(({ word, flag }) => [word, flag]);
  return { learned: todayStudyCount, checkedIn, inUnits: units.reduce((sum, unit) => sum + unit.studied, 0), inPlan: studiedWordIds.length };
}

test("right and wrong answers lead to a report that agrees with the plan, and the wrong word comes again", async ({ learner, page }) => {
  const { words, screen } = await practise(learner, "choose the word", 3);
  const [first, second, third] = words as [WordRow, WordRow, WordRow];

  await answerRight(screen, first);
  await at(screen, "2/3"); // by itself
  await next(screen).click();
  await learner.hears("请先完成本题");

  await answerWrong(screen, second);
  await option(screen, second).click(); // put right; the first answer stays what counts
  await next(screen).click();
  await expect(screen.getByRole("heading", { name: second.word })).toBeVisible();
  await at(screen, "2/3");
  await next(screen).click();

  await at(screen, "3/3");
  await answerRight(screen, third);
  const summary = learner.on(report);
  await expect(summary).toContainText("67%首次正确率");
  await expect(summary).toContainText("测试结束");
  expect(await today(learner)).toEqual({
    learned: 3,
    checkedIn: [
      [first.word, 1],
      [second.word, -1],
      [third.word, 1],
    ],
    inUnits: 3,
    inPlan: 3,
  });

  await summary.getByRole("button", { name: "答错 1" }).click();
  await summary.getByRole("button", { name: /查看作答/ }).click();
  await expect(summary).toContainText("该环节已订正");
  await summary.getByRole("button", { name: "重练错词" }).click();
  await at(learner.on(practice), "1/1");
  await answerRight(learner.on(practice), second);
  await expect(learner.on(report)).toContainText("100%首次正确率");
  await expect(learner.on(report).getByRole("button", { name: "再练一次" })).toBeVisible();
  await page.goBack();
  await expect(learner.on("/pages/ipa_home/words/wordHome")).toBeVisible();
});

test("through a lost network, a reload and an expired token each answer arrives once", async ({ learner, page, context }) => {
  const sent: number[] = [];
  const { words, screen } = await practise(learner, "choose the word", 4);
  let trouble: "offline" | "expired" | "lost reply" | undefined = "offline";
  await page.route("**/kq/wordreview/commit", async (route) => {
    if (trouble === "offline") return route.abort();
    if (trouble === "expired") {
      trouble = undefined;
      return route.fulfill({ json: { status: 9104, datas: null, message: "" } });
    }
    sent.push((route.request().postDataJSON() as { wordId: number }).wordId);
    if (trouble !== "lost reply") return route.continue();
    trouble = undefined;
    await route.fetch();
    await route.abort();
  });

  await answerRight(screen, words[0]!);
  await page.reload(); // before the next question has come by itself
  await at(screen, "2/4");
  await answerWrong(screen, words[1]!);
  await page.reload();
  await at(screen, "2/4");
  await expect(next(screen)).toContainText("去学习"); // the answer stands, the lesson is still to come
  trouble = "expired";
  await next(screen).click();
  await next(screen).click();

  await at(screen, "3/4");
  await expect.poll(() => sent).toEqual([words[0]!.wordId, words[1]!.wordId]);
  trouble = "lost reply";
  await answerRight(screen, words[2]!);
  await at(screen, "4/4");
  await expect.poll(() => sent.length, { timeout: 10_000 }).toBe(4); // the third again, as it was
  await context.setOffline(true);
  await answerRight(screen, words[3]!);
  await expect(learner.on(report)).toContainText("75%首次正确率");
  await context.setOffline(false);
  await expect.poll(() => today(learner)).toMatchObject({ learned: 4, inUnits: 4, inPlan: 4 });
});

test("leaving asks first; staying keeps the question, and what was answered is stored", async ({ learner, page }) => {
  const { words, screen } = await practise(learner, "choose the word", 2);
  await answerWrong(screen, words[0]!);
  for (const leave of [() => screen.getByRole("button", { name: "返回" }).click(), () => page.goBack()]) {
    await leave();
    await page.getByRole("button", { name: "继续练习" }).click();
    await expect(next(screen)).toContainText("去学习");
  }
  await page.goBack();
  await page.getByRole("button", { name: "退出练习" }).click();
  await expect(screen).toBeHidden();
  await expect.poll(() => today(learner)).toMatchObject({ learned: 1, checkedIn: [[words[0]!.word, -1]] });
});

test("a word spelled with a hint is told apart in the report", async ({ learner, page }) => {
  const { words, screen } = await practise(learner, "spell", 2);
  const [first, second] = words as [WordRow, WordRow];
  await spell(screen, first);
  await next(screen).click();
  await at(screen, "2/2");
  await screen.getByRole("button", { name: "提示" }).click();
  await page.keyboard.type(second.word.slice(1).toLowerCase());
  await next(screen).click(); // helped, so it is studied
  await next(screen).click();
  await expect(learner.on(report)).toContainText("50%首次正确率");
  await expect(learner.on(report).getByRole("button", { name: "提示 1" })).toBeVisible();
});

test("a run that is put away waits, and a late question doesn't replace the one she chose", async ({ learner, page }) => {
  const { words, screen } = await practise(learner, "choose the word", 6);
  const look = (visibilityState: string) =>
    page.evaluate((state) => {
      Object.defineProperty(document, "visibilityState", { value: state, configurable: true });
      document.dispatchEvent(new Event("visibilitychange"));
    }, visibilityState);
  await answerRight(screen, words[0]!);
  await look("hidden");
  await page.waitForTimeout(1200);
  await look("visible");
  await at(screen, "1/6");

  await page.route("**/detail/id/v2", async (route) => {
    const { wordId } = route.request().postDataJSON() as { wordId: number };
    if (wordId === words[3]!.wordId) await page.waitForTimeout(1000);
    await route.continue();
  });
  for (const word of [words[3]!, words[5]!]) {
    await screen.getByRole("button", { name: "单词列表" }).click();
    await page.getByRole("dialog").getByRole("button", { name: word.word, exact: true }).click();
  }
  await at(screen, "6/6");
  await page.waitForTimeout(1200);
  await uncover(screen);
  await expect(option(screen, words[5]!)).toBeVisible();
});

test("a kind of practice without a report ends with the way back", async ({ learner }) => {
  const { words, screen } = await practise(learner, "fill the gap", 1);
  await screen.locator(".option").filter({ hasNotText: words[0]!.word }).first().click();
  await next(screen).click();
  await next(screen).click();
  await learner.hears("已经全部完成");
  await screen.getByRole("button", { name: "BACK" }).click();
  await expect(screen).toBeHidden();
});

test("quick learning brings a weak word back at the end, and its first answer is the one that counts", async ({ learner, page }) => {
  const sent: unknown[] = [];
  page.on("request", (request) => {
    if (!request.url().endsWith("/kq/wordreview/commit")) return;
    const { wordId, star } = request.postDataJSON() as { wordId: number; star: number };
    sent.push([wordId, star]);
  });
  const { words, screen } = await practise(learner, "learn quickly", 2);
  const [first, second] = words as [WordRow, WordRow];
  await chooseMeaning(screen, first, false);
  await next(screen).click();
  await expect(screen.getByRole("heading", { name: first.word })).toBeVisible();
  await next(screen).click();
  await spell(screen, first);
  for (const [word, place] of [
    [second, "2/3"],
    [first, "3/3"],
  ] as const) {
    await at(screen, place);
    await chooseMeaning(screen, word);
    await spell(screen, word);
  }
  await expect(learner.on(report)).toContainText("50%首次正确率");
  expect(sent).toEqual([
    [first.wordId, 1],
    [second.wordId, 5],
  ]);
});

test("her own stages lead from one to the next, and a word that she leaves untouched isn't answered", async ({ learner }) => {
  await learner.store("studyConfig", { study: false, pick: true, split: false, spell: false, word: true, sentence: false });
  const { words, screen } = await practise(learner, "her own stages", 3);
  await chooseMeaning(screen, words[0]!);
  await spell(screen, words[0]!);
  await at(screen, "2/3");
  await next(screen).click();
  await at(screen, "3/3");
  await chooseMeaning(screen, words[2]!, false);
  await screen.getByRole("button", { name: "默写" }).click();
  await spell(screen, words[2]!);
  await expect(learner.on(report)).toContainText("50%首次正确率");
  expect((await today(learner)).checkedIn).toEqual([
    [words[0]!.word, 1],
    [words[2]!.word, -1],
  ]);
});

test("a question that doesn't come says so, and comes when asked again", async ({ learner, page }) => {
  await page.route("**/detail/id/v2", (route) => route.abort());
  const { words, screen } = await practise(learner, "choose the word", 1);
  await expect(screen.getByRole("alert")).toContainText("网络异常");
  await page.unroute("**/detail/id/v2");
  await screen.getByRole("button", { name: "重新加载本题" }).click();
  await uncover(screen);
  await expect(option(screen, words[0]!)).toBeVisible();
});

test("the colour answers the finger at once, and a second tap is no second answer", async ({ learner }) => {
  const { words, screen } = await practise(learner, "choose the word", 1);
  await uncover(screen);
  const delay = await option(screen, words[0]!).evaluate(async (button: HTMLElement) => {
    const tapped = performance.now();
    button.click();
    for (const other of button.parentElement!.querySelectorAll("button")) if (other !== button) other.click();
    while (!button.classList.contains("right")) await new Promise(requestAnimationFrame);
    return performance.now() - tapped;
  });
  expect(delay).toBeLessThan(50);
  await expect(learner.on(report)).toContainText("100%首次正确率");
});

test("nobody is kept out of question, study card and report", async ({ learner }) => {
  const { words, screen } = await practise(learner, "choose the word", 1);
  await answerWrong(screen, words[0]!);
  await learner.findsNoBarrier();
  await next(screen).click();
  await learner.findsNoBarrier();
  await next(screen).click();
  await expect(learner.on(report)).toBeVisible();
  await learner
    .on(report)
    .getByRole("button", { name: /查看作答/ })
    .click();
  await learner.findsNoBarrier();
});

test("nobody is kept out of the stages of a word", async ({ learner }) => {
  const { screen } = await practise(learner, "her own stages", 2);
  for (const stage of ["学习", "拆分", "句默"]) {
    await screen.getByRole("button", { name: stage, exact: true }).click();
    await screen.locator(".stage").evaluate((element) => Promise.all(element.getAnimations().map((arriving) => arriving.finished)));
    await learner.findsNoBarrier();
  }
});

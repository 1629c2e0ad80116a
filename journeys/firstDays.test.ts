/*
 * Plays a new learner's first two days in a browser: login, choice of a book, ten words through
 * the exercises, the finished day, and next morning the review and the start of another ten. The
 * word list asked from the server before the first run drives both runs, since it supplies the
 * answers and the order that the progress counter is checked against. The helpers wait for the
 * screen they need, so they must be called in the order in which the app shows its steps.
 */
import type { WordRow } from "@velmo/protocol";
import type { Locator, Page } from "@playwright/test";
import { withClock } from "./clock.ts";
import { expect, test, type Learner } from "./learner.ts";
import { ask, at, chooseMeaning, lettersOf, next, report, spell } from "./practising.ts";

const home = "/pages/ipa_home/words/wordHome";
const plan = "/pagesD/ipa_home/words/bookWordsList";
const runs = {
  learning: "/pagesB/ipa_home/wordsPractice/WordsPracticeAll",
  reviewing: "/pagesB/ipa_home/wordsPractice/WordsPracticeNew",
};

/** Whoever doesn't know her way takes the yellow button; there is one, on the sheet or dialog if one is open. */
async function followYellow(page: Page, label: string) {
  const sheet = page.locator("dialog[open]").last();
  let yellow = sheet;
  // Where to look is decided anew in each try of half a second, because a sheet may open or close
  // meanwhile. Two visible yellow buttons fail too, since the text check wants a single element.
  // The label is read as a regular expression and may match part of the text.
  await expect(async () => {
    yellow = ((await sheet.count()) ? sheet : page.locator("[data-page]")).locator(".action:visible");
    await expect(yellow).toHaveText(new RegExp(label), { timeout: 500 });
  }).toPass({ timeout: 30_000 });
  // A click would scroll to the button by itself, so its full visibility has to be checked first.
  await expect(yellow).toBeInViewport({ ratio: 1 });
  await yellow.click();
}

/** The tile that goes on with the word, the longest first: "ss" before "s". */
async function layPieces(screen: Locator, word: WordRow) {
  const letters = lettersOf(word);
  for (let laid = ""; laid !== letters;) {
    // Laid tiles drop out of this selection, so the names are read again for each piece and their
    // positions fit the click below. Sorting touches only the filtered copy. With "gla" laid of
    // "glass", both "s" and "ss" fit; "ss" is taken and ends the loop.
    const names = await screen.locator(".tile:not(.placed)").allInnerTexts();
    const fitting = names.filter((name) => letters.startsWith(name, laid.length)).sort((a, b) => b.length - a.length);
    await screen.locator(".tile:not(.placed)").nth(names.indexOf(fitting[0]!)).click();
    laid += fitting[0]!;
  }
}

const stageIs = (screen: Locator, name: string) =>
  expect(screen.getByRole("navigation", { name: "练习环节" }).locator('[aria-current="step"]')).toHaveText(name);

/** Today's words, each from its card through all exercises. */
async function learnAll(learner: Learner, words: readonly WordRow[]) {
  const { page } = learner;
  const screen = learner.on(runs.learning);
  for (const [place, word] of words.entries()) {
    // Places count from 0 and the screen from 1, so the first of ten words shows 1/10.
    await at(screen, `${place + 1}/${words.length}`);
    await stageIs(screen, "学习");
    await followYellow(page, "NEXT");
    if (!place) {
      await stageIs(screen, "发音");
      await screen.getByRole("button", { name: "录音" }).click();
      await followYellow(page, "确定"); // but there is no microphone, and the other words don't ask for it again
      await followYellow(page, "NEXT");
    }
    await stageIs(screen, "选义");
    await chooseMeaning(screen, word);
    for (const stage of ["拆分", "自拼"]) {
      await stageIs(screen, stage);
      await layPieces(screen, word);
    }
    await stageIs(screen, "默写");
    await spell(screen, word);
    await stageIs(screen, "句默");
    // The text of the gaps is itself the answer: joined and in lower case, it is typed without
    // focusing a field.
    await page.keyboard.type((await screen.locator(".gap").allTextContents()).join("").toLowerCase());
    await followYellow(page, "NEXT");
  }
}

test("the yellow buttons lead a new learner through her first ten words to a finished day, and back to them the next morning", async ({
  browser,
}, { outputDir }) => {
  test.slow();
  await withClock(browser, outputDir, async (learner, { nextMorning, said }) => {
    const { page, mobile } = learner;
    // Gives undefined until a code for this very number has been written, which is what the poll
    // below waits for.
    const code = () => new RegExp(`login code ${mobile} (\\d{4})`).exec(said())?.[1];
    await page.goto("/");
    const login = learner.on("/pages/login/login");
    await login.getByLabel("手机号").fill(`+86 ${mobile.slice(0, 3)} ${mobile.slice(3, 7)} ${mobile.slice(7)}`);
    await login.getByRole("button", { name: "获取验证码" }).click();
    await expect.poll(code).toBeDefined();
    await login.getByLabel("验证码", { exact: true }).fill(code()!);
    await login.getByRole("checkbox").click();
    await followYellow(page, "登录");

    await followYellow(page, "选择词书");
    await learner.on("/pagesD/ipa_home/words/bookList").getByRole("listitem").first().getByRole("button").click();
    await followYellow(page, "计划学");
    // Fetched before the run and kept overnight: the review must bring the same ten words in the
    // same order.
    const { list: words } = await ask(learner, "/kq/wordreview/study", { bookId: "" });
    expect(words).toHaveLength(10);
    await followYellow(page, "背单词");
    await followYellow(page, "学练一体");
    await learnAll(learner, words);
    await expect(learner.on(report)).toContainText("100%首次正确率");
    await followYellow(page, "完成");

    const today = learner.on(plan);
    await expect(today.getByRole("heading", { name: "今天的 10 个词都学完了" })).toBeInViewport();
    await expect(today.getByRole("list", { name: "本周打卡" })).toContainText("🌟");
    await expect(today.getByText("明天见：10 个词")).toBeInViewport();
    await page.goBack();
    await expect(learner.on(home)).toContainText("今日已完成");
    await expect(learner.on(home).locator(".stop")).toBeVisible(); // the full stop behind today's line

    await nextMorning();
    await learner.visit(home);
    await followYellow(page, "复习 10");
    await followYellow(page, "背单词");
    await followYellow(page, "快速背词");
    const review = learner.on(runs.reviewing);
    for (const [place, word] of words.entries()) {
      await at(review, `${place + 1}/10`);
      await chooseMeaning(review, word);
      await spell(review, word);
    }
    await followYellow(page, "完成");
    await expect(today.getByRole("heading", { name: "今天的 10 个词都复习完了" })).toBeInViewport();
    await followYellow(page, "学新词");
    await expect(today.getByRole("article").first()).toBeVisible();
    await followYellow(page, "背单词");
    await followYellow(page, "学练一体");
    await at(learner.on(runs.learning), "1/10");
    await expect(next(learner.on(runs.learning))).toBeVisible();
  });
});

/*
 * Looks at the home for learning words and at what is reached from it: books, the daily plan, the
 * check-in, units, search, notices and the change of day. Words are learned through ask, straight
 * at the server, so that has to happen before the visit that is to show them. Other helpers hold
 * back or break the app's requests, to see what the screen shows before an answer, without one and
 * after it. Two tests measure work per frame instead, and one needs a clock of its own.
 */
import type { Locator, Page } from "@playwright/test";
import { withClock } from "./clock.ts";
import { expect, Learner, test } from "./learner.ts";
import { ask, bookId, ownBook } from "./practising.ts";
import { longestFrameOnPhone, mainThreadWork } from "./work.ts";

const home = "/pages/ipa_home/words/wordHome";
const wordList = "/pagesD/ipa_home/words/bookWordsList";

const newWords = (screen: Locator) => screen.getByRole("button", { name: "查看今日新学已学习单词" });
/**
 * Stops just the calls to the server's data. Code and pictures still load, so the app runs on and
 * has to deal with the missing answers, until the routes are lifted.
 */
const goOffline = (page: Page) => page.route("**/kq/**", (route) => route.abort());

/** Keeps the home's new numbers back until they are let go. */
async function holdNumbers(page: Page) {
  // The promise runs its function at once, so letGo is the real one before anybody can call it.
  let letGo = () => {};
  const held = new Promise<void>((resolve) => (letGo = resolve));
  await page.route("**/book/index", async (route) => {
    await held;
    await route.continue();
  });
  // Waiting for the request begins here, so this must be called before the step that opens the
  // home. The promise sits within an object: returned bare, it would be awaited together with the
  // function, and the caller would never get to that step.
  return { letGo, asked: page.waitForRequest(/book\/index/) };
}

/** She has this book, and has learned its first words today: the very first with a mistake. */
async function learn(learner: Learner, count: number) {
  // With a count of 0 this is all that matters: she has a book and has learned nothing. A second
  // call goes on where the first stopped, so 1 and then 2 make 3 words for the day.
  await ask(learner, "/kq/seed/word/user/addbook", { bookId });
  const { list } = await ask(learner, "/kq/wordreview/study", { bookId });
  const words = list.slice(0, count);
  // One after the other, in the order of the list. Place 0 is falsy and gets star 1, the later
  // ones get 3.
  for (const [place, { wordId }] of words.entries())
    await ask(learner, "/kq/wordreview/commit", { wordId, star: place ? 3 : 1 });
  return words.map(({ word }) => word);
}

test("a finished book says so, and the yellow button leads on to another one", async ({ learner }) => {
  // A book of two words, so that it can be finished within the test.
  const book = await ownBook(learner, { "Unit 1": ["apple", "dog"] });
  await ask(learner, "/kq/seed/word/user/addbook", { bookId: book.bookId });
  const { list } = await ask(learner, "/kq/wordreview/study", { bookId: book.bookId });
  for (const { wordId } of list) await ask(learner, "/kq/wordreview/commit", { wordId, bookId: book.bookId, star: 4 });
  const screen = await learner.open(home);
  await expect(newWords(screen)).toContainText("2 / 2"); // of ten a day: there are no more
  await expect(newWords(screen)).toContainText("本书已学完");
  await screen.locator(".action:visible").click();
  await learner
    .on(wordList)
    .getByRole("button", { name: /选(下一本|别的)词书/ })
    .click();
  await expect(learner.on("/pagesD/ipa_home/words/bookList")).toBeVisible();
});

test("a new learner picks her first book and has a plan for today", async ({ learner, page }) => {
  const screen = await learner.open(home);
  await screen.getByRole("button", { name: "看英选义" }).click(); // without a book there is nothing to practise yet
  const book = learner.on("/pagesD/ipa_home/words/bookList").getByRole("listitem").first().getByRole("button");
  // Which book comes first is up to the server, so its name is read here and looked for later.
  const name = (await book.locator("b").textContent())!;
  await book.click();

  await expect(screen.getByRole("region", { name })).toBeVisible();
  await expect(newWords(screen)).toHaveText("0 / 10新学");
  await screen.getByRole("button", { name: "计划学" }).click();
  await expect(learner.on(wordList).getByRole("article").first()).toBeVisible();
  await page.goBack();
  await screen.getByRole("button", { name: "切换词书" }).click();
  await expect(learner.on("/pagesD/ipa_home/words/myBooks")).toContainText(name);
});

test("back closes a sheet on the home, and the next one leaves the app", async ({ learner, page }) => {
  const screen = await learner.open(home);
  await screen.getByRole("button", { name: "学习设置" }).click();
  await expect(page.getByRole("dialog")).toBeVisible();
  await page.goBack();
  await expect(page.getByRole("dialog")).toBeHidden();
  await expect(screen).toBeVisible();
  // The sheet had a step of its own in the history, which the first back used up. The second must
  // find none left over and go to the blank page from before the app.
  await page.goBack();
  await expect(page).toHaveURL("about:blank");
});

test("the plan changes once the server has it, and the sheet closes also without a network", async ({
  learner,
  page,
}) => {
  await learn(learner, 0);
  const screen = await learner.visit(home);
  const sheet = page.getByRole("dialog", { name: "每日任务" });
  const save = sheet.getByRole("button", { name: "保存学习计划" });
  const more = sheet.getByRole("button", { name: "每日新学增加十个" });
  const less = sheet.getByRole("button", { name: "每日新学减少一个" });
  const open = () => screen.getByRole("button", { name: "修改计划" }).click();

  await open();
  // Ten more make 20 new words, the number behind the slash on the home. The sheet's 30 moves
  // along with them: one new word fewer makes it 29.
  await more.click();
  await sheet.getByRole("radio", { name: "指定数量" }).click();
  await expect(sheet).toContainText("30 个");
  await save.click();
  await learner.hears("计划已更新");
  await expect(sheet).toBeHidden();
  await expect(newWords(screen)).toContainText("/ 20");

  await open();
  await less.click();
  // Lost after the change and before the saving, so the sheet holds a plan that the server hasn't
  // got. The home must go on showing the old 20.
  await goOffline(page);
  await save.click();
  await learner.hears("计划保存失败，请重试");
  await expect(sheet).toContainText("29 个"); // hers to try again
  await page.keyboard.press("Escape");
  await expect(sheet).toBeHidden();
  await expect(newWords(screen)).toContainText("/ 20");

  await page.unrouteAll();
  await open();
  // The 29 that could not be saved went with the closed sheet. It opens again with what the server
  // has.
  await expect(sheet).toContainText("30 个");
  await less.click();
  // Closing the sheet saves as well: nobody taps the button here, and still the plan goes down to
  // 19 and stays so after the reload.
  await page.mouse.click(180, 20); // beside the sheet
  await expect(newWords(screen)).toContainText("/ 19");
  await page.reload();
  await expect(newWords(screen)).toContainText("/ 19");
});

test("the days ahead stand in the plan, and say what they will ask", async ({ learner }) => {
  await learn(learner, 3);
  await ask(learner, "/kq/wordreview/savesettings", { studyModel: 1 });
  await (await learner.visit(home)).getByRole("button", { name: "单词计划" }).click();
  const plan = learner.on("/pagesD/ipa_home/words/reviewList");
  await expect(plan.getByRole("button", { name: "新学： 3/10" })).toBeVisible();
  // The exact name leaves out today, which reads "3/10", so the first hit is a day still to come.
  await plan.getByRole("button", { name: "新学： 10", exact: true }).first().click();
  await learner.hears("需新学10个新词");
});

test("the check-in leads to a day's words, and back to the week as it was", async ({ learner, page }) => {
  const [wrong, right] = await learn(learner, 3);
  const screen = await learner.visit(home);
  await screen.getByRole("button", { name: "打卡" }).click();
  const dialog = page.getByRole("dialog", { name: "打卡记录" });
  await expect(dialog.getByRole("radio", { name: "🌟 新学 3" })).toBeChecked();
  // The word learned with a mistake leads to a list of that one alone, while the right one below
  // leads to the three of the day.
  await dialog.getByRole("button", { name: wrong }).click();
  const list = learner.on(wordList);
  await expect(list.getByRole("article")).toHaveCount(1);
  await expect(list.getByRole("article")).toContainText(wrong!);
  // Going back must find the dialog still open, since the next tap is on a word in it.
  await page.goBack();
  await dialog.getByRole("button", { name: right }).click();
  await expect(list.getByRole("article")).toHaveCount(3);
  await page.goBack();

  await goOffline(page);
  // The week before can't be fetched, so the week she was looking at has to stay rather than give
  // way to an empty one.
  await dialog.getByRole("button", { name: "上一周" }).click();
  await learner.hears("网络异常");
  await expect(dialog).toContainText(right!);
  await page.unrouteAll();
  await dialog.getByRole("button", { name: "上一周" }).click();
  await expect(dialog).toContainText("当天暂无新学记录");
  await dialog.getByRole("button", { name: "关闭" }).click();
  await expect(dialog).toBeHidden();
});

test("nobody is kept out of the home's sheets", async ({ page }) => {
  const learner = new Learner(page, "13800000000");
  // Her teacher's task would come in between.
  await page.route("**/user/pop", (route) =>
    route.fulfill({ json: { status: 1001, datas: { type: 2 }, message: "" } }),
  );
  const screen = await learner.open(home);
  // Each sheet is closed and gone before the next one is opened, since an open sheet lies over the
  // buttons of the home.
  for (const sheet of ["修改计划", "打卡", "学习设置"]) {
    await screen.getByRole("button", { name: sheet }).click();
    await expect(page.getByRole("dialog")).toBeVisible();
    await learner.findsNoBarrier();
    await page.keyboard.press("Escape");
    await expect(page.getByRole("dialog")).toBeHidden();
  }
});

test("units and a filter choose the words of a practice", async ({ learner }) => {
  await learn(learner, 2);
  await (await learner.visit(home)).getByRole("button", { name: "看中选英" }).click();
  const screen = learner.on("/pagesD/ipa_home/words/unitList");
  const unit = (place: number) => screen.getByRole("checkbox").nth(place);
  const start = screen.getByRole("button", { name: "开始练习" });
  await expect(unit(0)).toBeChecked(); // where she stands
  await expect(unit(0)).toContainText("今日在学");
  await unit(0).click();
  await expect(start).toBeDisabled();
  // The second unit is chosen now and the first is not. Under the filter for learned words it has
  // none, so there is still nothing to start with.
  await unit(1).click();
  await screen.getByRole("button", { name: "已学" }).click();
  await expect(unit(0)).toContainText("2 个单词");
  await expect(start).toBeDisabled(); // nothing learned in the second unit
  await unit(0).click();
  // Two words from the first unit and none from the second: an empty unit may be chosen along with
  // others and adds nothing.
  await expect(screen).toContainText("已选 2 个单元 · 2 词");
  await start.click();
  const practice = learner.on("/pagesB/ipa_home/wordsPractice/WordsPractice");
  await expect(practice).toContainText("1/2");
});

test("a search follows the typing, and a late answer never replaces a newer one", async ({ learner, page }) => {
  const screen = await learner.open("/pagesAccount/ipa_home/ipaSearch/ipaSearch");
  const field = screen.getByRole("searchbox");
  const hits = screen.getByRole("listitem");
  const asked: string[] = [];
  let answerLate = () => {};
  const late = new Promise<void>((resolve) => (answerLate = resolve));
  await page.route("**/searchword/v2", async (route) => {
    const { word } = route.request().postDataJSON() as { word: string };
    asked.push(word);
    // Holds back the first answer alone, so that it can arrive after the one to the newer
    // question.
    if (word === "ca") await late;
    await route.continue();
  });
  // The letters follow each other within 40 ms, and a single request for "ca" goes out, none for
  // "c": the search waits for a short rest in the typing.
  await field.pressSequentially("ca", { delay: 40 });
  await expect.poll(() => asked).toEqual(["ca"]);
  await field.fill("rainb");
  await expect(hits.first()).toContainText("彩虹");
  // Created before the late answer is let go, so that it can't slip by. After it has come in
  // fully, the hits must still be those for "rainb".
  const answered = page.waitForResponse(/searchword/);
  answerLate();
  await (await answered).finished();
  await expect(hits.first()).toContainText("彩虹");
  expect(asked).toEqual(["ca", "rainb"]);

  await hits.first().getByRole("button").click();
  await expect(
    learner.on("/pagesA/ipa_home/wordDetail/wordDetail").getByRole("heading", { level: 1 }),
  ).toHaveAccessibleName("rainbow");
  await page.goBack();
  await page.unrouteAll();
  await goOffline(page);
  // An empty field offers earlier searches. What is kept is the word she opened, "rainbow", not
  // the "rainb" she typed.
  await field.fill("");
  await screen.getByRole("button", { name: "rainbow" }).click(); // from what she searched before
  await learner.hears("网络异常");
  await page.unrouteAll();
  await screen.getByRole("button", { name: "重新加载" }).click();
  await expect(hits.first()).toContainText("彩虹");
});

test("back on the home, all stands where it stood while the new numbers come", async ({ learner, page }) => {
  await learn(learner, 1);
  const screen = await learner.visit(home);
  await expect(newWords(screen)).toContainText("1 / 10");
  // The exact frames of the buttons and headings, as plain objects that can be compared. A shift
  // by a fraction of a pixel is enough to fail.
  const places = () =>
    screen.locator("button, h2").evaluateAll((all) => all.map((one) => one.getBoundingClientRect().toJSON() as object));
  const before = await places();
  await page.getByRole("link", { name: "我的" }).click();
  await learn(learner, 2);
  const { letGo, asked } = await holdNumbers(page);
  await page.getByRole("link", { name: "记单词" }).click();
  // From here on the home has asked and got no answer, so what stands there now is what it
  // remembered: the old count, each thing in its old place.
  await asked;
  await expect(newWords(screen)).toContainText("1 / 10");
  expect(await places()).toEqual(before);
  letGo();
  await expect(newWords(screen)).toContainText("3 / 10");
  await expect.poll(places).toEqual(before);
});

// One test for each of the two tabs, as both keep their places while answers are awaited.
for (const tab of [home, "/pages/mine/my"])
  test(`${tab}: answers that take long move nothing under her finger`, async ({ page }) => {
    const learner = new Learner(page, "13800000000");
    await learner.signIn();
    // A button is known by the first two units of its text and its rounded place, since the rest
    // of the text may change with the answer. An emoji like the mushroom takes up exactly two
    // units and so stays whole.
    const places = (screen: Locator) =>
      screen.getByRole("button").evaluateAll((all) =>
        all.map((button) => {
          const { x, y } = button.getBoundingClientRect();
          return `${button.textContent.trim().slice(0, 2)} ${Math.round(x)} ${Math.round(y)}`;
        }),
      );
    // On a phone that has never seen her, and at the next start.
    for (const start of ["first", "next"]) {
      let answer = () => {};
      const held = new Promise<void>((resolve) => (answer = resolve));
      await page.route("**/kq/**", async (route) => {
        await held;
        await route.continue();
      });
      const screen = await learner.visit(tab);
      // The sixth button stands for a page that is drawn far enough to have places worth
      // comparing.
      await expect(screen.getByRole("button").nth(5)).toBeVisible();
      const early = (await places(screen)).filter((place) => !place.startsWith("🍄")); // her name, unknown as yet
      answer();
      await expect(screen.getByText(tab === home ? "计划学" : "小满")).toBeVisible();
      // More buttons may come with the answers, but each early one must still be found where it
      // was.
      expect(await places(screen), `${start} start`).toEqual(expect.arrayContaining(early));
      // Lets the handlers finish before the next round puts up its own route; that start then has
      // what the phone remembers from this one.
      await page.unrouteAll({ behavior: "wait" });
    }
  });

test("a notice comes soon, leads to its page, and leaves her alone for the day", async ({ learner, page }) => {
  await learn(learner, 0);
  await page.route("**/seed/user/pop", (route) =>
    route.fulfill({
      json: {
        status: 1001,
        message: "",
        datas: {
          adImgUrl: "data:image/svg+xml,<svg xmlns='http://www.w3.org/2000/svg'/>",
          type: 3,
          adRedirectUrl: "/pagesD/ipa_home/words/bookList",
        },
      },
    }),
  );
  const notice = page.getByRole("dialog", { name: "活动" });
  await learner.visit(home);
  await notice.getByRole("button", { name: "查看活动" }).click();
  await expect(learner.on("/pagesD/ipa_home/words/bookList")).toBeVisible();
  await page.goBack();
  await expect(learner.on(home)).toBeVisible();
  await learner.visit(home); // later that day
  // A notice comes a little after the home. Looked for at once it would be missing in any case, so
  // the time in which it could come is let pass first.
  await page.waitForTimeout(1200);
  await expect(notice).toBeHidden();
});

test("the home is drawn within a tenth of a second of its data", async ({ learner, page }) => {
  await learn(learner, 0);
  const drawing = async () => {
    const { letGo, asked } = await holdNumbers(page);
    // Forgets what the home remembers, or it would draw old numbers before the data and the
    // drawing would not be measured.
    await page.evaluate(() =>
      Object.keys(localStorage).forEach((key) => key.startsWith("home:") && localStorage.removeItem(key)),
    );
    const screen = await learner.visit(home);
    await asked;
    const frames = await mainThreadWork(page, async () => {
      // The watching starts in the page before the numbers are let go. It comes back inside an
      // object, because a bare promise would be awaited here, and the data it waits for would
      // never be released.
      const watching = await screen.evaluateHandle((element) => {
        const frame = () => new Promise(requestAnimationFrame);
        const drawn = async () => {
          while (!element.querySelector("[aria-label='查看今日新学已学习单词']")) await frame();
          await frame();
          await frame();
        };
        return { end: drawn() };
      });
      letGo();
      await watching.evaluate(({ end }) => end);
    });
    await page.unrouteAll();
    // The frame that got the data, the one that drew them, and what came of it.
    return frames.slice(-4, -1).reduce((sum, work) => sum + work, 0);
  };
  // Whatever else the machine does only adds to the work, so one calm try is enough.
  await expect.poll(drawing, { timeout: 60_000 }).toBeLessThan(100);
});

test("sixty units of ten thousand words scroll without a halt on a slow phone", async ({ learner, page }) => {
  await learner.signIn();
  // 60 units of 167 words are 10,020. The ids run on without repeating: the second unit begins at
  // 167, the third at 334.
  const unit = (place: number) => ({
    unitName: `Unit ${place + 1} The Hen and the Fox`,
    dateTag: "",
    current: place === 0,
    words: Array.from({ length: 167 }, (_, word) => ({
      wordId: place * 167 + word,
      studyType: word % 5,
      repetition: 3,
      studyFlag: 0,
    })),
  });
  const datas = {
    todayStudy: [],
    todayReview: [],
    todayWrong: [],
    list: Array.from({ length: 60 }, (_, place) => unit(place)),
  };
  await page.route("**/units/detail/v3", (route) => route.fulfill({ json: { status: 1001, message: "", datas } }));
  const screen = await learner.visit("/pagesD/ipa_home/words/unitList?bookId=1&type=14");
  // All units must be there before the measuring, so that their first drawing isn't taken for
  // scrolling.
  await expect(screen.getByRole("checkbox")).toHaveCount(60);

  // Starts from the top each time, so it can be repeated, and moves 60 pixels in each of 60
  // frames, 3600 in all.
  const scroll = () =>
    screen.locator("main").evaluate(async (main) => {
      main.scrollTop = 0;
      for (let frame = 0; frame < 60; frame++) {
        await new Promise(requestAnimationFrame);
        main.scrollTop += 60;
      }
    });
  // A screen that draws 60 times a second leaves about 16.7 ms for a frame; one that takes longer
  // is seen as a jerk.
  expect(await longestFrameOnPhone(page, 60, scroll), "ms a frame").toBeLessThan(1000 / 60);
});

test("the morning after, the home that was left open begins a new day", async ({ browser }, { outputDir }) => {
  await withClock(browser, outputDir, async (learner, { nextMorning }) => {
    await learn(learner, 3);
    const screen = await learner.visit(home);
    await expect(newWords(screen)).toContainText("3 / 10");
    await expect(screen.getByRole("button", { name: "今日无待复习" })).toBeVisible();
    // Makes the document say that it is hidden or visible and sends the event that goes with it,
    // as when a phone is put away and taken up again.
    const turnPhone = (state: string) =>
      learner.page.evaluate((now) => {
        Object.defineProperty(document, "visibilityState", { value: now, configurable: true });
        document.dispatchEvent(new Event("visibilitychange"));
      }, state);
    await turnPhone("hidden");
    // The night passes while the page is hidden. It is not loaded again, so the home must notice
    // the new day by itself when it is looked at.
    await nextMorning();
    await turnPhone("visible");
    await expect(newWords(screen)).toContainText("0 / 10");
    // The three words of the day before are due now, where there was nothing to review before.
    await expect(screen.getByRole("button", { name: "🌟复习" })).toBeVisible();
  });
});

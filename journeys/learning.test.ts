/*
 * Plays word lessons in a real browser and compares the report on the screen with what the server
 * has counted for the day. `practise` opens a lesson and returns its words and its screen;
 * choosing, spelling and turning on then move the lesson, and `at` waits for the place counter, so
 * that an action doesn't land on the word before. Stages and settings are stored before the lesson
 * opens. A word counts by its first answers: 1 when they were right, -1 when one was wrong, and
 * not at all when she left it untouched.
 */
import type { WordRow } from "@velmo/protocol";
import type { Locator } from "@playwright/test";
import { expect, test } from "./learner.ts";
import { at, chooseMeaning, next, pages, practise, report, spell, today } from "./practising.ts";

/**
 * Every stage switched off. A test spreads this and turns on what it needs, so `{ ...noStages,
 * pick: true }` gives one exercise to a word, and a stage that is on by default can't slip into
 * the count.
 */
const noStages = { study: false, record: false, pick: false, split: false, spell: false, word: false, sentence: false };

test("quick learning brings a weak word back at the end, through a reload and a lost network", async ({
  learner,
  page,
  context,
}) => {
  // Filled in the order in which commits are completed. A request that fails for want of a network
  // doesn't raise `requestfinished`, so attempts made offline leave no entry here.
  const arrived: unknown[] = [];
  page.on("requestfinished", (request) => {
    if (!request.url().endsWith("/kq/wordreview/commit")) return;
    const { wordId, star } = request.postDataJSON() as { wordId: number; star: number };
    arrived.push([wordId, star]);
  });
  const { words, screen } = await practise(learner, "learn quickly", 3);
  const [weak, second, third] = words as [WordRow, WordRow, WordRow];

  // `false` chooses a wrong meaning. That lengthens the run: three words become four places, with
  // this one asked again at 4/4.
  await chooseMeaning(screen, weak, false);
  await next(screen).click();
  // The reload comes between the wrong answer and the spelling, so the lesson has to find its
  // place again from what it kept, not from memory.
  await page.reload();
  await expect(screen.getByRole("heading", { name: weak.word })).toBeVisible(); // the lesson goes on
  await next(screen).click();
  await spell(screen, weak);
  await at(screen, "2/4");

  // From here to the end of the report nothing reaches the server: the last three places are
  // answered, and the result is shown, without it.
  await context.setOffline(true);
  for (const [word, place] of [
    [second, "2/4"],
    [third, "3/4"],
    [weak, "4/4"],
  ] as const) {
    // Waiting for the place first matters: the page goes on by itself after a right spelling, and
    // a choice made too early would meet the old word.
    await at(screen, place);
    await chooseMeaning(screen, word);
    await spell(screen, word);
  }
  // Two of three words were right at the first try, 2 / 3 = 67%. The weak word's right answer at
  // 4/4 doesn't mend its first one.
  await expect(learner.on(report)).toContainText("67%首次正确率");
  await expect(learner.on(report).locator(".zolu svg")).toBeVisible(); // he is glad also without a network

  await context.setOffline(false);
  // Polled, because the kept answers go out by themselves some time after the network is back.
  await expect
    .poll(() => today(learner))
    .toMatchObject({
      learned: 3,
      checkedIn: [
        [weak.word, -1],
        [second.word, 1],
        [third.word, 1],
      ],
      inUnits: 3,
      inPlan: 3,
    });
  // An exact match, unlike the one above: one commit for each word, in the order of the lesson. A
  // commit sent twice after the network's return would show up as a fourth entry.
  expect(arrived).toEqual([
    [weak.wordId, 1],
    [second.wordId, 5],
    [third.wordId, 5],
  ]);
});

test("leaving quick learning keeps what was answered, and asks first", async ({ learner, page }) => {
  const { words, screen } = await practise(learner, "learn quickly", 3);
  await chooseMeaning(screen, words[0]!);
  // The empty first letter tells that the spelling has come. Leaving before that would test the
  // choice, not a word that is half done.
  await expect(screen.getByRole("button", { name: "第1个字母 空" })).toBeVisible();
  await page.goBack();
  await page.getByRole("button", { name: "继续练习" }).click();
  // Typed without a tap on any field: the lesson must be listening to the keyboard again once the
  // question is closed.
  await page.keyboard.type(words[0]!.word.toLowerCase());
  await at(screen, "2/3");
  // The second way out, by the page's own button, asks as the browser's back does; this time she
  // confirms.
  await screen.getByRole("button", { name: "返回" }).click();
  await page.getByRole("button", { name: "退出练习" }).click();
  await expect(screen).toBeHidden();
  // `toMatchObject` still compares the length of an array, so the two words she didn't reach may
  // not appear in `checkedIn`.
  await expect.poll(() => today(learner)).toMatchObject({ learned: 1, checkedIn: [[words[0]!.word, 1]] });
});

test("today's plan that doesn't come can be asked for again", async ({ learner, page }) => {
  await learner.signIn();
  // Set before the visit, so that the very first request for the plan fails as a broken connection
  // would.
  await page.route("**/kq/wordreview/study", (route) => route.abort());
  const screen = await learner.visit(`${pages["learn quickly"]}&bookId=1`);
  await expect(screen.getByRole("alert")).toContainText("题目列表加载失败，请重试");
  // Lifted before the tap: the same screen has to recover without being opened anew.
  await page.unroute("**/kq/wordreview/study");
  await screen.getByRole("button", { name: "重新加载本题" }).click();
  await at(screen, "1/10");
});

// Four states are looked at: the question, the answer after a mistake, the spelling, and the open
// preferences.
test("nobody is kept out of quick learning", async ({ learner }) => {
  const { words, screen } = await practise(learner, "learn quickly", 2);
  await learner.findsNoBarrier();
  await chooseMeaning(screen, words[0]!, false);
  await learner.findsNoBarrier();
  await next(screen).click();
  // After a wrong choice the word itself is shown, so it takes a second step to come to the
  // spelling.
  await next(screen).click();
  await expect(screen.getByRole("button", { name: "第1个字母 空" })).toBeVisible();
  await learner.findsNoBarrier();
  await screen.getByRole("button", { name: "偏好" }).click();
  await learner.findsNoBarrier();
});

test("another plan in the middle of a run counts from there on, and leaves no word unfinished", async ({
  learner,
  page,
}) => {
  // With the choice as the only stage, a word is finished by one tap, and the first word takes the
  // lesson straight to 2/3.
  await learner.store("studyConfig", { ...noStages, pick: true });
  const { words, screen } = await practise(learner, "her own stages", 3);
  // Flips the named switches in the settings sheet and closes it again. A switch is turned to its
  // other side, whatever that is, so the caller must know how it stands.
  const change = async (...stages: string[]) => {
    await screen.getByRole("button", { name: "设置", exact: true }).click();
    const sheet = page.getByRole("dialog");
    for (const stage of stages) await sheet.getByRole("switch", { name: stage }).click();
    await sheet.getByRole("button", { name: "关闭" }).click();
  };

  await chooseMeaning(screen, words[0]!);
  await at(screen, "2/3");
  // From now on a word needs both choice and spelling. The first word, done under the old plan,
  // stays done.
  await change("默写");
  await chooseMeaning(screen, words[1]!);
  await spell(screen, words[1]!);
  await at(screen, "3/3");
  // Takes the choice away again, so the third word is spelled at once. The three words are thus
  // finished under three different plans.
  await change("选义");
  await spell(screen, words[2]!);

  await expect(learner.on(report)).toContainText("100%首次正确率");
  // All three count as right, though none went through the same stages as another.
  await expect(learner.on(report)).toContainText("3答对单词");
  expect(await today(learner)).toMatchObject({ learned: 3, checkedIn: words.map(({ word }) => [word, 1]) });
});

test("her own stages lead from one to the next, and a word that she leaves untouched isn't answered", async ({
  learner,
}) => {
  // Two stages to a word; `word` is the one that the screen calls 默写.
  await learner.store("studyConfig", { ...noStages, pick: true, word: true });
  const { words, screen } = await practise(learner, "her own stages", 3);
  await chooseMeaning(screen, words[0]!);
  await spell(screen, words[0]!);
  await at(screen, "2/3");
  await next(screen).click(); // past the choice
  // Past the spelling too, so the second word ends without any answer.
  await next(screen).click();
  await at(screen, "3/3");
  await chooseMeaning(screen, words[2]!, false);
  // She goes on by the name of the stage here, not by the key used above.
  await screen.getByRole("button", { name: "默写" }).click();
  await spell(screen, words[2]!);
  // One of the two answered words was right, 1 / 2. Were the untouched word counted as a mistake,
  // it would be 33%.
  await expect(learner.on(report)).toContainText("50%首次正确率");
  expect((await today(learner)).checkedIn).toEqual([
    [words[0]!.word, 1],
    [words[2]!.word, -1],
  ]);
});

test("a tap that comes just after the page went on by itself leaves out no exercise, and those left out are no mistake", async ({
  learner,
}) => {
  const { words, screen } = await practise(learner, "her own stages", 1);
  const stages = screen.getByRole("navigation", { name: "练习环节" });
  await stages.getByRole("button", { name: "选义" }).click();
  await chooseMeaning(screen, words[0]!);
  // Her thumb was on its way when the next exercise came.
  await screen.evaluate(async (page) => {
    // All this runs inside the page and looks once a frame, so the tap falls right after the
    // change of stage. A click sent from the test would come a round trip later and miss that
    // moment.
    const isNext = () => page.querySelector('[aria-current="step"]')?.textContent?.includes("拆分");
    while (!isNext()) await new Promise(requestAnimationFrame);
    const key = [...page.querySelectorAll("button")].find((button) => button.textContent?.includes("NEXT"))!;
    const { x, y } = key.getBoundingClientRect();
    // Taps whatever lies on top at that point, as a thumb would, even if it is no longer the key
    // that was found.
    (document.elementFromPoint(x + 20, y + 20) as HTMLElement).click();
  });
  await expect(stages.locator('[aria-current="step"]')).toHaveText("拆分");

  // Jumps over what lies between 拆分 and 默写, and the sentence is passed below without an answer.
  // The word still counts as 1.
  await stages.getByRole("button", { name: "默写" }).click();
  await spell(screen, words[0]!);
  await expect(stages.locator('[aria-current="step"]')).toHaveText("句默");
  await next(screen).click();
  await expect.poll(async () => (await today(learner)).checkedIn).toEqual([[words[0]!.word, 1]]);
});

test.describe("by touch", () => {
  // `tap` needs a touch screen; set inside the group, it leaves the other tests with a mouse.
  test.use({ hasTouch: true, isMobile: true });

  test("a stroke on the paper is no swipe, and one beside it turns to the next stage", async ({ learner, page }) => {
    await learner.store("appSetting", { wordHandwriting: true });
    const { screen } = await practise(learner, "her own stages", 1);
    const stages = screen.getByRole("navigation", { name: "练习环节" });
    // Playwright's own touchscreen only taps, so the strokes are sent through Chromium's debugging
    // protocol.
    const finger = await page.context().newCDPSession(page);
    // Draws from the middle of `place` sideways by `by` pixels, in two moves: -90 goes to -45 and
    // then to -90. The end of a touch carries no points.
    async function drag(place: Locator, by: number) {
      const { x, y, width, height } = (await place.boundingBox())!;
      const at = (part: number) => [{ x: x + width / 2 + by * part, y: y + height / 2 }];
      await finger.send("Input.dispatchTouchEvent", { type: "touchStart", touchPoints: at(0) });
      for (const part of [0.5, 1])
        await finger.send("Input.dispatchTouchEvent", { type: "touchMove", touchPoints: at(part) });
      await finger.send("Input.dispatchTouchEvent", { type: "touchEnd", touchPoints: [] });
    }

    await stages.getByRole("button", { name: "默写" }).tap();
    // One stroke each way, so that neither direction is taken for a swipe. The undo button below
    // proves that they were drawn.
    await drag(screen.getByLabel("手写区"), 90);
    await drag(screen.getByLabel("手写区"), -90);
    await expect(screen.getByRole("button", { name: "撤销上一笔" })).toBeVisible();
    await expect(stages.locator('[aria-current="step"]')).toHaveText("默写");
    // The same distance as the second stroke, but begun outside the paper: only the place decides.
    await drag(screen.getByRole("button", { name: "播放发音" }), -90);
    await expect(stages.locator('[aria-current="step"]')).toHaveText("句默");
  });
});

test("a word that she turns back from isn't counted half done, and its first answers hold", async ({
  learner,
  page,
}) => {
  await learner.store("studyConfig", { ...noStages, pick: true, word: true });
  const { words, screen } = await practise(learner, "her own stages", 2);
  await next(screen).click(); // looks ahead, without an answer
  await next(screen).click();
  await at(screen, "2/2");
  // Answered right, then left before its spelling. Only when she returns is the word finished.
  await chooseMeaning(screen, words[1]!);
  await screen.getByRole("button", { name: "上一个" }).click();
  await at(screen, "1/2");
  await chooseMeaning(screen, words[0]!);
  await spell(screen, words[0]!);
  await at(screen, "2/2");
  // Asked from the beginning again, as the word wasn't completed before.
  await chooseMeaning(screen, words[1]!);
  await expect(screen.getByRole("button", { name: "第1个字母 空" })).toBeVisible();
  // A whole wrong spelling, taken back letter by letter. The right one after it can't undo the
  // mistake, hence -1 and 50%.
  await page.keyboard.type("x".repeat(words[1]!.word.length));
  for (const _ of words[1]!.word) await page.keyboard.press("Backspace");
  await spell(screen, words[1]!);
  await expect(learner.on(report)).toContainText("50%首次正确率");
  expect((await today(learner)).checkedIn).toEqual([
    [words[0]!.word, 1],
    [words[1]!.word, -1],
  ]);
});

test("nobody is kept out of the stages of a word", async ({ learner }) => {
  const { screen } = await practise(learner, "her own stages", 2);
  for (const stage of ["学习", "拆分", "句默"]) {
    await screen.getByRole("button", { name: stage, exact: true }).click();
    // Waits until the stage has finished its way in, so that it is judged at rest and not half
    // faded or moved.
    await screen
      .locator(".stage")
      .evaluate((element) => Promise.all(element.getAnimations().map((arriving) => arriving.finished)));
    await learner.findsNoBarrier();
  }
});

test("a word that she has forgotten often is shown before it is asked", async ({ learner, page }) => {
  // The server's real answer with one field changed; status and headers stay as they came. Set
  // before the lesson opens, because the word's details are loaded with it.
  await page.route("**/word/detail/id/v2", async (route) => {
    const response = await route.fetch();
    const reply = await response.json();
    reply.datas.wordInfo.stubborn = true;
    await route.fulfill({ response, json: reply });
  });
  const { words, screen } = await practise(learner, "learn quickly", 1);
  await learner.hears("这个词忘过几次，先看一看");
  await expect(screen.getByRole("heading", { name: words[0]!.word })).toBeVisible();
  await next(screen).click();
  await chooseMeaning(screen, words[0]!);
  await spell(screen, words[0]!);
  // Being shown the word first costs her nothing: the answers after it still count as first
  // answers.
  await expect(learner.on(report)).toContainText("100%首次正确率");
});

/*
 * Plays whole practice runs in a browser as a learner would and compares what the screen says with
 * what the server has stored. Most tests start with practise, which opens a run and hands back its
 * words, then answer through the shared helpers and wait with at for the counter on the way-on
 * button. After a right choice the page goes on by itself; after a wrong one the first tap on that
 * button opens the study card and a second leads on. The score is read from the report, the stored
 * side from today. Trouble such as a dead network or a slow reply is made with page.route and
 * setOffline, and must be in place before the step that it is to disturb.
 */
import type { WordRow } from "@velmo/protocol";
import { expect, test } from "./learner.ts";
import {
  answerRight,
  answerWrong,
  ask,
  at,
  bookId,
  idOf,
  next,
  option,
  pages,
  practice,
  practise,
  practiseInTunnel,
  report,
  spell,
  today,
  uncover,
} from "./practising.ts";

test("right and wrong answers lead to a report that agrees with the plan, and the wrong word comes again", async ({
  learner,
  page,
}) => {
  // The questions come in the order of these words, so a word's place here is also its place in
  // the run.
  const { words, screen } = await practise(learner, "choose the word", 3);
  const [first, second, third] = words as [WordRow, WordRow, WordRow];

  await answerRight(screen, first);
  await at(screen, "2/3"); // by itself
  // The second question has no answer yet, so this tap may only bring the reminder and must not
  // move the run.
  await next(screen).click();
  await learner.hears("请先完成本题");

  await answerWrong(screen, second);
  await option(screen, second).click(); // put right; the first answer stays what counts
  // The first tap only opens the study card, so the counter still says 2/3 below; it takes the
  // second tap to reach 3/3.
  await next(screen).click();
  await expect(screen.getByRole("heading", { name: second.word })).toBeVisible();
  await at(screen, "2/3");
  await next(screen).click();

  await at(screen, "3/3");
  await answerRight(screen, third);
  const summary = learner.on(report);
  // Two of three words were right at the first try, 2 / 3 = 67%. The later correction of the
  // second word doesn't raise it.
  await expect(summary).toContainText("67%首次正确率");
  await expect(summary).toContainText("测试结束");
  // Flag 1 stands for a right and -1 for a wrong first answer. toEqual also fails on an extra or
  // missing entry, so the order of the pairs and the three counts have to agree exactly.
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
  // The new run holds only the one word that went wrong, hence 1/1, and its score is counted
  // afresh: 1 of 1 is 100%.
  await summary.getByRole("button", { name: "重练错词" }).click();
  await at(learner.on(practice), "1/1");
  await answerRight(learner.on(practice), second);
  await expect(learner.on(report)).toContainText("100%首次正确率");
  await expect(learner.on(report).getByRole("button", { name: "再练一次" })).toBeVisible();
  // One step back must reach home, so neither the first report nor a practice page may be left in
  // between.
  await page.goBack();
  await expect(learner.on("/pages/ipa_home/words/wordHome")).toBeVisible();
});

test("through a lost network, a reload and an expired token each answer arrives once", async ({
  learner,
  page,
  context,
}) => {
  const sent: number[] = [];
  const { words, screen } = await practise(learner, "choose the word", 4);
  // The handler below reads this at each commit, so the test changes the kind of trouble by
  // assigning it. "expired" and "lost reply" clear themselves after one request, while "offline"
  // lasts until it is replaced.
  let trouble: "offline" | "expired" | "lost reply" | undefined = "offline";
  await page.route("**/kq/wordreview/commit", async (route) => {
    if (trouble === "offline") return route.abort();
    if (trouble === "expired") {
      trouble = undefined;
      return route.fulfill({ json: { status: 9104, datas: null, message: "" } });
    }
    // Commits refused above are not recorded; only those that go on to the server count as sent.
    sent.push((route.request().postDataJSON() as { wordId: number }).wordId);
    if (trouble !== "lost reply") return route.continue();
    trouble = undefined;
    // The server does get this answer, but the page sees a failed request and can't know that. It
    // has to send again, and the second time passes because trouble is already cleared.
    await route.fetch();
    await route.abort();
  });

  await answerRight(screen, words[0]!);
  await page.reload(); // before the next question has come by itself
  await at(screen, "2/4");
  await answerWrong(screen, words[1]!);
  // The wrong answer has to survive the reload although no commit has got through yet. Otherwise
  // the question would be open again and could be answered a second time.
  await page.reload();
  await at(screen, "2/4");
  await expect(next(screen)).toContainText("去学习"); // the answer stands, the lesson is still to come
  // From here the next commit is refused once for its token. The two taps lead through the lesson
  // to the third word while the waiting answers are sent again behind the screen.
  trouble = "expired";
  await next(screen).click();
  await next(screen).click();

  await at(screen, "3/4");
  // Both stored answers arrive once and in the order they were given, although each was held back
  // offline.
  await expect.poll(() => sent).toEqual([words[0]!.wordId, words[1]!.wordId]);
  trouble = "lost reply";
  await answerRight(screen, words[2]!);
  await at(screen, "4/4");
  // The list is now first, second, third, third: the lost reply makes four entries out of three
  // words.
  await expect.poll(() => sent.length, { timeout: 10_000 }).toBe(4); // the third again, as it was
  await context.setOffline(true);
  await answerRight(screen, words[3]!);
  // Three of four are right, 75%. The report has to open without a network, with the fourth answer
  // still unsent.
  await expect(learner.on(report)).toContainText("75%首次正确率");
  await context.setOffline(false);
  // The third word reached the server twice, yet learned is 4 and not 5: a repeated commit must
  // not count again.
  await expect.poll(() => today(learner)).toMatchObject({ learned: 4, inUnits: 4, inPlan: 4 });
});

test("leaving asks first; staying keeps the question, and what was answered is stored", async ({ learner, page }) => {
  const { words, screen } = await practise(learner, "choose the word", 2);
  await answerWrong(screen, words[0]!);
  // Both ways out, the button on the page and the browser's own back, have to ask. The second
  // round also shows that staying once doesn't switch the question off.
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

test("a tunnel ends no run: all its questions are there", async ({ learner, context }) => {
  await practiseInTunnel(learner, 10);
  // The helper returns with the network still off, so the ten answers can only reach the server
  // after this. They arrive in their own time, which is why the count is polled.
  await context.setOffline(false);
  await expect.poll(async () => (await today(learner)).learned).toBe(10);
});

test("a word spelled with a hint is told apart in the report", async ({ learner, page }) => {
  const { words, screen } = await practise(learner, "spell", 2);
  const [first, second] = words as [WordRow, WordRow];
  await spell(screen, first);
  await next(screen).click();
  await at(screen, "2/2");
  await screen.getByRole("button", { name: "提示" }).click();
  // The hint has put in the first letter, so typing starts at the second: for "hello" it would be
  // "ello".
  await page.keyboard.type(second.word.slice(1).toLowerCase());
  await next(screen).click(); // helped, so it is studied
  await next(screen).click();
  // One of two: the word with the hint doesn't count as right at the first try, though it was
  // finished without a mistake.
  await expect(learner.on(report)).toContainText("50%首次正确率");
  await expect(learner.on(report).getByRole("button", { name: "提示 1" })).toBeVisible();
});

test("a run that is put away waits, and a late question doesn't replace the one she chose", async ({
  learner,
  page,
}) => {
  const { words, screen } = await practise(learner, "choose the word", 6);
  const look = (visibilityState: string) =>
    page.evaluate((state) => {
      // The browser's own visibilityState can't be assigned, so a property on the document itself
      // hides it. It must be configurable, or the second call, back to "visible", would throw. The
      // event is sent by hand because changing the value fires none.
      Object.defineProperty(document, "visibilityState", { value: state, configurable: true });
      document.dispatchEvent(new Event("visibilitychange"));
    }, visibilityState);
  await answerRight(screen, words[0]!);
  // This has to come before the page goes on by itself after the right answer. The wait is long
  // enough for that step to have happened, had the run not been halted.
  await look("hidden");
  await page.waitForTimeout(1200);
  await look("visible");
  await at(screen, "1/6");

  await page.route("**/detail/id/v2", async (route) => {
    const { wordId } = route.request().postDataJSON() as { wordId: number };
    // Holds the fourth word's question for a second, so that it comes in after the sixth word has
    // been chosen.
    if (wordId === words[3]!.wordId) await page.waitForTimeout(1000);
    await route.continue();
  });
  for (const word of [words[3]!, words[5]!]) {
    await screen.getByRole("button", { name: "单词列表" }).click();
    await page.getByRole("dialog").getByRole("button", { name: word.word, exact: true }).click();
  }
  await at(screen, "6/6");
  // Longer than the delay of 1000 ms, so the late question has arrived by now. Looking sooner
  // would pass even if it replaced the sixth a moment later.
  await page.waitForTimeout(1200);
  await uncover(screen);
  await expect(option(screen, words[5]!)).toBeVisible();
});

test("a kind of practice without a report ends with the way back", async ({ learner }) => {
  const { words, screen } = await practise(learner, "fill the gap", 1);
  // A wrong choice on purpose: it leads through the study card, so the end of the run is tested
  // after the longer way.
  await screen.locator(".option").filter({ hasNotText: words[0]!.word }).first().click();
  await next(screen).click();
  await next(screen).click();
  await learner.hears("已经全部完成");
  await screen.getByRole("button", { name: "BACK" }).click();
  await expect(screen).toBeHidden();
});

test("words that no book teaches are practised in every way; who has no sentence is left out aloud", async ({
  learner,
}) => {
  const words = ["aardvark", "look after", "ice-cream"];
  const ids: number[] = [];
  // Looked up one after the other, so that the ids keep the order of the words.
  for (const letter of words) ids.push((await ask(learner, "/kq/seed/word/info", { letter })).list[0]!.wordId);
  const left = new Map([
    [4, "1个单词没有例句，这次不练"],
    [8, "1个单词没有例句，这次不练"],
  ]);
  for (const type of [1, 2, 3, 4, 8, 9]) {
    const screen = await learner.visit(`${practice}?type=${type}&wordIds=${ids.join("|")}`);
    const message = left.get(type);
    if (message) await learner.hears(message);
    // The first character of the message is the number left out: "1个单词…" gives 3 - 1 = 2 and so
    // "1/2". Types without a message take 0 and stay at "1/3".
    await at(screen, `1/${words.length - Number(message?.[0] ?? 0)}`);
  }
  const wholeRoad = await learner.visit(`${pages["her own stages"]}&wordIds=${ids[0]}`);
  // This comes before the check for the hidden stage, because toBeHidden also passes on a page
  // that hasn't been drawn yet.
  await expect(wholeRoad.getByRole("button", { name: "默写" })).toBeVisible();
  await expect(wholeRoad.getByRole("button", { name: "句默" })).toBeHidden();
});

test("a question that doesn't come says so, and comes when asked again", async ({ learner, page }) => {
  // Set before the run is opened, so that already its first question fails. The route has to be
  // taken away again under the same pattern before the retry, or that would fail too.
  await page.route("**/detail/id/v2", (route) => route.abort());
  const { words, screen } = await practise(learner, "choose the word", 1);
  await expect(screen.getByRole("alert")).toContainText("网络异常");
  await page.unroute("**/detail/id/v2");
  await screen.getByRole("button", { name: "重新加载本题" }).click();
  await uncover(screen);
  await expect(option(screen, words[0]!)).toBeVisible();
});

test("the colour answers the finger at once, and a second tap is no second answer", async ({ learner }) => {
  const { words, screen } = await practise(learner, "choose the word", 4);
  const delays: number[] = [];
  for (const word of words) {
    await uncover(screen);
    // Timed inside the page, so that the way between test and browser isn't measured. The other
    // options are clicked in the same turn, before the page can draw, which is the fastest second
    // tap there can be. The loop looks once a frame for the colour.
    const delay = await option(screen, word).evaluate(async (button: HTMLElement) => {
      const tapped = performance.now();
      button.click();
      for (const other of button.parentElement!.querySelectorAll("button")) if (other !== button) other.click();
      while (!button.classList.contains("right")) await new Promise(requestAnimationFrame);
      return performance.now() - tapped;
    });
    delays.push(delay);
  }
  expect(Math.min(...delays)).toBeLessThan(50); // the best, as the machine may be busy with others
  // Had one of the extra taps counted as the answer, this would be below 100% and a flag below
  // would be -1.
  await expect(learner.on(report)).toContainText("100%首次正确率");
  expect(await today(learner)).toMatchObject({ learned: 4, checkedIn: words.map(({ word }) => [word, 1]) });
});

test("two fast taps on the way on are one step", async ({ learner }) => {
  const { words, screen } = await practise(learner, "choose the word", 4);
  await answerWrong(screen, words[0]!);
  await next(screen).dblclick();
  // Had both taps counted, the second would have left the study card at once and this heading
  // would be gone.
  await expect(screen.getByRole("heading", { name: words[0]!.word })).toBeVisible();
  await next(screen).dblclick();
  await at(screen, "2/4");
  await answerRight(screen, words[1]!);
  await next(screen).dblclick(); // she is faster than the page, which would go on by itself
  await at(screen, "3/4");
  // Gives the automatic step after a right answer time to happen. As the tap has already gone on,
  // it must not lead from 3/4 to 4/4.
  await screen.page().waitForTimeout(1200);
  await at(screen, "3/4");
  expect(await today(learner)).toMatchObject({ learned: 2 });
});

test("home, check-in, units and review plan tell of the answers that she has just given", async ({ learner, page }) => {
  const { words, screen } = await practise(learner, "choose the word", 3);
  const [wrong, ...right] = words as [WordRow, ...WordRow[]];
  await answerWrong(screen, wrong);
  // Only the wrong word needs these two taps; the right ones below go on by themselves.
  await next(screen).click();
  await next(screen).click();
  for (const word of right) await answerRight(screen, word);
  await learner.on(report).getByRole("button", { name: "完成" }).click();

  const home = learner.on("/pages/ipa_home/words/wordHome");
  await expect(home.getByRole("button", { name: "查看今日新学已学习单词" })).toHaveText("3 / 10新学");
  await expect(home).toContainText("已学 3");
  await home.getByRole("button", { name: "打卡" }).click();
  const checkIn = page.getByRole("dialog", { name: "打卡记录" });
  await expect(checkIn.getByRole("radio", { name: "新学 3" })).toBeChecked();
  await checkIn.getByRole("button", { name: wrong.word }).click(); // a wrong word opens the wrong ones
  const list = learner.on("/pagesD/ipa_home/words/bookWordsList");
  await expect(list.getByRole("article")).toHaveCount(1);
  await page.goBack();
  await checkIn.getByRole("button", { name: "关闭" }).click();

  await home.getByRole("button", { name: "复习计划" }).click();
  // The same list page as before, now opened from the plan. It has to show the three words again
  // and not the single wrong one from the check-in.
  await list.getByRole("button", { name: "全部", exact: true }).click();
  await expect(list.getByRole("article")).toHaveCount(3);
  await page.goBack();
  await home.getByRole("button", { name: "看中选英" }).click();
  const units = learner.on("/pagesD/ipa_home/words/unitList");
  await units.getByRole("button", { name: "已学" }).click();
  await expect(units.getByRole("checkbox").first()).toContainText("3 个单词");
});

test("a word from last week is due, and no longer once she has practised it", async ({ learner, page }) => {
  // Only used to add the book and get a word; nothing is answered in this run.
  const { words } = await practise(learner, "choose the word", 1);
  const [word] = words as [WordRow];
  // 86,400,000 ms are one day, so this is six days ago. The word then counts as learned on that
  // day and not today.
  const lastWeek = Date.now() - 6 * 86_400_000;
  await ask(learner, "/kq/wordreview/commit", { wordId: word.wordId, star: 3, answeredAt: lastWeek });
  const home = await learner.visit("/pages/ipa_home/words/wordHome");
  await expect(home.getByRole("button", { name: "复习 1" })).toBeVisible();

  const screen = await learner.visit(`${pages["choose the word"]}&wordIds=${word.wordId}`);
  await answerRight(screen, word);
  await learner.on(report).getByRole("button", { name: "完成" }).click();
  // Exact, because a part match would also accept "复习 1", the very number that has to be gone.
  await expect(home.getByRole("button", { name: "复习", exact: true })).toBeVisible();
  // Still 0 new words: the word was first answered six days ago, so today's answer is found under
  // review in the check-in.
  await expect(home.getByRole("button", { name: "查看今日新学已学习单词" })).toHaveText("0 / 10新学");
  await home.getByRole("button", { name: "打卡" }).click();
  await expect(page.getByRole("radio", { name: "复习 1" })).toBeVisible();
});

test("pieces are laid in their order, and a slip is finished before the lesson", async ({ learner }) => {
  await ask(learner, "/kq/seed/word/user/addbook", { bookId });
  const screen = await learner.visit(`${pages.pieces}&wordIds=${await idOf(learner, "computer")}`);
  const piece = (name: string) => screen.getByRole("button", { name, exact: true });
  await next(screen).click();
  await learner.hears("请先完成本题");
  // Out of turn, as "com" comes first. This is the slip that makes the word count as wrong, even
  // though it is then laid properly.
  await piece("pu").click();
  await next(screen).click();
  await learner.hears("请先拼完当前单词");
  for (const name of ["com", "pu", "ter"]) await piece(name).click();
  await next(screen).click();
  await expect(screen.getByRole("heading", { name: "computer" })).toBeVisible();
  await next(screen).click();
  await expect(learner.on(report)).toContainText("1答错单词");
});

test("letters tried too early let their turn's sound be heard, and the word is right all the same", async ({
  learner,
}) => {
  const { words, screen } = await practise(learner, "letters of each sound", 1);
  // The taps below fit only this word, so a changed book should fail here and not there.
  expect(words[0]!.word).toBe("hello");
  // The sounds of hello are h, e, ll, o. The first "o" and the first "ll" come before their turn;
  // without them the taps are h, e, ll, o. Neither early tap counts as a slip, hence 100%.
  for (const letters of ["o", "h", "ll", "e", "ll", "o"])
    await screen.getByRole("button", { name: letters, exact: true }).click();
  await expect(learner.on(report)).toContainText("100%首次正确率");
});

for (const [layout, isKbType] of [
  ["the word's own letters", 1],
  ["its letters mixed with a look-alike", 2],
  ["all letters", 3],
] as const) {
  test(`a long word is spelled by touch and on real keys: ${layout}`, async ({ learner, page }) => {
    await learner.store("appSetting", { isKbType });
    await learner.signIn();
    const screen = await learner.visit(`${pages.spell}&wordIds=${await idOf(learner, "responsibility")}`);
    const keyboard = screen.getByRole("region", { name: "字母键盘" });
    const slot = (place: number) => screen.getByRole("button", { name: `第${place}个字母` });
    // "responsibility" has 14 letters, so this is its last place; ratio 1 asks for the whole of it
    // to be in view.
    await expect(slot(14)).toBeInViewport({ ratio: 1 });
    const [last, keys, way] = await Promise.all([
      slot(14).boundingBox(),
      keyboard.boundingBox(),
      next(screen).boundingBox(),
    ]);
    // y grows downwards: the letters must end above the keyboard, and the keyboard above the way
    // on, so that none covers another.
    expect(last!.y + last!.height).toBeLessThanOrEqual(keys!.y);
    expect(keys!.y + keys!.height).toBeLessThanOrEqual(way!.y);

    // Six letters by touch, then two x from the real keys make eight. One deletion on each
    // keyboard brings it back to "respon", and the eight of "SIBILITY" complete the 14. Capitals
    // have to count as small letters.
    for (const letter of "respon") await keyboard.getByRole("button", { name: letter, exact: true }).click();
    await page.keyboard.type("xx"); // a real keyboard has every letter
    await page.keyboard.press("Backspace");
    await keyboard.getByRole("button", { name: "退格" }).first().click();
    await page.keyboard.type("SIBILITY");
    await expect(screen.getByRole("button", { name: "responsibility" })).toBeVisible();
    await expect(screen).toContainText("/rɪˌspɒnsəˈbɪləti/");
  });
}

test("nobody is kept out of question, study card and report", async ({ learner }) => {
  const { words, screen } = await practise(learner, "choose the word", 1);
  await answerWrong(screen, words[0]!);
  // Each check sees only what is on the screen at that moment, so it is repeated for the answered
  // question, the study card and the report with the answers opened.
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

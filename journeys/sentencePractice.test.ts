/*
 * Practises sentences on one screen in four modes: filling gaps, reading aloud, and ordering words
 * by ear or by meaning. practise opens the screen on a book unit and also returns the server's
 * list of it, so that a test can work out the words to tap; keepFromFilm and fromFilms lead to the
 * same screen with sentences kept from a film. The tests answer by touch, mouse or keyboard,
 * mostly through tile and reach, and check the verdicts, the summary and, in some, what the server
 * has kept. Where speech matters, the learner is made by the speaker fixture.
 */
import type { SentenceRecord } from "@velmo/protocol";
import type { Locator, Page } from "@playwright/test";
import { expect, printed, type Learner } from "./learner.ts";
import { ask, idOf } from "./practising.ts";
import { breathMs, test } from "./speaking.ts";

const practice = "/pagesB/ipa_home/wordsPractice/WordsPracticeSen";
/**
 * Goes both into the request for the list and into the address of the screen, so the sentences a
 * test counts on are those the screen shows.
 */
const unit = { bookId: "101", unitId: "Unit 1 Good Morning!" };
/**
 * The number goes into the address as pageIndex. The names serve the tests as labels, and
 * Object.keys gives them in this order to the test that runs through all four.
 */
const modes = { gaps: 4, "read aloud": 6, "order by ear": 11, "order by meaning": 12 };

/**
 * index counts from 0 while the screen counts from 1: index 12 opens at "13 / 32". The list is
 * fetched before the practice, so marks made later aren't in it; a test that wants those has to
 * ask again.
 */
async function practise(learner: Learner, mode: keyof typeof modes, index = 0) {
  await learner.signIn();
  const { sentences } = await ask(learner, "/kq/seed/sentence/book/unit/list/v2", unit);
  const address = new URLSearchParams({ ...unit, from: "7", pageIndex: `${modes[mode]}`, index: `${index}` });
  return { sentences, screen: await learner.visit(`${practice}?${address}`) };
}

/**
 * Only spaces part the words, so punctuation stays with its word: a sentence that ends in "now."
 * has a tile "now." and not "now". A word that occurs twice comes twice.
 */
const wordsOf = ({ enContent }: SentenceRecord) => printed(enContent).split(" ");
const bank = (screen: Locator) => screen.getByRole("group", { name: "可选的词" });
const answer = (screen: Locator) => screen.getByRole("group", { name: "你的句子" });
/** A word that is still to be had: the same word may lie there twice. */
const tile = (screen: Locator, word: string) =>
  bank(screen)
    .locator('button[aria-disabled="false"]')
    .filter({ hasText: new RegExp(`^\\s*${word.replace(/\W/g, "\\$&")}\\s*$`) });

/** Goes on with the tabulator until what she wants has the focus. */
async function reach(page: Page, wanted: Locator) {
  // Looks before it presses, so an element that has the focus already costs no step. The limit
  // turns an element the tabulator doesn't come to into an error instead of an endless loop.
  // wanted must match exactly one element, because evaluate refuses more; hence first() where a
  // word may be doubled.
  for (let steps = 0; steps < 80; steps++) {
    if (await wanted.evaluate((element) => element === document.activeElement)) return;
    await page.keyboard.press("Tab");
  }
  throw new Error("It can't be reached by keyboard");
}

/** Sentences from a film; a studio has recorded the first one. */
const spoken = "All circuits are busy now.";
async function keepFromFilm(learner: Learner, ...sentences: string[]) {
  // The place in the argument list becomes both the key and the index. It keeps the sentences of
  // one call apart, but a second call for the same learner would start at 0 again.
  for (const [sentenceIndex, sentence] of sentences.entries()) {
    const line = {
      videoId: "film",
      sentenceMd5: `${sentenceIndex}`,
      sentenceIndex,
      sentence,
      sentenceCn: "电影里的话",
    };
    await ask(learner, "/kq/seed/youtube/sentence/relation/update", { ...line, favoriteFlag: 1 });
  }
}
const fromFilms = (mode: keyof typeof modes) => `${practice}?source=youtubeFavorites&pageIndex=${modes[mode]}`;

for (const by of ["touch", "keyboard"] as const)
  test.describe(`by ${by} alone`, () => {
    // Touch has to be set before the browser context is made and can't be switched inside a test.
    // That is why the two ways stand in describe blocks of their own.
    test.use({ hasTouch: by === "touch", isMobile: by === "touch" });

    test("a sentence is practised in all four ways", async ({ speaker }) => {
      const learner = await speaker({ says: "native-busy" });
      const { page } = learner;
      // A tap works only in a context with touch. By keyboard the focus has to travel to the
      // element first, and then Enter sets it off, so this also proves that the element can be
      // reached.
      async function press(wanted: Locator) {
        if (by === "touch") return wanted.tap();
        await reach(page, wanted);
        await page.keyboard.press("Enter");
      }
      await keepFromFilm(learner, spoken);

      for (const mode of Object.keys(modes) as (keyof typeof modes)[]) {
        // Each visit starts a new round on the single sentence that was kept, so the summary
        // counts only the mode just done.
        const screen = await learner.visit(fromFilms(mode));
        const button = (name: string) => screen.getByRole("button", { name });
        if (mode === "gaps") {
          await expect(screen.getByRole("heading", { name: "第 1 空" })).toBeVisible();
          // The gap is the first word, "All"; it is entered in small letters and still counts as
          // right.
          if (by === "keyboard") await page.keyboard.type("all");
          else for (const letter of "all") await screen.locator(`[data-key="${letter}"]`).tap();
          await press(button("检查"));
        } else if (mode === "read aloud") {
          await press(button("点击跟读"));
          await expect(button("结束录音")).toBeVisible();
          // The recording runs until the button is pressed, so the wait has to outlast the spoken
          // sentence.
          await page.waitForTimeout(breathMs + 2500);
          await press(button("结束录音"));
          await expect(screen.getByRole("heading", { name: "读得好！" })).toBeVisible();
        } else {
          // The five words are all different, so each finds exactly one tile.
          for (const word of spoken.split(" ")) await press(tile(screen, word));
          await press(button("检查"));
        }
        await press(button("继续"));
        // The numbers stand before their labels: one sentence done, one right at first, none left
        // to work on. The mode is given along so that a failure names it.
        await expect(screen, mode).toContainText("1完成句数1首次答对0还需巩固");
      }
    });
  });

test("reading aloud, the summary and the scores that are kept agree", async ({ speaker }) => {
  const learner = await speaker({ says: "native-busy" });
  await keepFromFilm(learner, spoken, "Nobody can hear this one.");
  const screen = await learner.visit(fromFilms("read aloud"));
  for (let sentence = 0; sentence < 2; sentence++) {
    // The test doesn't count on the order in which the two sentences come; the one that is up
    // decides which reading is expected.
    const isSpoken = await screen.getByText("circuits").isVisible();
    if (!isSpoken)
      // The studio has nothing else to say: the scorer's answer to a bad reading.
      await learner.page.route("**/kq/sent.eval", async (route) => {
        const reply = await route.fetch();
        const body = (await reply.json()) as { datas: { result: object } };
        // The rest of the scorer's reply stays as it came. remark and message are set to undefined
        // and so drop out of the JSON, which leaves the low mark of 41 without words that were
        // meant for another score.
        Object.assign(body.datas.result, { overall: 41, remark: undefined, message: undefined });
        await route.fulfill({ json: body });
      });
    await screen.getByRole("button", { name: "点击跟读" }).click();
    await expect(screen.getByRole("button", { name: "结束录音" })).toBeVisible();
    await learner.page.waitForTimeout(breathMs + 2500);
    await screen.getByRole("button", { name: "结束录音" }).click();
    await expect(screen.getByRole("heading", { name: isSpoken ? "读得好！" : "再试一次吧" })).toBeVisible();
    // Going on before this could end the round before the score has reached the server, and the
    // list asked for below would lack it.
    await learner.hears("评测结果已保存");
    if (isSpoken) await screen.getByRole("button", { name: "听我读的 circuits" }).click();
    // Taken off after each sentence, so the spoken one gets its real score even if it comes
    // second.
    await learner.page.unroute("**/kq/sent.eval");
    await screen.getByRole("button", { name: "继续" }).click();
  }
  await expect(screen).toContainText("2完成句数1首次答对1还需巩固");
  const { list } = await ask(learner, "/kq/seed/youtube/sentence/favorite/list", {});
  // Each favourite becomes three answers: is it the spoken one, has it 60 or more, is it exactly
  // 41. toSorted compares them as text, and "false" comes before "true", so the order of the
  // server's list doesn't matter.
  const scores = list.map(({ sentence, latestScore }) => [sentence === spoken, latestScore >= 60, latestScore === 41]);
  expect(scores.toSorted()).toEqual([
    [false, false, true],
    [true, true, false],
  ]);
});

test.describe("by touch", () => {
  test.use({ hasTouch: true, isMobile: true });

  test("words are tapped and carried into their order while the page stands still", async ({ learner, page }) => {
    const { sentences, screen } = await practise(learner, "order by ear", 12);
    const words = wordsOf(sentences[12]!);
    // Tapped from the last word to the first, which gives the wrong order that the next check
    // needs. first() is for words that occur twice.
    for (const word of words.toReversed()) await tile(screen, word).first().tap();
    await screen.getByRole("button", { name: "检查" }).tap();
    await expect(screen.getByRole("heading", { name: "再看看词语的顺序" })).toBeVisible();
    await screen.getByRole("button", { name: "再试一次" }).tap();

    // The last word is carried to the front until the sentence stands as it should.
    const touch = await page.context().newCDPSession(page);
    const tiles = answer(screen).getByRole("button");
    // Reversed, four words stand as D C B A. Carrying the last to place 0 gives A D C B, to place
    // 1 A B D C, to place 2 A B C D. So one carry fewer than there are words is enough.
    for (let place = 0; place < words.length - 1; place++) {
      // Measured anew in each round, because a drop moves the other tiles.
      const [from, to] = [(await tiles.last().boundingBox())!, (await tiles.nth(place).boundingBox())!];
      const start = { x: from.x + from.width / 2, y: from.y + 20 };
      // The finger moves in three steps and ends 4 pixels inside the left edge of the tile whose
      // place is wanted, so that the carried tile goes in before it.
      const steps = [0.3, 0.7, 1].map((share) => ({
        x: start.x + share * (to.x + 4 - start.x),
        y: start.y + share * (to.y + 20 - start.y),
      }));
      await touch.send("Input.dispatchTouchEvent", { type: "touchStart", touchPoints: [start] });
      for (const point of steps)
        await touch.send("Input.dispatchTouchEvent", { type: "touchMove", touchPoints: [point] });
      // Whoever lets go in full swing throws the tile, and the browser takes her next tap for the hand that stops it.
      await page.waitForTimeout(150);
      await touch.send("Input.dispatchTouchEvent", { type: "touchMove", touchPoints: [steps.at(-1)!] });
      await touch.send("Input.dispatchTouchEvent", { type: "touchEnd", touchPoints: [] });
      // The sentence must have settled before the next round measures it.
      await expect(tiles.nth(place)).toHaveText(words[place]!);
    }
    // Had the browser taken a drag for scrolling, this area would have moved.
    expect(await screen.locator(".asked").evaluate((area) => area.scrollTop)).toBe(0);
    await page.waitForTimeout(600); // a tap right after a drop belongs to it
    await screen.getByRole("button", { name: "检查" }).tap();
    await expect(screen.getByRole("heading", { name: "回答正确！" })).toBeVisible();
  });

  test("a long press looks a word up and leaves it where it is", async ({ learner, page }) => {
    const { sentences, screen } = await practise(learner, "order by meaning");
    const word = tile(screen, wordsOf(sentences[0]!)[0]!);
    const { x, y } = (await word.boundingBox())!;
    const touch = await page.context().newCDPSession(page);
    // The finger goes down and isn't lifted until the card is there, which is what makes the press
    // long.
    await touch.send("Input.dispatchTouchEvent", { type: "touchStart", touchPoints: [{ x: x + 10, y: y + 10 }] });
    await expect(page.getByRole("dialog")).toContainText("wake");
    await touch.send("Input.dispatchTouchEvent", { type: "touchEnd", touchPoints: [] });
    // Asked after the finger is lifted, since that is when a tap would have put the word into the
    // sentence.
    await expect(answer(screen).getByRole("button")).toHaveCount(0);
  });
});

test("by keyboard alone a sentence is put in order, and the next one has its gaps filled", async ({
  learner,
  page,
}) => {
  const ordered = await practise(learner, "order by meaning", 2);
  for (const word of wordsOf(ordered.sentences[2]!)) {
    // A tile that has been used no longer matches, so a word that comes again leads to its second
    // tile.
    await reach(page, tile(ordered.screen, word).first());
    await page.keyboard.press("Enter");
  }
  await reach(page, ordered.screen.getByRole("button", { name: "检查" }));
  await page.keyboard.press("Enter");
  await expect(ordered.screen.getByRole("heading", { name: "回答正确！" })).toBeVisible();

  const { sentences, screen } = await practise(learner, "gaps", 2);
  // The words typed below fit only this sentence, so a change in the list shows here first.
  expect(sentences[2]!.enContent).toBe("I'm still tired, Mum.");
  // Who has no words to work on yet begins with one.
  await expect(screen.getByRole("button", { name: /^选择第/ })).toHaveCount(1);
  await reach(page, screen.getByRole("button", { name: "难度：重点词" }));
  await page.keyboard.press("Enter");
  for (const [place, word] of ["im", "still", "tired", "mum"].entries()) {
    await expect(screen.getByRole("heading", { name: `第 ${place + 1} 空` })).toBeVisible();
    await page.keyboard.type(word);
  }
  await reach(page, screen.getByRole("button", { name: "检查" }));
  await page.keyboard.press("Enter");
  await expect(screen.getByRole("heading", { name: "回答正确！" })).toBeVisible();
});

test("one starred word is asked for in its sentence, and keeps no other out of the round", async ({
  learner,
  page,
}) => {
  await ask(learner, "/kq/seed/word/user/addword/v2", {
    word: "tired",
    wordId: await idOf(learner, "tired"),
    collect: 1,
  });
  const { sentences, screen } = await practise(learner, "gaps", 1);
  const gap = screen.getByRole("button", { name: /^选择第/ });
  for (const place of [2, 3]) {
    await expect(screen).toContainText(`${place} / ${sentences.length}`);
    await screen.getByRole("button", { name: "首字母提示" }).click();
    await screen.getByRole("button", { name: "显示完整单词" }).click();
    // The answer is read off the page once it has been revealed, so the test needn't know which
    // word sentence 2 asks for.
    const asked = (await gap.textContent())!.trim();
    if (place === 3) expect(asked).toBe("tired");
    await page.keyboard.type(asked);
    await screen.getByRole("button", { name: "检查" }).click();
    await screen.getByRole("button", { name: "继续" }).click();
  }
  await expect(screen).toContainText(`4 / ${sentences.length}`);
});

test("after twenty sentences with mistakes the summary counts first answers, and what she marked stays marked", async ({
  learner,
}) => {
  const { sentences, screen } = await practise(learner, "order by meaning", 12);
  const asked = sentences.slice(12);
  expect(asked).toHaveLength(20);
  // Places 1, 4, 7, 10, 13, 16 and 19 are answered wrongly, unless the sentence is a single word,
  // which reads the same in both directions.
  const wrong = asked.filter((sentence, place) => place % 3 === 1 && wordsOf(sentence).length > 1);
  // Place 0 is answered rightly, and place 4 is among the wrong ones if it has more than one word,
  // so marking is tried after both verdicts.
  const known = [asked[0]!, asked[4]!];
  for (const [place, sentence] of asked.entries()) {
    await expect(screen).toContainText(`${place + 13} / 32`);
    const words = wordsOf(sentence);
    const isWrong = wrong.includes(sentence);
    for (const word of isWrong ? words.toReversed() : words) await tile(screen, word).first().click();
    await screen.getByRole("button", { name: "检查" }).click();
    // Of the wrong ones, the odd places 1, 7, 13 and 19 are put right at once and the even ones
    // left as they are. Both must count alike in the summary.
    if (isWrong && place % 2) {
      // Put right afterwards: the first answer stays what counts.
      await screen.getByRole("button", { name: "再试一次" }).click();
      await screen.getByRole("button", { name: "清空" }).click();
      for (const word of words) await tile(screen, word).first().click();
      await screen.getByRole("button", { name: "检查" }).click();
      await expect(screen.getByRole("heading", { name: "回答正确！" })).toBeVisible();
    }
    if (known.includes(sentence)) {
      await screen.getByRole("button", { name: "标熟" }).click();
      await expect(screen.getByRole("button", { name: "已标熟" })).toBeDisabled();
    }
    await screen.getByRole("button", { name: "继续" }).click();
  }
  await expect(screen.getByRole("heading", { name: "本轮练习完成！" })).toBeVisible();
  // If all seven places are wrong, this reads 20, 13 and 7.
  await expect(screen).toContainText(`20完成句数${20 - wrong.length}首次答对${wrong.length}还需巩固`);
  // The list from the start doesn't know the marks, so it is asked for again. Exactly the two
  // marked sentences may have type 4, in the order of the unit.
  const { sentences: kept } = await ask(learner, "/kq/seed/sentence/book/unit/list/v2", unit);
  expect(kept.filter(({ type }) => type === 4).map(({ enContent }) => enContent)).toEqual(
    known.map(({ enContent }) => enContent),
  );

  await screen.getByRole("button", { name: "再练一轮" }).click();
  // A new round takes the whole unit, though this one began at 13.
  await expect(screen).toContainText("1 / 32");
});

test("a reload goes on with the same sentence, and what she couldn't read isn't counted as done", async ({
  speaker,
}) => {
  const learner = await speaker({ isAllowed: false });
  const { screen } = await practise(learner, "read aloud", 30);
  // These are the last two of 32. The reload comes after the first has been skipped, so the screen
  // has to open at 32 and still remember that skip: the summary counts 2.
  for (const place of [31, 32]) {
    await expect(screen).toContainText(`${place} / 32`);
    await screen.getByRole("button", { name: "点击跟读" }).click();
    await expect(screen.getByRole("button", { name: "跳过本句" })).toBeVisible();
    await learner.page.keyboard.press("Escape");
    await screen.getByRole("button", { name: "跳过本句" }).click();
    if (place === 31) await learner.page.reload();
  }
  await expect(screen).toContainText("0完成句数0首次答对0还需巩固2跳过");
});

test("leaving asks first, an empty list says so, and a list that doesn't come can be asked for again", async ({
  learner,
  page,
}) => {
  const { screen } = await practise(learner, "gaps");
  await expect(screen.getByRole("button", { name: "检查" })).toBeVisible(); // before that there is nothing to lose
  await screen.getByRole("button", { name: "退出练习" }).click();
  await page.getByRole("button", { name: "继续练习" }).click();
  await expect(screen.getByRole("button", { name: "检查" })).toBeVisible();

  const saved = await learner.visit(`${practice}?bookId=0&from=1&pageIndex=12`);
  await expect(saved).toContainText("暂无可练习的句子");
  await expect(saved.getByRole("button", { name: "再练一轮" })).toHaveCount(0);

  // Set before the visit, which sends the request that is to fail. Only that first one is cut off;
  // the one sent by the reload button gets through and brings the empty list.
  await page.route("**/kq/seed/sentence/single/list", (route) => route.abort(), { times: 1 });
  const lost = await learner.visit(`${practice}?bookId=0&from=1&pageIndex=11`);
  await lost.getByRole("button", { name: "重新加载" }).click();
  await expect(lost).toContainText("暂无可练习的句子");
});

test("nobody is kept out of gaps, order and verdict", async ({ learner }) => {
  const { screen } = await practise(learner, "gaps", 2);
  // The check for barriers takes the page as it stands, so the gap has to be there first.
  await expect(screen.getByRole("heading", { name: "第 1 空" })).toBeVisible();
  await learner.findsNoBarrier();
  const ordered = await practise(learner, "order by ear");
  // tile is used without first() here, so the sentence must not have a word twice. The reversed
  // order leads to the verdict on a mistake, which is the last thing checked.
  for (const word of wordsOf(ordered.sentences[0]!).toReversed()) await tile(ordered.screen, word).click();
  await learner.findsNoBarrier();
  await ordered.screen.getByRole("button", { name: "检查" }).click();
  await learner.findsNoBarrier();
});

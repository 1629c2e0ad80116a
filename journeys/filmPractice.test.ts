/*
 * Plays through the practice pages for sentences: saying them after a speaker, hearing them,
 * filling gaps and putting words in order, for a film, an article and a learner's kept sentences.
 * The tests steer what the pages receive: `shorten` cuts the film to three known lines, and
 * `scoreAs` puts a chosen mark into the scorer's answer. Both work on requests, so they must be
 * set before the page sends the one they are meant for. Results are then read from the page, often
 * after a reload, or from the server through `ask`.
 */
import type { Page } from "@playwright/test";
import { expect, type Learner } from "./learner.ts";
import { ask } from "./practising.ts";
import { breathMs, test } from "./speaking.ts";

const id = "cook-01";
const study = `/pagesMedia/video/mediaStudy?id=${id}`;
const follow = "/pagesMedia/video/followPractice";

/**
 * Names just the fields that `shorten` changes; whatever else the answer holds is passed on as it
 * came.
 */
type Detail = { datas: { sentences: { english: string; words: unknown[]; tokens: unknown[] }[] } };
/** The film has only these lines; a studio has recorded the first. */
const film = ["All circuits are busy now.", "Pancakes, Rosa.", "Today we're making pancakes!"];
const shorten = (page: Page) =>
  page.route("**/youtube/program/detail", async (route) => {
    // The server is really asked, so translations, times and marks stay its own. `words` and
    // `tokens` are emptied because they would belong to the text that has been replaced.
    const reply = await route.fetch();
    const { datas, ...rest } = (await reply.json()) as Detail;
    const sentences = datas.sentences
      .slice(0, film.length)
      .map((line, at) => ({ ...line, english: film[at]!, words: [], tokens: [] }));
    await route.fulfill({ json: { ...rest, datas: { ...datas, sentences } } });
  });

/** The studio has nothing else to say: the scorer's answer to another reading. */
const scoreAs = (page: Page, overall: number) =>
  page.route("**/kq/sent.eval", async (route) => {
    // The scorer gets the recording as usual and only its answer is altered. `message` becomes
    // undefined, which JSON leaves out, so the page sees a mark without a complaint.
    const body = (await (await route.fetch()).json()) as { datas: { result: object } };
    Object.assign(body.datas.result, { overall, message: undefined });
    await route.fulfill({ json: body });
  });

/**
 * The route has to be there before the study page opens, or the film could arrive with all its
 * lines. Inside, `film` is that page and hides the list of the same name.
 */
async function openFollow(learner: Learner) {
  await shorten(learner.page);
  const film = await learner.open(study);
  await film.getByRole("button", { name: "跟读练习" }).click();
  return learner.on(follow);
}

test("a whole film is said after its speakers, whatever goes wrong on the way", async ({ speaker }) => {
  const learner = await speaker({ says: "native-busy" });
  const { page } = learner;
  const screen = await openFollow(learner);
  const key = (name: string) => screen.getByRole("button", { name, exact: true });
  const now = screen.getByRole("region", { name: "当前句" });
  // Recording begins some time after the tap, so the milliseconds are counted from the moment the
  // key offers to stop.
  async function read(ms: number) {
    await key("开始跟读录音").click();
    await expect(key("结束录音并评测")).toBeVisible();
    await page.waitForTimeout(ms);
    await key("结束录音并评测").click();
  }

  await expect(now).toContainText("All circuits");
  await expect(key("停止朗读")).toBeVisible(); // it is heard without being asked for
  await read(breathMs + 2500);
  // This mark comes from the scorer itself, so anything from 60 to 100 will do. The later ones are
  // set by `scoreAs` and can be named exactly.
  await expect(now.getByRole("img", { name: /评测 ([6-9]\d|100) 分/ })).toBeVisible();
  await expect(key("回放我的录音")).toBeEnabled();
  await key("下一句").click();

  await expect(now).toContainText("Pancakes, Rosa");
  await read(1500); // she has said nothing
  await expect(now.getByRole("alert")).toBeVisible();
  // Here the request itself fails, while the silence above was answered by an alert at the line.
  // The same line is then left without a mark, which must not bar the way to the next.
  await page.route("**/kq/sent.eval", (route) => route.abort());
  await read(1500);
  await learner.hears("语音评测失败，请重试");
  await page.unroute("**/kq/sent.eval");
  await key("下一句").click();

  await expect(now).toContainText("Today we’re");
  await expect(key("下一句")).toBeDisabled();
  // The handler added last is asked first, so 88 takes over from 41 without the older one being
  // removed. With 41 the film can't be finished yet; the second reading replaces the mark and lets
  // it end.
  for (const overall of [41, 88]) {
    await scoreAs(page, overall);
    await read(1500);
    await expect(now.getByRole("img", { name: `评测 ${overall} 分` })).toBeVisible();
    if (overall < 60) await expect(key("完成")).toHaveCount(0);
  }
  // Routes outlast a reload and the page's memory doesn't: the film still has three lines, but the
  // place and the 88 must come from what was stored.
  await page.reload();
  await expect(now).toContainText("Today we’re");
  await expect(now.getByRole("img", { name: "评测 88 分" })).toBeVisible();
  await key("完成").click();
  await expect(learner.on(study)).toBeVisible();
  // The film may still be on its way.
  await page.unrouteAll({ behavior: "ignoreErrors" });
});

test("a visitor signs in for what she wants to do with a line, and finds it again", async ({ speaker }) => {
  for (const [practice, key] of [
    ["/pagesMedia/video/listeningPractice", "收藏当前句"],
    [follow, "开始跟读录音"],
  ] as const) {
    const learner = await speaker();
    // `sentenceId` counts from 1, so 2 is the second line. It has to survive the way through the
    // login for the page to show "2 / " again.
    const screen = await learner.visit(`${practice}?id=${id}&sentenceId=2`);
    await screen.getByRole("button", { name: key }).click();
    await learner.logIn();
    await expect(screen).toContainText("Pancakes, Rosa.");
    await expect(screen).toContainText("2 / ");
  }
});

test("an article is said line by line as well, and each line keeps its score", async ({ speaker }) => {
  const learner = await speaker();
  await scoreAs(learner.page, 88);
  const text = await learner.open("/pagesReading/video/readingReader?articleUid=ants-on-stilts");
  await text.getByRole("button", { name: "跟读练习" }).click();
  const screen = learner.on(follow);
  const score = screen.getByRole("region", { name: "当前句" }).getByRole("img", { name: "评测 88 分" });
  // A locator is looked up anew at each use: the second click goes to whichever key is first by
  // then.
  const next = screen.getByRole("button", { name: "切换到所选句子" }).first();
  await next.click();
  await screen.getByRole("button", { name: "开始跟读录音" }).click();
  // While she records, another line is refused with a message, and the recording isn't lost: it
  // can still be ended and scored below.
  await next.click();
  await learner.hears(/请先结束当前录音/);
  await screen.getByRole("button", { name: "结束录音并评测" }).click();
  await learner.hears("测评 88 分");
  await learner.page.reload();
  await expect(score).toBeVisible();
});

test("without a microphone she is told why, and goes on listening", async ({ speaker }) => {
  const learner = await speaker({ isAllowed: false });
  const screen = await openFollow(learner);
  const record = screen.getByRole("button", { name: "开始跟读录音" });
  await record.click();
  await learner.hears(/录音权限/);
  await expect(record).toBeEnabled();
  await screen.getByRole("button", { name: "切换到所选句子" }).first().click();
  await expect(screen.getByRole("region", { name: "当前句" })).toContainText("Pancakes, Rosa");
});

test("a phone that never answers for its microphone lets go of the key", async ({ speaker }) => {
  const learner = await speaker();
  // Must be added before the page opens. `asked++` gives the old count, so the first call sees 0
  // and gets a promise that never settles, and the second sees 1 and reaches the real microphone.
  // Without `bind` the browser would refuse the call.
  await learner.page.addInitScript(() => {
    const real = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices);
    let asked = 0;
    navigator.mediaDevices.getUserMedia = (wanted) => (asked++ ? real(wanted) : new Promise(() => undefined));
  });
  const screen = await openFollow(learner);
  const record = screen.getByRole("button", { name: "开始跟读录音" });
  await record.click();
  // No answer ever comes, so the page's own time limit has to free the key. Only after that can
  // the second tap succeed.
  await learner.hears("录音启动超时，请重试");
  await record.click();
  await expect(screen.getByRole("button", { name: "结束录音并评测" })).toBeVisible();
});

test("by ear alone it goes on in a pocket and without a network", async ({ speaker }) => {
  const learner = await speaker();
  const { page } = learner;
  await shorten(page);
  await (await learner.open(study)).getByRole("button", { name: "听力练习" }).click();
  const screen = learner.on("/pagesMedia/video/listeningPractice");
  const key = (name: string | RegExp) => screen.getByRole("button", { name });
  await screen.getByRole("radio", { name: "1.5倍速" }).click();
  await key("隐藏原文").click();
  await expect(screen.getByText("大家好")).toBeVisible(); // one of the two can always be seen
  await key("收藏当前句").click();
  await expect(key("取消收藏当前句")).toBeVisible();

  // Waiting starts before the tap, as the voice may be fetched early. The small p matters: it fits
  // "making pancakes!" in the last line but not "Pancakes, Rosa."
  const lastVoice = page.waitForResponse(/sentenceVoice\?.*pancakes/);
  await key(/^播放$/).click();
  await expect(screen.getByText("等待下一遍...")).toBeVisible({ timeout: 60_000 }); // the voice may have other things to say first
  // An answer is announced before its body has come. Going offline in between would leave the last
  // line without its sound.
  await (await lastVoice).finished();
  const turn = (state: "hidden" | "visible") =>
    page.evaluate((now) => {
      // The browser won't hide the page for a test, so a property of its own covers the built-in
      // one. It is configurable so that the second call can replace it, and the event has to be
      // sent by hand.
      Object.defineProperty(document, "visibilityState", { value: now, configurable: true });
      document.dispatchEvent(new Event("visibilitychange"));
    }, state);
  await page.context().setOffline(true);
  await turn("hidden");
  // The original is hidden, so the last line is known by its translation.
  await expect(screen.getByRole("region", { name: "当前句" })).toContainText("今天我们做煎饼", { timeout: 40_000 });
  await expect(key(/^播放$/)).toBeVisible({ timeout: 20_000 }); // each line twice, then it is over
  await page.context().setOffline(false);
  await turn("visible");

  await key("跟读练习").click();
  await expect(learner.on(follow).getByRole("region", { name: "当前句" })).toContainText("Today we’re");
});

test("what she keeps is practised in one round, and each sentence keeps its score", async ({ speaker }) => {
  const learner = await speaker();
  const { page } = learner;
  const detail = await ask(learner, "/kq/seed/youtube/program/detail", { videoId: id });
  const { english: sentence, sentenceMd5, sentenceIndex } = detail.sentences[1]!;
  const article = { articleUid: "ants-on-stilts", bodyVersion: 1 };
  const { paragraphs } = await ask(learner, "/kq/seed/reading/article/detail", article);
  const { sentenceUid } = paragraphs[0]!.sentences[0]!;
  // Both sentences are kept through the server, the article's first and the film's second. The
  // round below begins with the film's, as its 84 shows.
  await ask(learner, "/kq/seed/reading/sentence/relation/update", { ...article, sentenceUid, favoriteFlag: 1 });
  const line = { videoId: id, sentenceMd5, sentenceIndex, sentence };
  await ask(learner, "/kq/seed/youtube/sentence/relation/update", { ...line, favoriteFlag: 1 });

  const kept = await learner.visit("/pagesMedia/video/sentenceFavorites");
  const screen = learner.on("/pagesMedia/video/favoriteSentencePractice");
  const key = (name: string) => screen.getByRole("button", { name });
  async function practise(way: string) {
    // After a round the list is loaded anew; a tap before both are back might practise fewer.
    await expect(kept.getByRole("article")).toHaveCount(2);
    await kept.getByRole("button", { name: "练习收藏句子" }).click();
    await page.getByRole("button", { name: way, exact: true }).click();
  }

  await practise("口语");
  for (const overall of [84, 41]) {
    await scoreAs(page, overall);
    // The last sentence offers the finishing key in place of the next one, hence `or`. Tapped
    // before she has spoken, either must refuse.
    await key("下一题").or(key("完成")).click();
    await learner.hears("请先完成当前练习");
    await key("录音").click();
    await key("停止录音").click();
    await learner.hears("评测结果已保存");
    await key("下一题").or(key("完成")).click();
  }
  // 84 counts as right and 41 as wrong.
  await expect(screen).toContainText("正确 1 · 错误 1 · 跳过 0");
  await key("返回收藏").click();
  const { list } = await ask(learner, "/kq/seed/youtube/sentence/favorite/list", { includeReading: true });
  expect(list.map(({ contentType, latestScore }) => [contentType, latestScore])).toEqual([
    ["VIDEO", 84],
    ["READING", 41],
  ]);

  await practise("挖空");
  await expect(screen.getByRole("img", { name: "填空，9个字母" })).toBeVisible();
  await page.keyboard.type("pancakex");
  await learner.hears("再试一次，或查看提示");
  await page.keyboard.type("s"); // a wrong letter stands until it is taken away
  await page.keyboard.press("Backspace");
  // The x in "pancakex" holds its place, so the first s isn't taken. One Backspace and another s
  // then make the word right.
  await page.keyboard.type("s");
  await expect(key("朗读句子")).toBeVisible();
  await key("下一题").click(); // right, but not the first time
  // Asking for help costs the point as well, which makes two wrong and none right.
  await key("提示").click();
  await key("完成").click();
  await expect(screen).toContainText("正确 0 · 错误 2 · 跳过 0");
  await key("返回收藏").click();

  await practise("看中连词成句");
  const words = screen.getByRole("group", { name: "可选的词" });
  const tap = (word: string) => words.getByRole("button", { name: word, exact: true }).click();
  await tap("Rosa.");
  await key("提交").click();
  await learner.hears("再试一次，或查看提示");
  await key("重试").click();
  for (const word of ["Pancakes,", "Rosa."]) await tap(word);
  await expect(screen).toContainText("正确 0"); // the first answer counts
  await key("下一题").click();
  // A sentence may hold the same word twice. Words already used are disabled, so the first that is
  // left is the right one to tap, and the anchors keep a short word from matching inside a longer
  // one.
  const left = words.locator("button:not([aria-disabled=true])");
  for (const word of paragraphs[0]!.sentences[0]!.english.split(" "))
    await left
      .filter({ hasText: new RegExp(`^\\s*${word}\\s*$`) })
      .first()
      .click();
  await expect(screen).toContainText("正确 1");

  // With a film in the address the article's sentence stays out, so the round has one sentence and
  // not two.
  const ofFilm = await learner.visit(`/pagesMedia/video/sentenceFavorites?videoId=${id}`);
  await ofFilm.getByRole("button", { name: "练习收藏句子" }).click();
  await page.getByRole("button", { name: "听英连词成句", exact: true }).click();
  await expect(screen).toContainText("1 / 1");
});

for (const isAllowed of [true, false])
  test(`a film that goes on by itself ${isAllowed ? "is said to its end" : "stops without a microphone"}`, async ({
    speaker,
  }) => {
    const learner = await speaker({ isAllowed });
    const { page } = learner;
    await shorten(page);
    await scoreAs(page, 88);
    const screen = await learner.open("/pagesMedia/video/shadow");
    await screen.getByRole("button", { name: "开启影子跟读" }).click();
    await expect(screen.getByRole("button", { name: "正在播放原音..." })).toBeVisible();
    if (isAllowed) {
      // She confirms the first line by hand; the other two must be finished without a tap.
      await screen.getByRole("button", { name: "我读完了，点击确认评分" }).click();
      await learner.hears("AI评分: 88分");
      await expect(screen.locator("[aria-current=true]")).toContainText(film[1]!);
      // The list moves by itself as well, when its lines grow or go: that isn't her finger.
      await screen.locator(".lines").dispatchEvent("scroll");
      await expect(page.getByText("真棒，完成了全部跟读！")).toBeVisible({ timeout: 60_000 });
      await expect(screen.getByRole("img", { name: "评测 88 分" })).toHaveCount(film.length);
      await screen.getByRole("button", { name: "手动跟读" }).hover();
      await page.mouse.down();
      await expect(screen.getByRole("button", { name: "松开结束" })).toBeVisible();
      // The new mark is set while the key is still held, since letting go is what sends the
      // recording to be scored.
      await scoreAs(page, 61);
      await page.mouse.up();
      await learner.hears("AI评分: 61分");
    } else await learner.hears(/录音权限/);
    await expect(screen.getByRole("button", { name: "开启影子跟读" })).toBeVisible();
  });

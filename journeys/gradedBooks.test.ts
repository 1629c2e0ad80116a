/*
 * Plays a learner with the graded books in a browser: from the shelf to a book, into a chapter and
 * back, reading and listening, with a lost network and with a slow phone. Locators come from the
 * learner helper by page address; being lazy, they are looked up anew at each use and so serve
 * again after she has left and returned. Server answers are bent with page.route, which has to be
 * in place before the step that asks for them. What the app reports about her progress is read off
 * its own requests. Two tests need a long chapter, which lengthen builds out of one piece.
 */
import type { Page } from "@playwright/test";
import { expect, test } from "./learner";
import { mainThreadWork, slownessOfPhone } from "./work";

const books = "/pagesReading/chapters";
const chapter = `${books}/reader?bookId=left-shoes&articleId=left-shoes-1`;
/**
 * Names what lengthen reads or rewrites, and a little around it. Whatever else the reply holds
 * goes on to the reader untouched, because the parsed object is changed in place and sent back
 * whole.
 */
type Piece = {
  datas: {
    book: { passageId: string };
    article: { pageCount: number };
    chunks: { passageId: string; pages: [number, number] }[];
    paragraphs: { paragraphId: string; page: number; kind: string }[];
    sentences: { paragraphId: string; sentenceId: string; text: string }[];
  };
};

/** A chapter of so many pieces, each a page of 100 words or so, all like the first one of the first book. */
async function lengthen(page: Page, pieces: number) {
  // The server still gets the request just as the reader asked it; its reply is rewritten on the
  // way back. The route must therefore stand before the chapter is opened, or the first piece
  // arrives in its short form.
  await page.route("**/chapter-reading/article/detail", async (route) => {
    const asked = route.request().postDataJSON() as { passageId?: string };
    // An id like long-7 gives 7. The reader's first request carries another id or none, so the
    // pattern finds nothing and the piece counts as number 1.
    const number = Number(/^long-(\d+)$/.exec(asked.passageId ?? "")?.[1] ?? 1);
    const reply = (await (await route.fetch()).json()) as Piece;
    const { datas } = reply;
    // The same text comes back for each piece, so its ids would repeat. With the number behind
    // them they stay apart, and a test can find a line of page 7 by an id that ends in -7; the
    // hyphen keeps page 17 out.
    const own = (id: string) => `${id}-${number}`;
    datas.book.passageId = `long-${number}`;
    datas.article.pageCount = pieces;
    // Tells the reader of the whole chapter at once: piece 1 is long-1 with pages 1 to 1, piece 2
    // is long-2 with pages 2 to 2. These are the ids that come back in later requests, where the
    // pattern above takes the number out again.
    datas.chunks = Array.from({ length: pieces }, (_, at) => ({
      passageId: `long-${at + 1}`,
      pages: [at + 1, at + 1],
    }));
    for (const paragraph of datas.paragraphs)
      Object.assign(paragraph, { paragraphId: own(paragraph.paragraphId), page: number });
    // A sentence points to its paragraph by id, so both must get the same ending; otherwise the
    // sentences would belong to no paragraph.
    for (const sentence of datas.sentences)
      Object.assign(sentence, { paragraphId: own(sentence.paragraphId), sentenceId: own(sentence.sentenceId) });
    await route.fulfill({ json: reply });
  });
}

test("from the shelf through a chapter, and back to where she stopped", async ({ learner, page }) => {
  // Stored before the home opens, so that it comes up with the graded books and no tap is needed
  // to get there.
  await learner.store("media-study-mode", "gradedBooks");
  const home = await learner.open("/pages/video/index");
  await home.getByRole("button", { name: "初读" }).click();
  await expect(home).toContainText("Pip’s First Day");
  await home.getByRole("button", { name: "起步" }).click();
  await home.getByRole("button", { name: /Who Takes the Left Shoes/ }).click();
  const book = learner.on(`${books}/book`);
  await expect(book).toContainText("已读 0%");
  await book.getByRole("button", { name: "收藏" }).click();
  await book.getByRole("button", { name: "开始阅读" }).click();

  const reader = learner.on(`${books}/reader`);
  // Kept for the end of the test as well: after the way out to the book and back, the same locator
  // finds the line that was drawn anew.
  const line = reader.locator("[data-line]", { hasText: "He has one shoe." });
  await line.locator("[data-word]", { hasText: "shoe" }).click();
  await line.getByRole("button", { name: "收藏句子" }).click();
  await reader.getByRole("button", { name: "下一页" }).click();
  await expect(reader.getByRole("img", { name: /爸爸穿着袜子/ })).toBeInViewport();
  const end = reader.getByRole("button", { name: "下一篇" });
  // One turn of the wheel may not reach the end, so it is repeated until the button is in view.
  // The short timeout keeps each failed look from using up the time. The pointer is moved first
  // because the wheel scrolls what lies under it.
  await expect(async () => {
    await page.mouse.move(180, 300);
    await page.mouse.wheel(0, 2000);
    await expect(end).toBeInViewport({ timeout: 500 });
  }).toPass();
  await end.click();
  await expect(reader).toContainText("A Man with One Leg?");
  await reader.getByRole("button", { name: "返回" }).click();

  // The first piece now counts as read, and going on leads to the second, where she was last, not
  // to the start of the book.
  await expect(book.getByRole("button", { name: /One Shoe.*已读 ›/ })).toBeVisible();
  await book.getByRole("button", { name: "继续阅读" }).click();
  await expect(reader).toContainText("A Man with One Leg?");
  await reader.getByRole("button", { name: "文章目录" }).click();
  await page.getByRole("button", { name: "One Shoe" }).click();
  await reader.getByRole("button", { name: "查看本篇已收藏句子" }).click();
  // From the list of saved sentences the way leads to the line itself. The button to take the
  // saving back shows that the mark has outlived leaving the chapter.
  await page.getByRole("dialog").getByRole("button", { name: "查看原文" }).click();
  await expect(line).toBeInViewport();
  await expect(line.getByRole("button", { name: "取消收藏" })).toBeVisible();
});

test("her page and her line stay through larger letters, a turned phone, another look and a reload", async ({
  learner,
  page,
}) => {
  await lengthen(page, 12);
  const reader = await learner.open(chapter);
  const number = reader.getByRole("button", { name: "选择阅读页码" });
  await expect(number).toContainText("1/12");
  await number.click();
  await page.getByRole("button", { name: "跳转到第 7 页" }).click();
  const line = reader.locator('[data-line$="-7"]').first();
  // Asked after each change of the view. The number alone could be right while the text stands
  // elsewhere, so the first line of page 7 must be in sight too.
  const stays = async () => {
    await expect(number).toContainText("7/12");
    await expect(line).toBeInViewport();
  };
  await stays();
  await reader.getByRole("button", { name: "阅读设置" }).click();
  const settings = page.getByRole("dialog", { name: "阅读设置" });
  // Larger letters lengthen the six pages above as well, so a scroll position that merely stayed
  // the same would now show an earlier place.
  await settings.getByRole("button", { name: "36 · 调整" }).click();
  await settings.getByRole("button", { name: "40 · 调整" }).click();
  await stays();
  await settings.getByRole("radio", { name: "分页阅读" }).click();
  await page.keyboard.press("Escape");
  await stays();
  // Wide and low, then narrow and high: the text breaks differently each time, and page 7 has to
  // be found again both ways.
  await page.setViewportSize({ width: 812, height: 375 });
  await stays();
  await page.setViewportSize({ width: 375, height: 812 });
  await stays();
  await reader.getByRole("button", { name: "下一页" }).click();
  await expect(number).toContainText("8/12");
  await expect(reader.locator('[data-line$="-8"]').first()).toBeInViewport();
  // Shows that the page has really turned and that the earlier checks could have failed: the line
  // that stayed through all the changes is now gone from view.
  await expect(line).not.toBeInViewport();
  // Pieces may still be on their way when the test ends. Their handlers would then fail on a
  // closed page, and those errors say nothing about the reader.
  await page.unrouteAll({ behavior: "ignoreErrors" });
});

test("the next page comes to the top, also for who has only just come back to her place", async ({ learner }) => {
  const address = (book: string) => `${books}/reader?bookId=${book}&articleId=${book}-1`;
  const reader = await learner.open(address("the-lift-wants-to-go-left"));
  // Measured from the top of the window, so a small number means that the second page begins at
  // the upper edge. There is no number while the label isn't visible.
  const topOfPage = async () => (await reader.getByText("第 2 页").boundingBox())?.y;
  const turn = async () => {
    // As soon as the key is there, while most of the text is still to be drawn.
    await reader.getByRole("button", { name: "下一页", disabled: false }).evaluate((key: HTMLElement) => key.click());
    // Polled, because text that is drawn later above the label can still push it away; what counts
    // is that the page comes to rest within 60 pixels of the top.
    await expect.poll(topOfPage).toBeLessThan(60);
  };
  await turn();
  await learner.visit(address("dont-bite-the-noodle"));
  await turn();
  await reader.getByRole("button", { name: "返回" }).click();
  await learner.on(`${books}/book`).getByRole("button", { name: "继续阅读" }).click();
  // Her old place is not the top of page 2, and the label must first be seen further down. Without
  // this wait the next turn could pass though nothing had moved.
  await expect.poll(topOfPage).toBeGreaterThan(100);
  await turn();
});

test("verse keeps its lines, and each word leads to the dictionary", async ({ learner, page }) => {
  const reader = await learner.open(`${books}/reader?bookId=moon-in-my-soup&articleId=moon-in-my-soup-3`);
  const verse = reader.locator("[data-line]").first();
  await expect(verse).toBeVisible();
  // Words on one printed line share the same top, so the set holds one number for each line.
  // Rounding keeps fractions of a pixel from counting as a line of their own. Two numbers mean
  // that the verse still has its two lines.
  const tops = await verse
    .locator("[data-word]")
    .evaluateAll((words) => [...new Set(words.map((word) => Math.round(word.getBoundingClientRect().top)))]);
  expect(tops).toHaveLength(2);
  const spoon = verse.locator("[data-word]", { hasText: "spoon" });
  // A first tap on a word brings up the buttons of its line, as in the test from the shelf. It
  // takes a second tap on the same word to get to the dictionary.
  await spoon.click();
  await spoon.click();
  await expect(page.getByRole("dialog", { name: "单词 spoon" })).toContainText("勺");
});

test("a piece that is lost leaves the text and offers itself again", async ({ learner, page }) => {
  // Read by the handler at each request, so the same route first loses the piece and later lets it
  // through. Just the second piece is lost; the first one must arrive to show that its text stays.
  let isLost = true;
  await page.route("**/chapter-reading/article/detail", (route) =>
    isLost && (route.request().postDataJSON() as { passageId?: string }).passageId === "left-shoes-1-c2"
      ? route.abort()
      : route.continue(),
  );
  const reader = await learner.open(chapter);
  await expect(reader).toContainText("It is Monday morning.");
  const again = reader.getByRole("button", { name: "后文加载失败，点击重试" });
  await again.scrollIntoViewIfNeeded();
  // Has to change before the tap, or the new try would be lost like the first.
  isLost = false;
  await again.click();
  await expect(reader).toContainText("Mia takes her notebook.");
  await expect(again).toBeHidden();
});

test("who leaves a chapter has read what she saw, and goes on there", async ({ learner, page }) => {
  const reader = await learner.open(`${books}/reader?bookId=left-shoes&articleId=left-shoes-2`);
  await expect(reader).toContainText("After school, Mia asks everybody.");
  const middle = reader.locator("[data-line]", { hasText: "It is behind the door!" });
  // Small steps of 100 pixels, so that the line is not jumped over: the scrolling has to stop with
  // it in sight, somewhere in the middle of the chapter.
  await expect(async () => {
    await page.mouse.move(180, 300);
    await page.mouse.wheel(0, 100);
    await expect(middle).toBeInViewport({ timeout: 300 });
  }).toPass();
  // Taken before she leaves, while the lines still have a place on the screen. A line counts if
  // any part of it shows: in a window 800 high, one from 790 to 830 is in sight, and one from -40
  // to -5 is not.
  const inSight = await reader
    .locator("[data-line]")
    .evaluateAll((lines) =>
      lines
        .filter((line) => line.getBoundingClientRect().top < innerHeight && line.getBoundingClientRect().bottom > 0)
        .map((line) => (line as HTMLElement).dataset.line),
    );
  // The waiting starts before the tap, since the report may go out at once and would otherwise be
  // missed.
  const left = page.waitForRequest("**/chapter-reading/progress/update");
  await reader.getByRole("button", { name: "返回" }).click();
  const told = (await left).postDataJSON() as { sentenceId: string; furthestSentenceId: string };
  // Which of the visible lines is reported is left open. Both the place to go on from and the
  // furthest one read must be among them, not further down in text she never saw.
  expect(inSight).toContain(told.sentenceId);
  expect(inSight).toContain(told.furthestSentenceId);
});

test("a shelf whose code got lost on its way says so, and comes at the next try", async ({ learner, page }) => {
  await learner.store("media-study-mode", "gradedBooks");
  // Loses the code of the shelf, not its data. The home itself loads and has to tell her what is
  // missing.
  await page.route("**/assets/GradedLibrary*.js", (route) => route.abort());
  const home = await learner.open("/pages/video/index");
  await expect(home).toContainText("分级书库暂时无法加载，请重试");
  await page.unroute("**/assets/GradedLibrary*.js");
  // The page is not loaded anew in between, so the button itself must get the code that failed
  // before.
  await home.getByRole("button", { name: "重新加载" }).click();
  await expect(home).toContainText("Who Takes the Left Shoes?");
});

test("what she reads without a network counts once, when there is one again", async ({ learner, page, context }) => {
  const reader = await learner.open(chapter);
  await reader.locator("[data-word]").first().click();
  await context.setOffline(true);
  // Three seconds of reading without a network, which have to turn up later in the seconds of the
  // report.
  await page.waitForTimeout(3000);
  await reader.getByRole("button", { name: "返回" }).click();
  const told: { eventId: string; activeSeconds: number; progressKind: string }[] = [];
  // Set while she is still offline. Once the network is back the report may go out at any moment,
  // and its first try must already be caught.
  await page.route("**/chapter-reading/progress/update", async (route) => {
    told.push(route.request().postDataJSON() as (typeof told)[number]);
    // The server has it, but its first reply is lost.
    await route.fetch();
    // The push above came first, so the length is 1 for the first try. That one has reached the
    // server through the fetch, yet to the app it looks lost, and so it must send it again.
    await (told.length === 1 ? route.abort() : route.continue());
  });
  await context.setOffline(false);
  await expect.poll(() => told.length).toBeGreaterThan(1);
  // The same id on each try is what lets a server see that it has this reading already; a new id
  // would make it count twice.
  expect(new Set(told.map(({ eventId }) => eventId)).size).toBe(1);
  expect(told[0]).toMatchObject({ progressKind: "READ" });
  // Three seconds were spent offline, and opening and leaving add some more. The wide bounds leave
  // room for a slow machine but not for a missing or a runaway count.
  expect(told[0]!.activeSeconds).toBeGreaterThan(1);
  expect(told[0]!.activeSeconds).toBeLessThan(12);
});

test("each of the people in a story speaks with a voice of their own, over the seams of the chapter", async ({
  learner,
  page,
}) => {
  const heard: string[] = [];
  // Listening starts before the chapter opens, so that the first entry is truly the first voice
  // asked for. A sentence without a speaker has no such parameter, which gives null and is written
  // out as the word "null".
  page.on("request", (request) => {
    const { pathname, searchParams } = new URL(request.url());
    if (pathname === "/ability/sentenceVoice")
      heard.push(`${searchParams.get("quoted")}: ${searchParams.get("sentence")}`);
  });
  const reader = await learner.open(chapter);
  const ask = reader.locator("[data-line]", { hasText: "where is my left shoe" });
  await ask.locator("[data-word]").first().click();
  await ask.getByRole("button", { name: "朗读" }).click();
  await expect(ask.locator(".said")).toBeVisible({ timeout: 60_000 });
  expect(heard[0]).toBe('Simon: "Mia, where is my left shoe?" he asks.');
  // She tapped just one line. That the next voice is asked for, and for a sentence nobody says,
  // shows that the reading goes on by itself and changes its speaker.
  await expect.poll(() => heard).toContain("null: Mia looks under the bed.");

  // It is read to who has it open, and to nobody else.
  await reader.getByRole("button", { name: "返回" }).click();
  const again = learner.on(`${books}/book`).getByRole("button", { name: "继续阅读" });
  await expect(again).toBeVisible();
  await learner.on(`${books}/book`).getByRole("button", { name: "返回" }).click();
  const home = learner.on("/pages/video/index");
  await expect(home).toContainText("继续谁拿走了左脚的鞋？");
  await expect(home.getByLabel("正在播放")).toBeHidden();
  await home.getByRole("button", { name: "继续 谁拿走了左脚的鞋？" }).click();
  await again.click();
  await expect(ask).toBeInViewport();
});

test("a recorded chapter runs on from line to line, and goes on from where she stopped", async ({ learner, page }) => {
  // Must stay empty: the recording is one sound for the whole chapter, so no voice for a single
  // sentence may be asked for.
  const spoken: string[] = [];
  const told: { progressKind: string; audioTrackId?: string }[] = [];
  page.on("request", (request) => {
    if (request.url().includes("/ability/sentenceVoice")) spoken.push(request.url());
    if (request.url().endsWith("/progress/update")) told.push(request.postDataJSON() as (typeof told)[number]);
  });
  const reader = await learner.open(chapter);
  const settings = async (choose: string) => {
    await reader.getByRole("button", { name: "阅读设置" }).click();
    await page.getByRole("button", { name: choose }).click();
  };
  await settings("句子朗读");
  await expect(page.getByRole("radio", { name: "单句循环" })).toBeHidden();
  await page.keyboard.press("Escape");
  await reader.getByRole("button", { name: "播放", exact: true }).click();
  const sounding = reader.locator(".sounding");
  // Waited for one after the other, so the lines must sound in this order. The locator finds
  // whichever line is sounding at the moment.
  for (const line of ["It is Monday morning.", "Dad is at the door.", "He has one shoe."])
    await expect(sounding).toContainText(line);
  await expect(reader.locator(".said")).toBeVisible();
  expect(spoken).toEqual([]);
  await reader.getByRole("button", { name: "暂停", exact: true }).click();
  await reader.getByRole("button", { name: "返回" }).click();
  // The listening is reported around the time she leaves, so it is waited for. It must be told as
  // listening and name the recording, among whatever else was sent.
  await expect
    .poll(() => told)
    .toContainEqual(expect.objectContaining({ progressKind: "LISTEN", audioTrackId: "left-shoes-1-uk" }));

  await learner.visit(chapter);
  await settings("英音朗读版");
  await expect(reader.getByRole("button", { name: "暂停", exact: true })).toBeVisible();
  // The title that the system shows beside its own playing keys.
  const place = () => page.evaluate(() => navigator.mediaSession.metadata?.title);
  expect(await place()).toBe("One Shoe");
});

test("who has listened with the phone in her pocket finds the line that the voice has come to", async ({
  learner,
  page,
}) => {
  type LockScreen = { keys: Partial<Record<MediaSessionAction, MediaSessionActionHandler | null>> };
  // Runs before the app's own code at each load, so no key is registered unseen. The real function
  // is still called with its own object, and the app notices no difference.
  await page.addInitScript(() => {
    const keys: LockScreen["keys"] = {};
    Object.assign(window, { keys });
    const listen = MediaSession.prototype.setActionHandler;
    MediaSession.prototype.setActionHandler = function (key, act) {
      keys[key] = act;
      listen.call(this, key, act);
    };
  });
  // A test can't switch a screen off, so the document is made to say it is hidden and the event is
  // sent by hand. The property must be configurable, or the second call could not change it back.
  const dark = (isDark: boolean) =>
    page.evaluate(
      (state) => {
        Object.defineProperty(document, "visibilityState", { configurable: true, value: state });
        document.dispatchEvent(new Event("visibilitychange"));
      },
      isDark ? "hidden" : "visible",
    );

  const reader = await learner.open(chapter);
  // This sentence belongs to the second piece, so the text is there before the many steps that
  // lead through it.
  await expect(reader).toContainText("Mia takes her notebook.");
  await reader.getByRole("button", { name: "播放", exact: true }).click();
  await expect(reader.locator(".said")).toBeVisible({ timeout: 60_000 });
  await dark(true);
  await page.evaluate(() => {
    const { keys } = window as never as LockScreen;
    // Runs from 1 to 26, so the key is pressed 26 times without a pause: from the first line that
    // leads to the twenty-seventh. The handler must have been registered by now, or the call
    // throws.
    for (let line = 1; line < 27; line++) keys.nexttrack!({ action: "nexttrack" });
  });
  await dark(false);
  await expect(reader.locator("[data-line]", { hasText: "He is no help at all." })).toBeInViewport();
});

test("on a phone four times as slow, a long chapter opens like a short one, and its pages turn without a halt", async ({
  learner,
  page,
}) => {
  await learner.store("chapter-reading-mode", "paged");
  // Done before the clock runs, so that signing in is not counted as part of opening a chapter.
  await learner.signIn();
  const opens = async (pieces: number) => {
    // Takes away the lengthening of the call before, so that one length alone is at work.
    await page.unrouteAll({ behavior: "ignoreErrors" });
    await lengthen(page, pieces);
    const times: number[] = [];
    for (let turn = 0; turn < 3; turn++) {
      await learner.visit("/pages/mine/my");
      const start = Date.now();
      // Changes the address within the running app. Loading the whole page would hide the time of
      // the chapter behind that of the app.
      await page.evaluate((address) => (location.hash = address), chapter);
      await expect(learner.on(chapter).locator("[data-line]").first()).toBeVisible();
      times.push(Date.now() - start);
    }
    // The quickest of three, since a busy machine can only make an opening slower.
    return Math.min(...times);
  };
  const short = await opens(5);
  const long = await opens(100);
  // If the short chapter takes 400 ms, the one twenty times as long may take 700. The fixed 100 ms
  // keep small times from failing by chance.
  expect(long).toBeLessThan(short * 1.5 + 100);

  const reader = learner.on(chapter);
  await expect(reader.getByRole("button", { name: "选择阅读页码" })).toContainText("1/100");
  const turn = (button: string) =>
    reader.getByRole("button", { name: button }).evaluate(async (there: HTMLElement) => {
      // Gives the time of the next frame. The loop below lets frames pass for 500 ms after the
      // tap, so that work which the turn puts off is measured too.
      const frame = () => new Promise<number>(requestAnimationFrame);
      there.click();
      for (const end = (await frame()) + 500; (await frame()) < end;);
    });
  // Whatever else the machine does only adds to a frame, so each turn counts as it was at its calmest.
  const calmest = Array<number>(5).fill(Infinity);
  // Turns five pages and keeps for each the smallest of its longest frames: 9 ms in one round and
  // 6 in the next leaves 6. Then it turns five back, so that each round measures the same leaves.
  // The slowest leaf counts, made longer by the slowness of the phone: 10 ms at a factor of 4 is
  // 40.
  async function longestFrame() {
    for (const leaf of calmest.keys())
      calmest[leaf] = Math.min(calmest[leaf]!, Math.max(...(await mainThreadWork(page, () => turn("下一页")))));
    for (const _ of calmest) await turn("上一页");
    return Math.max(...calmest) * (await slownessOfPhone(page));
  }
  // The numbers can only fall from round to round, so a noisy machine gets more tries, while a
  // halt that belongs to a turn is there each time and keeps the test red.
  await expect
    .poll(longestFrame, {
      message: "ms a frame",
      timeout: 90_000,
      intervals: [100],
    })
    .toBeLessThan(50);
  await page.unrouteAll({ behavior: "ignoreErrors" });
});

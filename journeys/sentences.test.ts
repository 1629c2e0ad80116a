/*
 * Works through a sentence book in the browser: searching and masking its list, importing, mending
 * and moving sentences, recording, reading aloud, printing and sharing. All but one of the tests
 * begin with ownBook, which builds a book through the server's interface and returns its address
 * for the screen and textsIn for the server's view of a unit. Changes are made on the screen and
 * then read back with textsIn, so that what is shown and what is stored can be compared. Where a
 * teacher and a pupil take part, each has a Learner on a browser context of its own.
 */
import { expect, Learner } from "./learner.ts";
import { ask } from "./practising.ts";
import { breathMs, test } from "./speaking.ts";
import { longestFrameOnPhone } from "./work.ts";

const book = "/pagesA/ipa_home/wordDetail/bookSentence";
const manage = "/kq/seed/word/book/units/v2/manage";
const contents = "/kq/seed/word/book/units/v2/contents";

// Holds for all tests of the file. Some of them store hundreds of sentences first or wait while
// whole units are read aloud.
test.describe.configure({ timeout: 120_000 });

/** A sentence book of her own; each unit with its lines. */
async function ownBook(learner: Learner, units: Record<string, string[]>) {
  const created = { requestId: "s", bookName: "老师的句子", kind: "sentence" } as const;
  const { bookId } = await ask(learner, "/kq/seed/word/book/units/v2/create-book", created);
  // Leads from the name of a unit to the number the server gave it, so that tests can speak of
  // units by name.
  const ids: Record<string, number> = {};
  // One request follows the other, so the units are created in the order written. The tests that
  // read from unit to unit count on that order.
  for (const [name, lines] of Object.entries(units)) {
    const { selectedUnitId } = await ask(learner, manage, { bookId, kind: "sentence", action: "create", name });
    ids[name] = selectedUnitId!;
    // At most 25 lines go into one import: 45 make two requests of 25 and 20, and 500 make twenty.
    // A unit without lines gets no import and stays empty.
    for (let start = 0; start < lines.length; start += 25) {
      // The lines travel as a JSON array with autoSplit off, so that each line stays one sentence,
      // its translation included.
      const passage = JSON.stringify(lines.slice(start, start + 25));
      const typed = { bookId, unitId: selectedUnitId!, passage, autoSplit: false };
      await ask(learner, contents, { operation: "importSentences", ...typed });
    }
  }
  // Asks the server at each call and remembers nothing, so it shows the state at that moment. The
  // unit has to be one of those given to ownBook.
  const textsIn = async (unit: string) =>
    (await ask(learner, "/kq/seed/sentence/book/unit/list/v2", { bookId, unitId: ids[unit]! })).sentences;
  return { bookId, ids, textsIn, address: `${book}?from=6&bookId=${bookId}` };
}
/**
 * The numbers begin at 1 and make each sentence different, so a row can be found by its number,
 * and sentence 44 is also the one with aria-posinset 44.
 */
const counted = (count: number) => Array.from({ length: count }, (_, index) => `I can see ${index + 1} birds.`);

test("a unit of 45 sentences opens, is searched, masked and filtered, and its words are looked up", async ({
  learner,
  page,
}) => {
  const { address } = await ownBook(learner, { "Unit 1": counted(45), "Unit 2": ["Good night. 晚安。"] });
  const screen = await learner.visit(address);
  const row = (text: string) => screen.getByRole("listitem").filter({ hasText: text });
  // The total is read from the attribute and not from a count of the rows, so it doesn't matter
  // how many of them are in the page at once.
  await expect(screen.getByRole("listitem").first()).toHaveAttribute("aria-setsize", "45");

  await screen.getByRole("button", { name: "搜索当前句本的句子" }).click();
  // The sentence has "birds" in small letters, so this also shows that capitals make no difference
  // to the search.
  await page.getByRole("searchbox").fill("44 BIRDS");
  await page.getByRole("button", { name: "I can see 44 birds." }).click();
  const found = row("I can see 44 birds.");
  await expect(found).toBeInViewport();
  await found.getByRole("button", { name: "see", exact: true }).click();
  const card = page.getByRole("dialog");
  await expect(card).toContainText("看见");
  await page.keyboard.press("Escape");

  await screen.getByRole("button", { name: "遮挡" }).click();
  await page.getByRole("switch", { name: "遮挡英文" }).click();
  await page.getByRole("button", { name: "完成" }).click();
  // Masked English isn't merely covered but gone from the page, so a row can't be found by its
  // text any more. Row 44 is therefore sought by its place in the list. After it is uncovered, the
  // count of 1 shows that the others stay masked.
  await expect(screen.getByText("birds")).toHaveCount(0);
  const masked = screen.locator('[aria-posinset="44"]');
  await masked.getByRole("button", { name: "显示英文" }).click();
  await expect(masked).toContainText("44 birds");
  await expect(screen.getByText("birds")).toHaveCount(1);

  await screen.getByRole("button", { name: "Unit 1" }).click();
  await page.getByRole("button", { name: /^Unit 2/ }).click();
  await expect(screen).toContainText("晚安。");
  // The next morning she is where she was.
  const again = await learner.visit(address);
  // The address names no unit, so the one she opened last must have been remembered apart from it.
  // Otherwise Unit 1 would stand here again.
  await expect(again.getByRole("button", { name: "Unit 2" })).toBeVisible();
});

test("a teacher's page goes in as it is, and a sentence is mended where it stands", async ({ learner, page }) => {
  const { address, textsIn } = await ownBook(learner, { "Unit 1": ["Good night. 晚安。"] });
  const screen = await learner.visit(address);
  await screen.getByRole("button", { name: "导入" }).click();
  // Stands for whichever dialog is open at the time; importing, mending and changing the meaning
  // all go through it.
  const box = page.getByRole("dialog");
  // The passage has numbers before its sentences, dots in "Mr." and "3.5" that end no sentence, a
  // translation on the same line and one on the next, an empty line and a page mark. Two sentences
  // must come out of it, which makes three with the one that was there.
  await box
    .getByRole("textbox", { name: "英文句子" })
    .fill("1. Good morning, Mr. Li! 早上好，李老师！\n2. It costs 3.5 yuan.\n三块五。\n\n第 2 页");
  await box.getByRole("button", { name: "确认导入" }).click();
  await learner.hears("操作成功🍄");
  await expect(screen.getByRole("listitem")).toHaveCount(3);
  expect((await textsIn("Unit 1")).map(({ enContent, meaning }) => [enContent, meaning])).toEqual([
    ["Good night.", "晚安。"],
    ["Good morning, Mr. Li!", "早上好，李老师！"],
    ["It costs 3.5 yuan.", "三块五。"],
  ]);

  await screen.getByRole("button", { name: "It costs 3.5 yuan." }).click();
  await screen.getByRole("button", { name: "修改句子" }).click();
  // Mending uses the same box and the same button as importing, yet it must replace the sentence
  // in third place and not add a fourth.
  await box.getByRole("textbox", { name: "英文句子" }).fill("It costs 4.5 yuan.");
  await box.getByRole("button", { name: "确认导入" }).click();
  await expect(screen.getByRole("listitem").nth(2)).toContainText("It costs 4.5 yuan.");
  await screen.getByRole("button", { name: "修改释义" }).click();
  // One character more than the 500 allowed. The dialog has to stay open after the message,
  // because the shorter text is filled into the same box.
  await box.getByRole("textbox").fill("四".repeat(501));
  await box.getByRole("button", { name: "确认修改" }).click();
  await learner.hears("500个字符以内"); // nothing is cut off unasked
  await box.getByRole("textbox").fill("四块五。");
  await box.getByRole("button", { name: "确认修改" }).click();
  await learner.hears("修改释义成功🍄");
  expect((await textsIn("Unit 1")).map(({ meaning }) => meaning)).toEqual(["晚安。", "早上好，李老师！", "四块五。"]);
});

test("back leads from choosing sentences to the list, and a lost reply doubles no import", async ({
  learner,
  page,
}) => {
  const { address, textsIn } = await ownBook(learner, { "Unit 1": ["One apple.", "Two pears."] });
  const screen = await learner.visit(address);
  await screen.getByRole("button", { name: "筛选当前单元句子" }).click();
  await expect(screen).toContainText("选择要保留的句子");
  // Going back must end only the choosing. The import button belongs to the list, so it shows that
  // she is still in her book.
  await page.goBack();
  await expect(screen.getByRole("button", { name: "导入" })).toBeVisible();

  await page.route(
    "**/units/v2/contents",
    async (route) => {
      // First the server gets the import and answers it, and then the page is told that the
      // network failed. As times is 1, the second confirmation goes through undisturbed, and it
      // must not count as a new import: three sentences, not four.
      await route.fetch();
      await route.abort();
    },
    { times: 1 },
  );
  await screen.getByRole("button", { name: "导入" }).click();
  const box = page.getByRole("dialog");
  await box.getByRole("textbox", { name: "英文句子" }).fill("Three lemons.");
  await box.getByRole("button", { name: "确认导入" }).click();
  await learner.hears("网络异常");
  await box.getByRole("button", { name: "确认导入" }).click();
  await expect(screen.getByRole("listitem")).toHaveCount(3);
  expect((await textsIn("Unit 1")).map(({ enContent }) => enContent)).toEqual([
    "One apple.",
    "Two pears.",
    "Three lemons.",
  ]);
});

test("a pupil takes the teacher's sentences with a code, and changes only her own", async ({
  learner: teacher,
  browser,
  baseURL,
}) => {
  const { bookId, ids, textsIn } = await ownBook(teacher, { "Unit 1": ["Good night. 晚安。", "See you! 再见！"] });
  const { code } = await ask(teacher, "/kq/seed/word/book/share/generate", { bookId });
  // A second browser context has its own storage and cookies, so teacher and pupil don't share a
  // session.
  const pupil = new Learner(await (await browser.newContext({ baseURL })).newPage());

  const shelf = await pupil.open("/pagesC/ipa_home/books/mySenBooks");
  await shelf.getByRole("button", { name: "分享码" }).click();
  const dialog = pupil.page.getByRole("dialog");
  await dialog.getByLabel("分享码").fill(code);
  await dialog.getByRole("button", { name: "加入书架并打开" }).click();
  // Means whatever stands at the book's path in the pupil's browser: first the book that came with
  // the code, and further down the page that finds no book.
  const hers = pupil.on(book);
  await expect(hers.getByRole("listitem")).toHaveCount(2);
  await hers.getByRole("button", { name: "修改释义" }).click();
  await dialog.getByRole("textbox").fill("睡个好觉。");
  await dialog.getByRole("button", { name: "确认修改" }).click();
  await expect(hers.getByText("睡个好觉。")).toBeVisible();
  // The teacher still has her own wording, so what the pupil changes must be a copy.
  expect((await textsIn("Unit 1")).map(({ meaning }) => meaning)).toEqual(["晚安。", "再见！"]);

  // The teacher's own book stays shut, also to whoever knows its number.
  const { id } = await ask(teacher, "/kq/seed/sentence/book/unit/list/v2", { bookId, unitId: ids["Unit 1"]! });
  // This is the teacher's address without anything that says the book is shared. The message
  // offers no reload, as asking again would bring the same answer.
  await pupil.visit(`${book}?from=6&bookId=${bookId}`);
  await expect(hers.getByRole("alert")).toContainText("没有找到这本书");
  await expect(hers.getByRole("button", { name: "重新加载" })).toHaveCount(0);
  const named = { id: id!, sentenceIndex: 0, enContent: "Good night." };
  // Here the screen is left out, and the pupil's request names the teacher's unit directly. Its
  // reply isn't looked at; what counts is that the teacher's text is the same afterwards.
  await ask(pupil, "/kq/seed/sentence/update/V2", { ...named, cnContent: "改掉了" });
  expect((await textsIn("Unit 1"))[0]!.meaning).toBe("晚安。");
});

test("sentences that are arranged, marked and moved stay who they are, and nothing is lost unasked", async ({
  learner,
  page,
}) => {
  const { address, textsIn, bookId, ids } = await ownBook(learner, { "Unit 1": counted(5), "Unit 2": [] });
  const screen = await learner.visit(address);
  const row = (count: number) => screen.getByRole("listitem").filter({ hasText: `see ${count} birds` });
  await row(3).getByRole("button").first().click();
  await row(3).getByRole("button", { name: "设置熟练度" }).click();
  await page.getByRole("button", { name: "很熟" }).click();

  await screen.getByRole("button", { name: "更多" }).click();
  await page.getByRole("button", { name: "编辑" }).click();
  await row(1).getByRole("button", { name: "删除句子" }).click();
  await page.getByRole("button", { name: "确定" }).click();
  await expect(screen.getByRole("listitem")).toHaveCount(4);
  // The handle obeys the arrow keys as well: 2 3 4 5 becomes 2 3 5 4. When sentence 3 moves away
  // later, 2 5 4 is left, which is the order expected below.
  await row(5).getByRole("button", { name: /拖动/ }).press("ArrowUp");
  // On the way out she is asked, and stays.
  await screen.getByRole("button", { name: "返回" }).click();
  await page.getByRole("button", { name: "继续编辑" }).click();
  await row(3).getByRole("button").first().click();
  await screen.getByRole("button", { name: "移动" }).click();
  await page.getByRole("radio", { name: "Unit 2" }).click();
  await page.getByRole("button", { name: "确定" }).click();
  await learner.hears("已移动到“Unit 2”");
  // Cuts each sentence down to its number, so that one comparison covers both the order and the
  // unit it is in.
  const numbers = async (unit: string) => (await textsIn(unit)).map(({ enContent }) => /\d+/.exec(enContent)![0]);
  // She hasn't pressed save yet, so the deletion and the new order must have reached the server by
  // the time the move is done.
  expect([await numbers("Unit 1"), await numbers("Unit 2")]).toEqual([["2", "5", "4"], ["3"]]);
  // The mark was given in Unit 1 and has to travel with the sentence.
  expect((await textsIn("Unit 2"))[0]!.type).toBe(4);

  // What another phone has done meanwhile isn't undone.
  await row(4).getByRole("button", { name: /拖动/ }).press("ArrowUp");
  // Goes to the server past the open screen, while that holds a new order which isn't saved.
  // Saving must then be refused, since the screen's list doesn't know the sentence "New.".
  await ask(learner, contents, {
    operation: "importSentences",
    bookId,
    unitId: ids["Unit 1"]!,
    passage: '["New."]',
    autoSplit: true,
  });
  await screen.getByRole("button", { name: "保存退出" }).click();
  await learner.hears("句子已有变化，请刷新后重试");
  expect((await textsIn("Unit 1")).map(({ enContent }) => enContent)).toContain("New.");
});

test("a sentence read aloud keeps its score, and says how well it may be known", async ({ speaker }) => {
  const learner = await speaker({ says: "native-thanks" });
  const { address } = await ownBook(learner, { "Unit 1": ["Thank you."] });
  const screen = await learner.visit(address);
  const panel = learner.page.getByRole("dialog", { name: "录音" });
  await screen.getByRole("button", { name: "录音" }).click();
  // Without exact, the name would also fit "停止录音", which contains it.
  await panel.getByRole("button", { name: "录音", exact: true }).click();
  await learner.page.waitForTimeout(breathMs + 1500); // she speaks
  await panel.getByRole("button", { name: "停止录音" }).click();
  await expect(panel.locator(".letters").first()).toBeVisible();
  // Tapping a word must have it pronounced. The request is known by the word in its address, and
  // the wait for it starts together with the click, since a request that has already gone isn't
  // noticed any more.
  const isSaid = (request: { url(): string }) => /\/pronounce\/.*word=thank/i.test(request.url());
  await Promise.all([learner.page.waitForRequest(isSaid), panel.getByRole("button", { name: /^Thank/ }).click()]);
  const again = await learner.visit(address);
  // The visit has loaded the page anew, so this score can only come from what was kept.
  await again.getByRole("button", { name: /^得分 \d+/ }).click();
  await learner.hears("根据得分 建议标为");
  await again.getByRole("button", { name: "看得分" }).click();
  await expect(again.locator(".letters").first()).toBeVisible();
  // The next morning she can still hear herself.
  await again.getByRole("button", { name: "录音" }).click();
  const [kept] = await Promise.all([
    learner.page.waitForResponse((reply) => reply.url().endsWith("/eval/recording")),
    panel.getByRole("button", { name: "播放我的录音" }).click(),
  ]);
  expect(await kept.json()).toMatchObject({ status: 1001 });
  // A count of 0 holds at once if nothing has gone wrong yet. The pause gives a failed playback
  // time to show its message.
  await learner.page.waitForTimeout(1000);
  await expect(learner.page.getByText("播放失败")).toHaveCount(0);
});

test("five hundred sentences scroll without a halt", async ({ learner, page }) => {
  const told = Array.from(
    { length: 500 },
    (_, day) =>
      `On day ${day + 1} the boy and his grandfather went to the zoo to see the elephants. 第${day + 1}天，男孩和爷爷去动物园看大象。`,
  );
  const { address } = await ownBook(learner, { "Unit 1": told });
  const screen = await learner.visit(address);
  await expect(screen.getByRole("listitem").first()).toHaveAttribute("aria-setsize", "500");
  const fling = () =>
    screen.locator("main").evaluate(async (main) => {
      // Forty steps of 120 pixels make 4800 in all. Each waits for the next frame, so the browser
      // has to draw between two steps and a slow frame can be measured.
      for (let frame = 0; frame < 40; frame++) {
        main.scrollTop += 120;
        await new Promise(requestAnimationFrame);
      }
    });
  // The longest frame is what counts: an average would hide a single halt.
  expect(await longestFrameOnPhone(page, 40, fling), "ms a frame").toBeLessThan(50);
});

test("a unit is printed as she has chosen it", async ({ learner, page }) => {
  const { address } = await ownBook(learner, { "Unit 1": counted(3) });
  const screen = await learner.visit(address);
  await screen.getByRole("button", { name: "更多" }).click();
  await page.getByRole("button", { name: "导出PDF" }).click();
  const sheet = page.getByRole("dialog");
  // The boxes start ticked. Clicking the one at index 1 takes out the second sentence, so 1 and 3
  // remain for the request checked below.
  await sheet.getByRole("checkbox").nth(1).click();
  await expect(sheet).toContainText("已选句子：2 / 3 句");
  // Both waits are set up before the click, or a quick exchange could be over before anyone
  // listens. The request shows what was asked for, the reply where the finished file lies.
  const [printed, asked] = await Promise.all([
    page.waitForResponse((reply) => reply.url().endsWith("/sentence/export/pdf")),
    page.waitForRequest("**/sentence/export/pdf"),
    sheet.getByRole("button", { name: "确认导出" }).click(),
  ]);
  expect(asked.postDataJSON()).toMatchObject({
    pdfTitle: "Unit 1",
    sentenceList: [{ en: "I can see 1 birds." }, { en: "I can see 3 birds." }],
  });
  const { pdf } = ((await printed.json()) as { datas: { pdf: string } }).datas;
  // The reply only says where the file is. Fetching it and looking at its first five bytes shows
  // that a PDF is really there.
  expect((await (await page.request.get(pdf)).body()).subarray(0, 5).toString()).toBe("%PDF-");
});

/** A tenth of a second of some voice. */
const recording = () => {
  // A WAV file of 44 bytes of header and 1600 bytes of sound. That is 800 samples of two bytes,
  // which at 8000 samples a second last a tenth of a second.
  const file = Buffer.alloc(44 + 1600);
  // The four underscores keep the place of a length that the next line writes at byte 4: the whole
  // file without its first 8 bytes, 1636.
  file.write("RIFF____WAVEfmt ");
  file.writeUInt32LE(file.length - 8, 4);
  // Five numbers of four bytes fill bytes 16 to 35. Two of them pack a pair of 16-bit fields, the
  // first field in the lower half: 1 | (1 << 16) is plain samples and one channel, 2 | (16 << 16)
  // is two bytes a sample and 16 bits. 16,000 is the number of bytes a second.
  for (const [at, value] of [16, 1 | (1 << 16), 8000, 16_000, 2 | (16 << 16)].entries())
    file.writeUInt32LE(value, 16 + 4 * at);
  file.write("data", 36);
  file.writeUInt32LE(1600, 40);
  // at moves on by two bytes a sample, so the angle grows by half a radian, which makes a tone of
  // about 640 vibrations a second. 3000 stays well within the 32,767 that 16 bits can hold.
  for (let at = 44; at < file.length; at += 2) file.writeInt16LE(3000 * Math.sin(at / 4), at);
  return file;
};

test("a unit's story is read from the tapped sentence to its end, and begins anew after that", async ({
  learner,
  page,
}) => {
  const said: string[] = [];
  // The requests for a voice are answered here with the short tone, so a sentence takes little
  // time and no real voice is needed.
  await page.route(/\/(pronounce|ability)\//, (route) => {
    // Plus signs become spaces before the decoding; the other way round, a plus that was encoded
    // would be turned into a space too.
    said.push(decodeURIComponent(route.request().url().replaceAll("+", " ")));
    return route.fulfill({ contentType: "audio/wav", body: recording() });
  });
  const words = await learner.open("/pagesD/ipa_home/words/bookWords?bookId=2");
  await words.getByRole("button", { name: "情景美文" }).click();
  const story = learner.on("/pagesA/ipa_home/wordDetail/passage");
  await expect(story.getByRole("heading", { name: "Funny Animals" })).toBeVisible();
  const sentences = story.getByRole("listitem");
  const last = sentences.last();
  const lastText = await last.getByRole("button").first().innerText();

  await last.getByRole("button").first().click();
  await expect(last.getByRole("button", { name: "播放句子" })).toBeInViewport();
  await story.getByRole("button", { name: "连续播放" }).click();
  // After the last sentence the choice returns to the first, and the button offers to start again,
  // so the reading has stopped by itself.
  await expect(sentences.first().getByRole("button", { name: "播放句子" })).toBeVisible();
  await expect(story.getByRole("button", { name: "连续播放" })).toBeVisible();
  expect(said.at(-1)?.toLowerCase()).toContain(lastText.toLowerCase());

  await expect(sentences.first()).toContainText("我爱动物园。");
  await story.getByRole("button", { name: "中英" }).click();
  await expect(sentences.first()).not.toContainText("我爱动物园。");
  await story.getByRole("button", { name: "单元词汇" }).click();
  await expect(page.getByRole("dialog")).toContainText("elephant");
});

test("the whole book is read in turn, and what she knows by now is left out", async ({ learner, page }) => {
  // Stored before the visit, so that the page finds these settings when it opens.
  await learner.store("senPlayerConfig", { playSpeed: 200, unitPlay: true });
  const lines = ["I see a cat.", "I see a dog.", "I see a cow."];
  // The empty unit stands between the two others, so reading has to pass over it to get from Short
  // to Long.
  const { address } = await ownBook(learner, { Short: ["Good night. 晚安。"], Empty: [], Long: lines });
  const screen = await learner.visit(address);
  const heard: string[] = [];
  // Notes the sentence that the page gives to the media session, but only if it differs from the
  // last one noted, so the same sentence twice running counts once. It sees only what is up at the
  // moment of asking; that is why hears asks every 200 ms.
  const listen = () =>
    page
      .evaluate(() => navigator.mediaSession.metadata?.album ?? "")
      .then((now) => {
        if (now && now !== heard.at(-1)) heard.push(now);
        return heard;
      });
  const hears = (sentences: string[]) => expect.poll(listen, { intervals: [200], timeout: 60_000 }).toEqual(sentences);
  const keys = screen.getByRole("contentinfo");
  // Among the sentences, the play button marks the current one. The bar at the bottom has a button
  // of the same name, which is why keys looks only there.
  const current = screen.getByRole("article").filter({ has: page.getByRole("button", { name: "播放句子" }) });

  await keys.getByRole("button", { name: "播放句子" }).click();
  // Short, then Long, then round again: after the last unit, reading goes back to the first. Empty
  // leaves no trace in the list.
  await hears(["Good night.", ...lines, "Good night.", lines[0]!]);
  await expect(screen).toContainText("Long");
  await keys.getByRole("button", { name: "暂停播放" }).click();

  await screen.getByRole("button", { name: "熟练度", exact: true }).click();
  await page.getByRole("button", { name: "去熟" }).click();
  // Emptied in place, because listen goes on adding to this same array.
  heard.length = 0;
  await keys.getByRole("button", { name: "播放句子" }).click();
  await keys.getByRole("button", { name: "下一句" }).click();
  await expect(current).toContainText("dog");
  await current.getByRole("button", { name: "设置熟练度" }).click();
  await page.getByRole("button", { name: "很熟" }).click();
  // The sentence drops out while it is the current one, and the next, with the cow, takes its
  // place.
  await expect(screen.getByText("I see a dog.")).toHaveCount(0);
  expect(await current.innerText()).toContain("cow");
  await expect.poll(async () => (await listen()).at(-1), { timeout: 30_000 }).toBe("Good night.");
});

test("reading waits while a word's card lies open, and goes on afterwards", async ({ learner, page }) => {
  await learner.store("senPlayerConfig", { playSpeed: 200 });
  const { address } = await ownBook(learner, { Unit: ["I can see a big bird.", "It sings."] });
  const screen = await learner.visit(address);
  const heard = () => page.evaluate(() => navigator.mediaSession.metadata?.album);
  await screen.getByRole("contentinfo").getByRole("button", { name: "播放句子" }).click();
  await expect.poll(heard).toBe("I can see a big bird.");
  await screen.getByRole("button", { name: "bird" }).click();
  await page.waitForTimeout(8000); // it would be through by now
  expect(await heard()).toBe("I can see a big bird.");
  await page.keyboard.press("Escape");
  // Closing the card is enough: no play button is pressed, and the second sentence follows.
  await expect.poll(heard).toBe("It sings.");
});

test("a pupil studies in the book that her teacher has shared: its units, the whole of it aloud, and practice", async ({
  learner,
  browser,
  baseURL,
}) => {
  const { address, textsIn } = await ownBook(learner, { Mornings: ["I see a cat."], Evenings: ["Good night. 晚安。"] });
  const { userInfo } = await learner.signIn();
  const pupil = new Learner(await (await browser.newContext({ baseURL })).newPage());
  const { page } = pupil;
  await pupil.store("senPlayerConfig", { playSpeed: 200, unitPlay: true });
  // With the teacher's number in the address the pupil opens the teacher's book itself, without a
  // code and without a copy.
  const screen = await pupil.open(`${address}&userNo=${userInfo.userNo}`);

  await screen.getByRole("button", { name: "Mornings" }).click();
  const units = page.getByRole("dialog", { name: "单元" });
  // The list of units is open to her, but not the editing of it.
  await expect(units.getByRole("button", { name: "编辑" })).toHaveCount(0);
  await units.getByRole("button", { name: /^Evenings/ }).click();
  await expect(screen).toContainText("晚安。");

  const keys = screen.getByRole("contentinfo");
  // Evenings is the last unit, so after its only sentence the reading has to begin again with
  // Mornings.
  await keys.getByRole("button", { name: "播放句子" }).click();
  await expect(screen).toContainText("I see a cat.", { timeout: 30_000 }); // on to the first unit
  await keys.getByRole("button", { name: "暂停播放" }).click();

  await screen.getByRole("button", { name: "句子专项练习" }).click();
  await page.getByRole("button", { name: /看中连词/ }).click();
  const practice = pupil.on("/pagesB/ipa_home/wordsPractice/WordsPracticeSen");
  // exact matters for "a", which would otherwise fit "cat." as well.
  for (const word of ["I", "see", "a", "cat."])
    await practice.getByRole("group", { name: "可选的词" }).getByRole("button", { name: word, exact: true }).click();
  await practice.getByRole("button", { name: "检查" }).click();
  await practice.getByRole("button", { name: "标熟" }).click();
  await expect(practice.getByRole("button", { name: "已标熟" })).toBeVisible();
  expect((await textsIn("Mornings"))[0]!.type).toBe(0); // to her teacher it is as new as before
});

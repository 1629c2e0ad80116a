import type { APIResponse } from "@playwright/test";
import { expect } from "./learner";
import { breathMs, test } from "./speaking";
import { mainThreadWork, slownessOfPhone } from "./work";

const reading = "/pagesReading/video";
const shelf = `${reading}/readingCategory?categoryUid=science&name=${encodeURIComponent("科学")}`;
const ants = `${reading}/readingReader?articleUid=ants-on-stilts`;

test("from the shelf through the text, its questions and gaps to the report", async ({ learner, page }) => {
  const category = await learner.open(shelf);
  await expect(category).toContainText(/建议 4\d\d–5\d\dL/);
  await category.getByRole("button", { name: /Ants on Long Legs/ }).click();
  const detail = learner.on(`${reading}/readingDetail`);
  await expect(detail).toContainText("茫茫沙漠里，蚂蚁怎么找到家？");
  await detail.getByRole("button", { name: "开始阅读" }).click();

  const text = learner.on(ants);
  const line = text.locator("[data-line]", { hasText: "Then they glued tiny pieces" });
  const glued = line.locator("[data-word]", { hasText: "glued" });
  await glued.click();
  await line.getByRole("button", { name: "收藏句子" }).click();
  await expect(line.getByRole("button", { name: "取消收藏" })).toBeVisible();
  await glued.click();
  // The dictionary begins with the noun; here it is a verb.
  const card = page.getByRole("dialog", { name: "单词 glued" });
  await expect(card.locator(".meaning").first()).toContainText("粘");
  await page.keyboard.press("Escape");
  await text.getByRole("button", { name: "去做阅读理解" }).click();

  const questions = learner.on(`${reading}/readingQuestions`);
  for (const right of [
    "How an ant finds its way back",
    "They went too far",
    "Each step carried them further than before",
    "Someone showed them the way",
  ]) {
    await questions.getByRole("radio", { name: right }).click();
    await questions.getByRole("button", { name: "提交答案" }).click();
    await expect(questions).toContainText(right === "Someone showed them the way" ? "再想一想" : "回答正确");
    await questions.getByRole("button", { name: /下一题|继续段落挖空/ }).click();
  }

  const gaps = learner.on(`${reading}/readingCloze`);
  for (const word of ["piece", "glued", "shorter", "picked", "past", "number"])
    await gaps.getByRole("button", { name: word, exact: true }).click();
  await gaps.getByRole("button", { name: "第 3 空 shorter" }).click();
  await gaps.getByRole("button", { name: "longer", exact: true }).click();
  await gaps.getByRole("button", { name: "提交答案" }).click();
  await expect(gaps).toContainText("答对 6/6 空");
  await gaps.getByRole("button", { name: "查看阅读报告" }).click();
  const report = learner.on(`${reading}/readingReport`);
  await expect(report).toContainText("75%");
  await expect(report).toContainText("1收藏句子");
});

test("the voice reads on when she leaves, marks each word, and brings her back to its line", async ({
  learner,
  page,
}) => {
  // One line is spoken for her. The others sound like it, so that a busy voice keeps nobody waiting.
  let spoken: Promise<APIResponse> | undefined;
  await page.route("**/ability/sentenceVoice?*", async (route) => {
    spoken ??= route.fetch({ timeout: 60_000 });
    await route.fulfill({ response: await spoken });
  });
  const text = await learner.open(ants);
  const first = text.locator("[data-line]").first();
  await text.getByRole("button", { name: "播放", exact: true }).click();
  await expect(first.locator(".said")).toBeVisible({ timeout: 60_000 });
  await expect(first.locator(".said")).not.toHaveText("Somewhere");
  await expect(text.getByRole("button", { name: "定位正在播放的句子" })).not.toHaveText("1/16", { timeout: 30_000 });

  await text.getByRole("button", { name: "进入阅读答题" }).click();
  await expect(learner.on(`${reading}/readingQuestions`)).toBeVisible();
  await page.goBack();
  // The way to the questions has paused it; her place is kept.
  await text.getByRole("button", { name: "播放", exact: true }).click();
  await text.getByRole("button", { name: "返回" }).click();
  await expect.poll(() => page.evaluate(() => navigator.mediaSession.playbackState)).toBe("playing");
  const again = await learner.visit(ants);
  await expect(again.getByRole("button", { name: /^定位/ })).not.toHaveText("1/16");
});

test("a text that was lost comes at a tap on what says so, and opens the next day where she stopped reading", async ({
  learner,
  page,
}) => {
  await page.route("**/reading/article/detail", (route) => route.abort(), { times: 1 });
  const text = await learner.open(ants);
  await text.getByText("文章加载失败，点击重试").click();
  await text.locator("[data-word]").first().click();
  const glued = text.locator("[data-line]", { hasText: "Then they glued tiny pieces" });
  await expect(async () => {
    await page.mouse.move(180, 300);
    await page.mouse.wheel(0, 100);
    expect((await glued.boundingBox())!.y).toBeLessThan(300);
  }).toPass();
  const stored = page.waitForResponse("**/reading/progress/update");
  await text.getByRole("button", { name: "返回" }).click();
  await stored;
  await learner.visit(ants);
  await expect(glued).toBeInViewport();
  await expect(text.locator("[data-line]").first()).not.toBeInViewport();
});

test("a line that she reads aloud keeps its score", async ({ speaker }) => {
  const learner = await speaker({ says: "native-busy" });
  // The line that the recording says.
  await learner.page.route("**/reading/article/detail", async (route) => {
    const reply = (await (await route.fetch()).json()) as { datas: { paragraphs: { sentences: object[] }[] } };
    Object.assign(reply.datas.paragraphs[0]!.sentences[0]!, {
      english: "All circuits are busy now.",
      tokens: [],
      keyWords: [],
    });
    await route.fulfill({ json: reply });
  });
  const text = await learner.open(ants);
  const line = text.locator("[data-line]").first();
  await line.locator("[data-word]").first().click();
  await line.getByRole("button", { name: "跟读评测" }).click();
  const panel = learner.page.getByRole("dialog", { name: "录音" });
  await panel.getByRole("button", { name: "录音", exact: true }).click();
  await expect(panel.getByRole("button", { name: "停止录音" })).toBeVisible();
  await learner.page.waitForTimeout(breathMs + 2500);
  await panel.getByRole("button", { name: "停止录音" }).click();
  await learner.hears("评测结果已保存");

  await learner.page.reload();
  await line.locator("[data-word]").first().click();
  await line.getByRole("button", { name: "跟读评测" }).click();
  await expect(panel.getByRole("button", { name: "播放我的录音" })).toBeVisible();
});

test("a lost network loses no answer and counts none twice", async ({ learner, page, context }) => {
  const questions = await learner.open(`${reading}/readingQuestions?articleUid=ants-on-stilts&bodyVersion=1`);
  await questions.getByRole("radio", { name: "How an ant finds its way back" }).click();
  await context.setOffline(true);
  await questions.getByRole("button", { name: "提交答案" }).click();
  await learner.hears("提交失败，请重试");
  await expect(questions.getByRole("radio", { checked: true })).toContainText("How an ant finds its way back");
  await context.setOffline(false);
  await questions.getByRole("button", { name: "提交答案" }).click();
  await expect(questions).toContainText("回答正确");

  const gaps = await learner.visit(`${reading}/readingCloze?articleUid=ants-on-stilts&bodyVersion=1`);
  for (const word of ["piece", "glued", "longer"]) await gaps.getByRole("button", { name: word, exact: true }).click();
  await page.reload();
  for (const word of ["picked", "past", "number"]) await gaps.getByRole("button", { name: word, exact: true }).click();
  // The server has it, but its reply is lost: the second try is the same answer.
  const ids: string[] = [];
  await page.route("**/reading/cloze/submit", async (route) => {
    ids.push((route.request().postDataJSON() as { requestUid: string }).requestUid);
    if (ids.length > 1) return route.continue();
    await route.fetch();
    await route.abort();
  });
  await gaps.getByRole("button", { name: "提交答案" }).click();
  await learner.hears("提交失败，请重试");
  await gaps.getByRole("button", { name: "提交答案" }).click();
  await expect(gaps).toContainText("答对 6/6 空");
  expect(new Set(ids).size).toBe(1);
});

test("her own range changes what she is offered, in traditional characters as well", async ({ learner }) => {
  await learner.store("chinese-display-script", "traditional");
  const category = await learner.open(shelf);
  await expect(category).toContainText("螞蟻");
  await category.getByRole("button", { name: "按我的閱讀區間選文 · 調整區間" }).click();
  const range = learner.on(`${reading}/readingLexile`);
  await range.getByRole("textbox", { name: "下限" }).fill("700");
  await range.getByRole("textbox", { name: "上限" }).fill("700");
  await range.getByRole("button", { name: "保存閱讀區間" }).click();
  await learner.hears("下限須小於上限");
  await range.getByRole("textbox", { name: "上限" }).fill("900");
  await range.getByRole("button", { name: "保存閱讀區間" }).click();
  await expect(range).toContainText("700L–900L");
  await range.getByRole("button", { name: "返回" }).click();
  await expect(category).toContainText("建議 770–870L");
  await expect(category).not.toContainText(/建議 [1-5]\d\d–/);
});

test("on a phone four times as slow, a text of 800 words answers 95 of 100 taps within 100 ms", async ({
  learner,
  page,
}) => {
  type Detail = { datas: { paragraphs: { paragraphUid: string; sentences: { sentenceUid: string }[] }[] } };
  await page.route("**/reading/article/detail", async (route) => {
    const reply = (await (await route.fetch()).json()) as Detail;
    const { paragraphs } = reply.datas;
    const copies = ["", "b", "c", "d", "e"].flatMap((copy) =>
      paragraphs.map(({ paragraphUid, sentences }) => ({
        paragraphUid: paragraphUid + copy,
        sentences: sentences.map((line) => ({ ...line, sentenceUid: line.sentenceUid + copy })),
      })),
    );
    await route.fulfill({ json: { ...reply, datas: { ...reply.datas, paragraphs: copies } } });
  });
  const text = await learner.open(ants);
  await expect.poll(() => text.locator("[data-word]").count()).toBeGreaterThan(800);
  const frames = await mainThreadWork(page, async () => {
    const missed = await text.locator("[data-word]").evaluateAll(async (words) => {
      const drawn = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
      let missed = 0;
      for (let tap = 0; tap < 100; tap++) {
        const word = words[(tap * 37) % words.length] as HTMLElement;
        word.scrollIntoView({ block: "center" });
        await drawn();
        word.click();
        await drawn();
        if (!word.classList.contains("picked")) missed++;
      }
      return missed;
    });
    expect(missed).toBe(0);
  });
  const slowness = await slownessOfPhone(page);
  expect(frames.filter((work) => work * slowness > 100).length).toBeLessThanOrEqual(5);
});

test("a visitor who was sent a link is asked to sign in, and then reads what she came for", async ({
  learner,
  page,
}) => {
  await page.route("**/kq/seed/oauth/loginbymobile", async (route) => {
    const reply = await page.request.post("/test/sign-in", { data: { mobile: learner.mobile } });
    await route.fulfill({ response: reply });
  });
  await page.goto(`/#${ants}`);
  const login = learner.on("/pages/login/login");
  await login.getByRole("button", { name: "返回" }).click();
  const reader = learner.on(ants);
  await expect(reader).toContainText("登录后就能看");
  await reader.getByRole("button", { name: "登录" }).click();
  await login.getByLabel("手机号").fill(learner.mobile);
  await login.getByLabel("验证码", { exact: true }).fill("1234");
  await login.getByRole("checkbox").click();
  await login.getByRole("button", { name: "登录" }).click();
  await expect(reader.locator("[data-line]").first()).toBeVisible();

  // Nobody has finished what nobody has begun.
  const report = await learner.visit(`${reading}/readingReport?articleUid=bird-train`);
  await expect(report).toContainText("这篇文章还没有读过");
  await expect(report).not.toContainText("COMPLETED");
});

/*
 * Plays scene stories in the browser against the server, from the first picture to the summary, in
 * the three ways a story can be told. openStory gets a story of the wanted way through the
 * service, opens its page and hands back the server's preview, from which the tests take the
 * headings, words and answers they expect. choose carries a test over one step, and answerAll
 * through the questions that close a mission. Lost networks are made on the browser context, so a
 * test that goes offline has to come back online before it retries.
 */
import { expect, printed, test, type Learner } from "./learner";

const page = "/pagesD/ipa_home/wordsScene/sceneStudy";
/**
 * The order counts: openStory runs through it from the front and starts a session for each way
 * before the wanted one. For "mission" two sessions are started first, for "guided" none.
 */
const ways = ["guided", "sound", "mission"] as const;
const wish = { bookId: "1", sourceType: "STUDY", learnerStage: "JUNIOR_HIGH", difficulty: 2 };
const candidates = [20, 27, 34].map((wordId) => ({ wordId, intendedSenseKey: "legacy-primary" }));

/**
 * The part of the preview that the tests read. The first step asks for no choice, so step 1
 * belongs to bindings[0], step 2 to bindings[1] and so on.
 */
type Story = {
  steps: { title: string }[];
  bindings: { id: number; lexicalChunk: string }[];
  questions: { questionType: string; bindingId: number; answerContractJson: string }[];
};
/**
 * Parsed from answerContractJson, which arrives as a string inside the JSON. answerAll takes a
 * question that has validOrders for one about the order of events.
 */
type Contract = { answer: string; validOrders?: string[][] };

/** Opens a story as the word lists will, once they offer it. Each one of a learner is told another way. */
async function openStory(learner: Learner, way: (typeof ways)[number]): Promise<Story> {
  const { tokenInfo, userInfo } = await learner.signIn();
  const path = "/kq/scene-vocabulary";
  const headers = { kqkey: tokenInfo.accessToken };
  for (const each of ways) {
    const data = { ...wish, candidates, clientContractVersion: "1" };
    // Asked anew in each round, because the answer depends on the sessions started so far. The
    // scene and its word lists go unchanged into the start data.
    const reply = await learner.page.request.post(`${path}/recommend`, { data, headers });
    const { datas } = (await reply.json()) as { datas: Record<string, unknown> };
    const { sceneId, sceneVersionId, coveredWords, uncoveredWords } = datas;
    const start = { ...wish, candidates, sceneId, sceneVersionId, coveredWords, uncoveredWords };
    // A way that isn't wanted still gets its session started; without that the next recommendation
    // wouldn't move on to the following way.
    if (each !== way) {
      await learner.page.request.post(`${path}/session/start`, { data: start, headers });
      continue;
    }
    // The address names only the scene and its version, so the rest of the start data is stored
    // first, under a key that ends in the learner's number. It has to be there before the visit.
    const key = `sceneVocabulary.pendingStart.v1:${userInfo.userNo}`;
    await learner.store(key, { ...start, remainingCandidates: candidates });
    await learner.visit(`${page}?sceneId=${String(sceneId)}&versionId=${String(sceneVersionId)}`);
    const preview = await learner.page.request.get(`${path}/preview/${String(sceneVersionId)}`, { headers });
    return ((await preview.json()) as { datas: Story }).datas;
  }
  throw new Error("there is no such way");
}

/**
 * A string has to match the whole name, since "继续" is also the beginning of "继续下一段" and "继续播放". A
 * pattern is for names of which only a part is given.
 */
const button = (learner: Learner, name: string | RegExp) =>
  learner.page.getByRole("button", { name, exact: typeof name === "string" });
const title = (learner: Learner, { steps }: Story, at: number) =>
  learner.page.getByRole("heading", { name: steps[at]!.title, exact: true });
const contractOf = ({ answerContractJson }: Story["questions"][number]) => JSON.parse(answerContractJson) as Contract;
const figure = (learner: Learner, name: string) => learner.page.locator("li", { hasText: name }).locator("b");
const done = (learner: Learner) => learner.page.getByText("今天的场景学习完成");

/** What stands to be chosen; the same word may be tapped in the text. */
const option = (learner: Learner, text: string) =>
  learner.page.locator(".options").getByText(printed(text), { exact: true });

/** From the choice at a step to the next one. */
async function choose(learner: Learner, story: Story, at: number, next: string) {
  // Waiting for the heading makes sure that the options belong to this step. at must be 1 or more,
  // as step 0 would look for bindings[-1].
  await expect(title(learner, story, at)).toBeVisible();
  await option(learner, story.bindings[at - 1]!.lexicalChunk).click();
  await button(learner, next).click();
}

test("a beginner's story goes on after a lost network and a reload, each word chosen once", async ({ learner }) => {
  const story = await openStory(learner, "guided");
  const { page: tab } = learner;
  await button(learner, "开始轻松学").click();
  await expect(title(learner, story, 0)).toBeVisible();
  await button(learner, "继续下一段").click();
  await expect(title(learner, story, 1)).toBeVisible();
  await learner.findsNoBarrier();

  // In a tunnel she stays where she is, and nothing is lost.
  await tab.context().setOffline(true);
  // Offline the choice is kept, but the story stays at step 1; only the retry below brings step 2.
  await choose(learner, story, 1, "继续下一段");
  await expect(tab.getByText("网络不稳定，学习记录已保存在本机，将自动重试")).toBeVisible();
  await expect(title(learner, story, 1)).toBeVisible();
  await tab.context().setOffline(false);
  await button(learner, "重试同步").click();
  await expect(title(learner, story, 2)).toBeVisible();
  await expect(tab.getByText("网络不稳定")).toBeHidden();
  // The reload has to find step 2 again, so her place in the story must outlast the page.
  await tab.reload();
  await expect(title(learner, story, 2)).toBeVisible();
  await choose(learner, story, 2, "继续下一段");
  await choose(learner, story, 3, "继续下一段");

  await button(learner, "开始选词").click();
  for (const question of story.questions) {
    const { answer } = contractOf(question);
    const isLast = question === story.questions.at(-1);
    const options = tab.locator(".options button");
    // The last one goes wrong.
    await (isLast ? options.filter({ hasNotText: answer }).first() : option(learner, answer)).click();
    await button(learner, "提交并继续").click();
  }
  await expect(done(learner)).toBeVisible();
  // Three questions, two answered rightly and the last one wrongly, give 2 and 1.
  await expect(figure(learner, "完成选词")).toHaveText("2");
  await expect(figure(learner, "以后再练")).toHaveText("1");
  await tab.reload();
  await expect(figure(learner, "完成选词")).toHaveText("2");
  await button(learner, /继续下一轮/).click();
  // This button starts a story of the sound kind, so the next round is told in the second way.
  await expect(button(learner, "开始完整播放")).toBeVisible();
});

test("what can't be heard of a sound story is shown; its words are recalled with as many hints as she needs", async ({
  learner,
}) => {
  const story = await openStory(learner, "sound");
  const { page: tab } = learner;
  const sent: string[] = [];
  // Set up before the first play, since a listener hears nothing of requests that went out
  // earlier. A request without a body is kept as an empty string.
  tab.on("request", (request) => request.url().endsWith("/events") && sent.push(request.postData() ?? ""));
  // Nothing comes from the server's voice, nor from the phone's.
  const voices = /sentenceVoice|audio\/url|speech|voice/i;
  await tab.route(voices, (route) => route.abort());
  // Changes only the page as it is now and would be lost with a reload, so this test does without
  // one. defineProperty is needed because plain assignment doesn't replace this read-only
  // property. It stays in force after the routes are taken off again.
  await tab.evaluate(() => Object.defineProperty(window, "speechSynthesis", { value: undefined }));
  await button(learner, "开始完整播放").click();
  await expect(tab.getByText("语音暂时不可用，请阅读文字后继续")).toBeVisible();
  await expect(title(learner, story, 0)).toBeVisible();

  // It is back, and she likes it better quiet.
  await tab.unroute(voices);
  await button(learner, "继续").click();
  await expect(title(learner, story, 1)).toBeVisible();
  await button(learner, "暂停").click();
  await expect(tab.getByText("故事已暂停")).toBeVisible();
  await button(learner, "⚙️ 声音").click();
  for (const name of ["自动播放故事英文", "自动播放故事中文"]) await tab.getByRole("switch", { name }).click();
  await tab.keyboard.press("Escape");
  await button(learner, "继续播放").click();
  // Unlike the guided story, this one doesn't wait for the network: from step 2 on she goes on
  // offline, and one retry after the last step settles it.
  for (let at = 1; at < story.steps.length; at++) {
    await expect(title(learner, story, at)).toBeVisible();
    // The train goes into a tunnel; the story goes on.
    if (at === 2) await tab.context().setOffline(true);
    await button(learner, "继续").click();
  }
  const lost = tab.getByText("网络不稳定，学习记录已保存在本机，将自动重试");
  await expect(lost).toBeVisible();
  await tab.context().setOffline(false);
  await button(learner, "重试同步").click();
  await expect(lost).toBeHidden();
  await tab.getByRole("main").getByRole("button", { name: "开始情节回想" }).click();
  // The change from voice to text has to be reported, and a story that was paused, switched quiet
  // and read must not be reported as a WATCHTHROUGH.
  expect(sent.join()).toContain("MEDIA_AUDIO_FALLBACK");
  expect(sent.join()).not.toContain("WATCHTHROUGH");

  const field = tab.getByRole("textbox", { name: "答案" });
  // Three questions, three ways to an answer: the first from memory, the second after hints, the
  // third revealed. That is why each of the three figures at the end is 1.
  const [first, second, third] = story.questions.map((question) => contractOf(question).answer);
  await field.fill(first!.toUpperCase());
  await button(learner, "提交并继续").click();
  // The field is emptied when the next question comes. Without this wait the line below might
  // still read the first question's text, and the comparison after the wrong answer would prove
  // nothing.
  await expect(field).toHaveValue("");
  const event = await tab.locator(".whisper").textContent();
  await field.fill("elephant");
  await button(learner, "提交并继续").click();
  await expect(tab.getByText("还没想起来。保留刚才的画面，再给你一级提示。")).toBeVisible();
  await expect(tab.locator(".whisper")).not.toHaveText(event!);
  await learner.findsNoBarrier();
  // After three more hints the answer is among the buttons, so it is tapped and no longer typed.
  for (let hint = 0; hint < 3; hint++) await button(learner, "再给一点提示").click();
  await button(learner, second!).click();
  await button(learner, "提交并继续").click();
  await expect(field).toBeVisible();
  await button(learner, "直接揭晓").click();
  // Revealing has already pressed the right answer, so she only has to submit.
  await expect(button(learner, third!)).toHaveAttribute("aria-pressed", "true");
  await button(learner, "提交并继续").click();
  await expect(done(learner)).toBeVisible();
  for (const name of ["独立回忆", "提示后想起", "需要复习"]) await expect(figure(learner, name)).toHaveText("1");
});

test("a mission is unlocked word by word, put in order, and its words are used elsewhere", async ({ learner }) => {
  const story = await openStory(learner, "mission");
  const { page: tab } = learner;
  await button(learner, "开始探索").click();
  await button(learner, "进入下一幕").click();
  const word = story.bindings[0]!.lexicalChunk;
  // A wrong word first: the way on stays shut. The loop below begins at the same step and picks
  // the right word, so a mistake can be put right without starting over.
  await tab.locator(".options button").filter({ hasNotText: word }).first().click();
  await expect(tab.getByText("这次选择还不能推动剧情")).toBeInViewport();
  await expect(button(learner, "先完成这一幕的行动")).toBeDisabled();
  for (let at = 1; at < story.steps.length; at++) await choose(learner, story, at, "进入下一幕");
  await answerAll(learner, story);
});

test("a story without a mission is read from picture to picture, and asked about to its end", async ({ learner }) => {
  const { page: tab } = learner;
  // No story of ours is told so today.
  await tab.route("**/scene-vocabulary/preview/*", async (route) => {
    // The real reply is passed on with only the mission taken out, as JSON leaves out a property
    // that is undefined. The route is set before openStory visits the page and touches only the
    // page's own requests; the preview that openStory asks for through page.request goes past it.
    const reply = await route.fetch();
    const { datas, ...rest } = (await reply.json()) as { datas: object };
    await route.fulfill({ response: reply, json: { ...rest, datas: { ...datas, mission: undefined } } });
  });
  const story = await openStory(learner, "mission");
  await expect(tab.getByText("把单词放进故事里记")).toBeVisible();
  await button(learner, "开始探索").click();
  // Looked up anew at each use, so it follows the marked place in the list from step to step.
  const here = tab.getByRole("list", { name: "故事路线" }).locator("[aria-current]");
  for (const [at, step] of story.steps.entries()) {
    await expect(title(learner, story, at)).toBeVisible();
    await expect(here).toContainText(step.title);
    if (at === 1) await learner.findsNoBarrier();
    await button(learner, "进入下一幕").click();
  }
  await answerAll(learner, story);
});

/** From the memory of the way through the story to its end, with a wrong order and a lost network at each question. */
async function answerAll(learner: Learner, story: Story) {
  const { page: tab } = learner;
  await button(learner, "我想好了，进入故事").click();
  for (const question of story.questions) {
    const { answer, validOrders } = contractOf(question);
    const begin = button(learner, /开始重建故事|进入新情境/);
    // Some questions come after an opening button and some at once. isVisible doesn't wait, so one
    // of the two buttons has to be there before it can be asked which.
    await expect(begin.or(button(learner, "提交并继续"))).toBeVisible();
    if (await begin.isVisible()) await begin.click();
    if (validOrders) {
      // Turned round, the order must be wrong, which needs at least two events and no valid order
      // that equals the reversed one. toReversed makes a copy, so order is still right for the
      // second try.
      const [order] = validOrders;
      for (const event of order!.toReversed()) await option(learner, event).click();
      await button(learner, "提交并继续").click();
      await expect(tab.getByText("顺序还不对")).toBeVisible();
      for (const event of order!) await option(learner, event).click();
    } else if (question.questionType === "TRANSFER") await tab.getByRole("textbox", { name: "答案" }).fill(answer);
    else await option(learner, answer).click();
    // The network goes only once the answer stands, so it is the submission that gets lost. The
    // message must be gone before the loop goes on, or the next question would find the old one.
    await tab.context().setOffline(true);
    await button(learner, "提交并继续").click();
    await expect(tab.getByText("网络不稳定")).toBeVisible();
    await tab.context().setOffline(false);
    await button(learner, "重试同步").click();
    await expect(tab.getByText("网络不稳定")).toBeHidden();
  }
  await expect(done(learner)).toBeVisible();
  // Neither the wrong order at first nor the retry may send a word to be reviewed.
  await expect(figure(learner, "需要复习")).toHaveText("0");
}

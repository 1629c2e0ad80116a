/*
 * Lets a learner speak into a browser's pretended microphone and checks what she is told about it.
 * `speaker` gives each test a browser that plays a chosen recording, beeps, or withholds
 * permission. Most tests open a word or a sentence, tap once to get the panel, and let `speak`
 * record there; the practices record on their own screen. Since the recording begins with silence,
 * the time that a test waits decides whether any speech is heard at all. The tests also cover
 * refusals, lost requests and recordings that are broken off.
 */
import type { Locator } from "@playwright/test";
import { expect, type Learner } from "./learner.ts";
import { idOf, next, pages, today } from "./practising.ts";
import { breathMs, test } from "./speaking.ts";

const wordPage = (word: string) => `/pagesA/ipa_home/wordDetail/wordDetail?words=${word}`;
const panel = (learner: Learner) => learner.page.getByRole("dialog", { name: "录音" });
/**
 * The name must match exactly, because the buttons to stop and to play back contain the same word.
 */
const record = (place: Locator) => place.getByRole("button", { name: "录音", exact: true });
const stop = (place: Locator) => place.getByRole("button", { name: "停止录音" });

/** Taps, takes a breath, speaks for a while, and taps again. */
async function speak(learner: Learner, place: Locator, ms: number) {
  await record(place).click();
  // The time counts from when the recording runs, not from the tap.
  await expect(stop(place)).toBeVisible();
  // With 1200 this is 3700 ms: 2500 of silence, then 1200 of speech.
  await learner.page.waitForTimeout(breathMs + ms);
  await stop(place).click();
}

/** The panel over an example sentence, which the test may choose. */
async function openSentence(learner: Learner, english: string) {
  // This has to stand before the page is opened, or the word would arrive with its own sentences.
  await learner.page.route(/\/kq\/seed\/word\/(info|detail|personal-examples)\b/, async (route) => {
    const reply = await route.fetch();
    const body = (await reply.json()) as { datas: { list?: { sentences?: string }[] } };
    // The sentences are a JSON text within the JSON reply, hence the second encoding. A reply
    // without a list passes unchanged.
    for (const word of body.datas.list ?? []) word.sentences = JSON.stringify([{ sentence: english, meaning: "" }]);
    await route.fulfill({ json: body });
  });
  const screen = await learner.open(wordPage("busy"));
  // The last button belongs to the sentence; the first one, which other tests use, to the word.
  await record(screen).last().click();
  await expect(panel(learner)).toContainText(english.split(" ")[0]!);
}

test("a word read aloud shows which sounds were right, and can be heard again", async ({ speaker }) => {
  const learner = await speaker({ says: "native-word-password" });
  const screen = await learner.open(wordPage("password"));
  // This tap only opens the panel; recording starts with the panel's own button.
  await record(screen).first().click();
  await speak(learner, panel(learner), 1200);

  await expect(panel(learner).locator(".letters .good").first()).toBeVisible();
  await expect(panel(learner).locator(".letters")).toHaveText("password");
  await expect(panel(learner).getByRole("button", { name: "播放我的录音" })).toBeVisible();

  // Zolu is glad with her, and keeps out of it when she says nothing.
  const zolu = learner.page.locator(".peek");
  await expect(zolu).toBeVisible();
  await record(panel(learner)).click();
  await learner.page.waitForTimeout(800); // she is still taking breath
  await stop(panel(learner)).click();
  await expect(panel(learner).getByRole("status").filter({ hasText: "没有听到" })).toBeVisible();
  await expect(zolu).toHaveCount(0);
});

test("one wrong sound is named, and isn't praised", async ({ speaker }) => {
  const learner = await speaker({ says: "voice-book-uh" });
  const screen = await learner.open(wordPage("book"));
  await record(screen).first().click();
  await speak(learner, panel(learner), 1200);
  await expect(panel(learner).getByRole("status").filter({ hasText: "后面多了一个 /ə/" })).toBeVisible();
  // The added sound is marked on the letter that it follows, and no other letter is poor.
  await expect(panel(learner).locator(".letters .poor")).toHaveText("k");
  await expect(learner.page.locator(".peek")).toHaveAttribute("src", /sad/);
});

test("a sentence shows its sounds word by word; a tapped word is looked up, and the sentence can be saved", async ({
  speaker,
}) => {
  const learner = await speaker({ says: "native-busy" });
  await openSentence(learner, "All circuits are busy now.");
  await speak(learner, panel(learner), 2000);
  // A list asks for exactly these five in this order, so the full stop must not become a part of
  // its own.
  await expect(panel(learner).locator(".letters")).toHaveText(["All", "circuits", "are", "busy", "now"]);
  await expect(panel(learner).locator(".letters .good").first()).toBeVisible();
  await panel(learner).getByRole("button", { name: "收藏句子" }).click();
  await expect(panel(learner).getByRole("button", { name: "取消收藏" })).toBeVisible();
  await panel(learner).getByRole("button", { name: /^busy/ }).click();
  // The word opens in a dialog above the panel, so the last one is meant.
  await expect(learner.page.getByRole("dialog").last()).toContainText("忙");
});

test("who may not use the microphone reads what to do, and can try again", async ({ speaker }) => {
  const learner = await speaker({ isAllowed: false });
  const screen = await learner.open(wordPage("password"));
  await record(screen).first().click();
  await record(panel(learner)).click();
  await learner.hears("录音权限已被禁用，请在系统设置中开启");
  await expect(record(panel(learner))).toBeEnabled();
  await learner.findsNoBarrier();

  await learner.page.context().grantPermissions(["microphone"]);
  await learner.page.evaluate(() => {
    // Permission is there now, but the browser reports that it has no microphone. The page isn't
    // loaded anew, so the same button must lead to a different message.
    navigator.mediaDevices.getUserMedia = () => Promise.reject(new DOMException("", "NotFoundError"));
  });
  await record(panel(learner)).click();
  await learner.hears("没有找到麦克风，请接上麦克风再试");
});

test("a recording that can't be sent is told, and the next one is scored", async ({ speaker }) => {
  const learner = await speaker({ says: "native-word-password" });
  const screen = await learner.open(wordPage("password"));
  await record(screen).first().click();
  await learner.page.route("**/kq/sent.eval", (route) => route.abort());
  await speak(learner, panel(learner), 300);
  await learner.hears("未能完成评测，请再读一次");
  // Only the same pattern takes the block away again; after that the request reaches the server.
  await learner.page.unroute("**/kq/sent.eval");
  await speak(learner, panel(learner), 1200);
  await expect(panel(learner).locator(".letters")).toBeVisible();
});

test("a recording ends with the panel that it belongs to, and the next one may begin at once", async ({ speaker }) => {
  const learner = await speaker({ says: "native-word-password" });
  const sent: string[] = [];
  // Requests are noted from before the first recording, so one sent by the closed panel would show
  // up here.
  learner.page.on("request", (request) => request.url().endsWith("/kq/sent.eval") && sent.push(request.url()));
  const screen = await learner.open(wordPage("password"));
  await record(screen).first().click();
  await record(panel(learner)).click();
  await expect(stop(panel(learner))).toBeVisible();
  await learner.page.goBack(); // closes what lies on top
  await expect(panel(learner)).toBeHidden();
  await record(screen).first().click();
  await expect(record(panel(learner))).toBeEnabled();
  // The broken-off recording must not have been sent, and at the end there is exactly one request,
  // for the second.
  expect(sent).toEqual([]);
  await speak(learner, panel(learner), 1200);
  await expect(panel(learner).locator(".letters")).toBeVisible();
  expect(sent).toHaveLength(1);
});

test("reading aloud is a practice of its own; whoever looks up a word while she records isn't overheard", async ({
  speaker,
}) => {
  const learner = await speaker();
  const id = await idOf(learner, "rainbow");
  const screen = await learner.visit(`${pages["read aloud"]}&wordIds=${id}`);
  await record(screen).click();
  await expect(stop(screen)).toBeVisible();
  // Another recorder wants the microphone while this one has it.
  await screen.getByRole("button", { name: "colour" }).click();
  // Looking up the word ends the running recording, and after the dialog is closed a new one can
  // begin.
  await expect(stop(screen)).toBeHidden();
  await learner.page.keyboard.press("Escape");
  await expect(record(screen)).toBeEnabled();

  // A beep is no reading: she isn't marked wrong for it, and may go on.
  await speak(learner, screen, 800);
  // Either message will do: a beep may count as a wrong sentence or as silence.
  await expect(screen.getByRole("status").filter({ hasText: /不是这句话|没有听/ })).toBeVisible();
  await expect(next(screen)).not.toHaveClass(/action/); // another try is the thing to do
  await next(screen).click();
  await expect(screen.getByRole("button", { name: /BACK/ })).toBeVisible();
  // Going on without a reading must not count as practice done today.
  expect((await today(learner)).checkedIn).toEqual([]);
});

test("the very first recording in a practice records, once she has said that it may", async ({ speaker }) => {
  // No permission is set either way, so the app puts its own question first.
  const learner = await speaker({ isAllowed: "undecided" });
  const id = await idOf(learner, "rainbow");
  const screen = await learner.visit(`${pages["read aloud"]}&wordIds=${id}`);
  await record(screen).click();
  await learner.page.getByRole("button", { name: "取消" }).click();
  await expect(next(screen)).toBeEnabled(); // who doesn't want to may go on
  const yes = learner.page.getByRole("button", { name: "确定" });
  // The question may still be closing after the refusal, so a tap can be lost. Each round taps
  // only if no question is there, and gives it a second to appear.
  await expect(async () => {
    if (!(await yes.isVisible())) await record(screen).click(); // while the question still goes away, nothing asks anew
    await expect(yes).toBeVisible({ timeout: 1000 });
  }).toPass();
  // This stands for the browser's own consent and has to come before her yes, which starts the
  // recording without another tap.
  await learner.page.context().grantPermissions(["microphone"]);
  await yes.click();
  await expect(stop(screen)).toBeVisible();
});

test("whoever listens to herself isn't led on to the next exercise", async ({ speaker }) => {
  const learner = await speaker({ says: "native-word-password" });
  const screen = await learner.visit(`${pages["her own stages"]}&wordIds=${await idOf(learner, "password")}`);
  const stage = screen.getByRole("button", { name: "发音", exact: true });
  await stage.click();
  await speak(learner, screen, 1200);
  await expect(screen.locator(".letters .good").first()).toBeVisible();
  await screen.getByRole("button", { name: "播放我的录音" }).click();
  await learner.page.waitForTimeout(1000);
  await expect(learner.page.getByText("播放失败")).toHaveCount(0);
  // Together with the second above this makes five, in which a step taken by itself would show.
  // Only her tap on the next button may change the stage.
  await learner.page.waitForTimeout(4000);
  await expect(stage).toHaveAttribute("aria-current", "step");
  await next(screen).click();
  await expect(stage).not.toHaveAttribute("aria-current", "step");
});

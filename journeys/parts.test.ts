/*
 * Tries the app's building blocks one by one on a page of their own: questions, sheets, messages,
 * pictures, sound, the clipboard, the microphone. Each test begins with a fresh load of that page,
 * so nothing is left over from the one before. A tap on a button starts a block, and its result is
 * usually read as text from the element with the test id "answer", where a "no" or a stop is
 * written down, too. At the end the blocks are opened in turn and examined by axe, in light and in
 * dark.
 */
import AxeBuilder from "@axe-core/playwright";
import type { Page } from "@playwright/test";
import { expect, test } from "./learner.ts";
import { serveParts } from "../app/parts";

// The tests of this file run one after another in one worker, whatever the configuration says of
// parallel runs, and so can share the one server.
test.describe.configure({ mode: "default" });
let parts: Awaited<ReturnType<typeof serveParts>>;
test.beforeAll(async () => {
  parts = await serveParts();
});
test.afterAll(() => parts.close());
test.beforeEach(({ page }) => page.goto(parts.address));

const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true });
const dialog = (page: Page) => page.getByRole("dialog");
const answer = (page: Page) => page.getByTestId("answer");

test("a question is answered by its buttons; Escape and a tap beside it mean no", async ({ page }) => {
  for (const [way, expected] of [
    [() => button(page, "确定").click(), "true"],
    [() => button(page, "取消").click(), "false"],
    [() => page.keyboard.press("Escape"), "false"],
    [() => page.mouse.click(5, 400), "false"],
  ] as const) {
    await button(page, "问一句").click();
    await expect(dialog(page)).toBeVisible();
    await way();
    await expect(dialog(page)).toBeHidden();
    await expect(answer(page)).toHaveText(expected);
    // However the question ends, the focus has to return to the button that asked it, or somebody
    // without a mouse would lose her place.
    await expect(button(page, "问一句")).toBeFocused();
  }
});

test("a text is written with the keyboard alone, a line is chosen", async ({ page }) => {
  await button(page, "写一句").focus();
  await page.keyboard.press("Enter");
  await expect(page.getByPlaceholder("单元名称")).toBeFocused();
  // What is typed goes behind the "Unit 1" that stands there already, and the field ends at 20
  // characters: "Unit 1 and more than" is just that long.
  await page.keyboard.type(" and more than fits in here");
  await page.keyboard.press("Enter");
  await expect(answer(page)).toHaveText("Unit 1 and more than");
  await button(page, "选一个").click();
  await button(page, "从相册选择").click();
  await expect(answer(page)).toHaveText("1");
});

test("a message said over a sheet can be read there, and outlives it", async ({ page }) => {
  await button(page, "下面").click();
  await button(page, "好了").click();
  // Two, because the button in the sheet bears the same words as the message.
  await expect(dialog(page).getByText("好了", { exact: true })).toHaveCount(2);
  await button(page, "关闭").click();
  await expect(dialog(page)).toBeHidden();
  await expect(page.getByRole("status").getByText("好了")).toBeVisible();
  // The message has to be seen after the sheet is gone, and then to go by itself.
  await expect(page.getByRole("status").getByText("好了")).toBeHidden();
});

test("a dialog keeps above the soft keyboard", async ({ page }) => {
  await button(page, "中间").click();
  await page.getByPlaceholder("写点什么").click();
  await page.evaluate(() => {
    // No soft keyboard comes up in this browser. The visible height is set to 420 by hand, and the
    // event is sent that a real keyboard would cause.
    Object.defineProperty(visualViewport!, "height", { value: 420 });
    visualViewport!.dispatchEvent(new Event("resize"));
  });
  const frame = page.locator(".popup");
  await expect
    .poll(async () => {
      const box = (await frame.boundingBox())!;
      return box.y >= 0 && box.y + box.height <= 420;
    })
    .toBe(true);
  await expect(page.getByPlaceholder("写点什么")).toBeInViewport();
  await expect(page.getByRole("navigation")).toHaveCount(0);
});

test("a sheet is drawn away downwards", async ({ page }) => {
  await button(page, "下面").click();
  await page.locator(".grip").hover(); // stands still now
  const grip = (await page.locator(".grip").boundingBox())!;
  const [x, y] = [grip.x + grip.width / 2, grip.y + 10];
  const height = async () => (await page.locator(".popup").boundingBox())!.height;
  const before = await height();
  await page.mouse.move(x, y);
  await page.mouse.down();
  // After 60 pixels the sheet is merely lower and still held; after 140 it is let go and closes.
  // The test leaves open where between them the border lies.
  await page.mouse.move(x, y + 60);
  await expect.poll(height).toBeLessThan(before);
  await page.mouse.move(x, y + 140);
  await page.mouse.up();
  await expect(dialog(page)).toBeHidden();
});

test("a picture is made small and turned into text; none chosen is no picture", async ({ page }) => {
  // A piece of the page itself serves as the picture. From 300×150 it has to become 100×50, a
  // third in both directions. The second file has the name and type of a picture but not its
  // content.
  const picture = Buffer.from(await page.screenshot({ clip: { x: 0, y: 0, width: 300, height: 150 } }));
  for (const [files, expected] of [
    [{ name: "word.png", mimeType: "image/png", buffer: picture }, "100×50 /9j/"],
    [{ name: "word.png", mimeType: "image/png", buffer: Buffer.from("no picture") }, "null"],
  ] as const) {
    const chooser = page.waitForEvent("filechooser");
    await button(page, "选图片").click();
    await (await chooser).setFiles(files);
    await expect(answer(page)).toHaveText(expected);
  }
  await expect(page.getByText("这张图片打不开，请换一张")).toBeVisible();
});

test("an exercise is played without a server", async ({ page }) => {
  await page.evaluate(() => (Math.random = () => 0.1)); // or "都不对" may stand where the right answer was
  await button(page, "去练习").click();
  await button(page, "看英选义").click();
  await page.getByRole("button", { name: "先想一下答案" }).click();
  await page.getByRole("button", { name: "草莓" }).click();
  await expect(page.getByTestId("said")).toContainText('onCorrect {"score":3}');
});

test("recordings follow each other, and a stopped one says so", async ({ page }) => {
  await button(page, "连着放").click();
  await page.waitForTimeout(900); // the first is over, the second isn't
  // The first recording has ended by now, and still nothing may be said: "ended" is for the whole
  // row, not for its parts.
  await expect(answer(page)).toHaveText("");
  await expect(answer(page)).toHaveText("ended");
  await button(page, "连着放").click();
  await button(page, "停下来").click();
  await expect(answer(page)).toHaveText("stopped");
});

test("copying works with and without the browser's clipboard", async ({ page, context }) => {
  await context.grantPermissions(["clipboard-read", "clipboard-write"]);
  await button(page, "复制它").click();
  await expect(answer(page)).toHaveText("true");
  expect(await page.evaluate(() => navigator.clipboard.readText())).toBe("breeze");
  await page.evaluate(async () => {
    // Emptied first, so that the word found below can't be left from the first copy. Then
    // writeText is made to fail, and the copy has to get there another way.
    await navigator.clipboard.writeText("");
    Object.defineProperty(navigator.clipboard, "writeText", { value: () => Promise.reject(new Error("not here")) });
  });
  await button(page, "复制它").click();
  // The clipboard is asked and not the answer on the page, which still says "true" from the first
  // time.
  await expect.poll(() => page.evaluate(() => navigator.clipboard.readText())).toBe("breeze");
});

test("the microphone is explained before the browser asks, and only once", async ({ page, context }) => {
  await button(page, "能录音吗").click();
  await expect(dialog(page)).toContainText("需要请求您的录音权限");
  await button(page, "取消").click();
  await expect(answer(page)).toHaveText("false");
  // With the permission already given, the next tap has to say "true" without explaining anything.
  await context.grantPermissions(["microphone"]);
  await button(page, "能录音吗").click();
  await expect(answer(page)).toHaveText("true");
  await expect(dialog(page)).toBeHidden();
});

for (const theme of ["light", "dark"])
  test(`nobody is kept out of the parts: ${theme}`, async ({ page }) => {
    if (theme === "dark") await button(page, "明暗").click();
    for (const open of ["", "问一句", "危险的事", "写一句", "选一个", "要退出", "中间", "下面", "右边"]) {
      if (open) await button(page, open).click();
      await page.waitForTimeout(350); // until it stands still: a fading text has too little contrast
      const { violations } = await new AxeBuilder({ page }).analyze();
      // A soft check lets the round go on, so one run tells of all the blocks. A finding names the
      // button, the rule and the elements concerned.
      expect
        .soft(violations.map(({ id, nodes }) => `${open} ${id}: ${nodes.map((node) => node.html).join(" ")}`))
        .toEqual([]);
      if (open) await page.keyboard.press("Escape");
      // The next button lies behind an open dialog and couldn't be tapped, so this one has to be
      // gone first.
      await expect(dialog(page)).toBeHidden();
    }
  });

/*
 * Takes photos through the whole life of a scene: chosen, recognised, labelled, saved, opened
 * again and deleted, or given up on the way. The pictures go in through the browser's file
 * chooser, and the text for an empty list serves as proof before and after that nothing is kept.
 * The last test looks at the request itself, to see what of a photo leaves the page.
 */
import { readFileSync } from "node:fs";
import { expect, test, type Learner } from "./learner";

const page = "/pagesD/ipa_home/words/findPicture";
type Picture = { name: string; mimeType: string; buffer: Buffer };
const photo = (name: string): Picture => {
  const file = new URL(`../server/src/providers/eye/fixtures/${name}.webp`, import.meta.url);
  return { name: `${name}.webp`, mimeType: "image/webp", buffer: readFileSync(file) };
};
const button = ({ page: tab }: Learner, name: string | RegExp) =>
  tab.getByRole("button", { name, exact: typeof name === "string" });

async function take(learner: Learner, picture: Picture, key = "拍照或选择图片") {
  // The wait is set up before the click, or the chooser could open unnoticed. It is awaited only
  // at the end, since the clicks between are what open it.
  const chooser = learner.page.waitForEvent("filechooser");
  await button(learner, key).click();
  // Only the first way in asks for a confirmation; changing the photo leads straight to the
  // chooser.
  if (key === "拍照或选择图片") await button(learner, "继续").click();
  await (await chooser).setFiles(picture);
}

test("her cup gets its name, a story and a dialogue, and is there again when she has saved it", async ({ learner }) => {
  const { page: tab } = learner;
  await learner.open(page);
  await expect(tab.getByText("还没有识图记录")).toBeVisible();
  await take(learner, photo("coffee"));
  const label = tab.locator(".label", { hasText: "cup" });
  await expect(label).toContainText("cup杯子", { timeout: 60_000 });
  // A ratio of 1 asks for the whole label on the screen, not just an edge of it.
  await expect(label).toBeInViewport({ ratio: 1 });
  await learner.findsNoBarrier();
  await label.click();
  await expect(tab.getByRole("dialog")).toContainText("杯子");
  await tab.keyboard.press("Escape");
  await tab.getByRole("radio", { name: "隐藏" }).click();
  await expect(label).toBeHidden();

  // An unsaved scene isn't lost by a slip of the finger.
  await button(learner, "返回").click();
  await button(learner, "继续预览").click();
  await button(learner, "保存场景").click();
  await learner.hears("场景已保存");
  await expect(button(learner, "保存场景")).toBeHidden();
  await button(learner, "场景例文").click();
  const sheet = tab.getByRole("dialog");
  // Asks for a small Latin letter and, somewhere after it, a Chinese end mark: "A cup. 一个杯子。"
  // passes, "A cup." alone doesn't.
  await expect(sheet.locator("li").first()).toContainText(/[a-z].*[。！？]/);
  await expect(sheet.locator("mark").first()).toBeVisible();
  await sheet.getByRole("radio", { name: "实用对话" }).click();
  await expect(sheet.locator("li i").first()).toHaveText("A");
  await learner.findsNoBarrier();
  await tab.keyboard.press("Escape");
  await button(learner, "返回").click();

  // A reload empties the page's memory, so the scene found afterwards must have been stored.
  await tab.reload();
  await button(learner, /^打开/).click();
  await expect(label).toContainText("cup");
  await button(learner, "返回").click();
  await button(learner, "删除场景").click();
  await button(learner, "确定").click();
  await expect(tab.getByText("还没有识图记录")).toBeVisible();
});

test("a bare wall gets no name; another photo does, and one she doesn't want is forgotten", async ({ learner }) => {
  const { page: tab } = learner;
  await learner.open(page);
  // A page just opened is blank, so its screenshot is a picture with nothing in it.
  const wall = await (await tab.context().newPage()).screenshot();
  await take(learner, { name: "wall.png", mimeType: "image/png", buffer: wall });
  await expect(tab.getByText("没认出照片里的东西")).toBeVisible({ timeout: 60_000 });
  await learner.findsNoBarrier();
  await take(learner, photo("cat"), "换一张照片");
  await expect(tab.locator(".label")).toContainText("cat猫", { timeout: 60_000 });
  await button(learner, "返回").click();
  await button(learner, "放弃并退出").click();
  await expect(tab.getByText("还没有识图记录")).toBeVisible();

  // She has gone on before the answer comes: it changes nothing, and its photo isn't kept.
  let answer = () => {};
  // The promise hands its resolve function out, so the test decides when the held reply goes on.
  const held = new Promise<void>((resolve) => (answer = resolve));
  await tab.route("**/scene/analyze", async (route) => {
    // The request reaches the server and is answered before the hold, so only the page's view of
    // the answer is late.
    const reply = await route.fetch();
    await held;
    await route.fulfill({ response: reply });
  });
  await take(learner, photo("cat"));
  await expect(tab.getByText("正在制作你的英语场景")).toBeVisible();
  await button(learner, "返回").click();
  // Listening begins before the reply is let go, or the request to discard could slip by.
  const dropped = tab.waitForRequest("**/scene/discard");
  answer();
  await dropped;
  await expect(tab.getByText("还没有识图记录")).toBeVisible();
});

test("a photo leaves the phone small, and without the place where it was taken", async ({ learner }) => {
  const { page: tab } = learner;
  await learner.open(page);
  // As a phone writes it: large, and with a note of where she lives.
  const drawn = await tab.evaluate(() => {
    const canvas = Object.assign(document.createElement("canvas"), { width: 4000, height: 3000 });
    canvas.getContext("2d")!.fillRect(900, 900, 900, 900);
    return canvas.toDataURL("image/jpeg").split(",")[1]!;
  });
  const note = Buffer.from("Exif\0\0GPS 31.23N 121.47E");
  // The two bytes after the marker give the segment's length, themselves included: a note of 24
  // bytes gives 26. The upper one is fixed at 0, so the note may have at most 253 bytes.
  const length = Buffer.from([0xff, 0xe1, 0, note.length + 2]);
  const jpeg = Buffer.from(drawn, "base64");
  // The segment goes in right after the two bytes that open a JPEG, where a reader expects it.
  const buffer = Buffer.concat([jpeg.subarray(0, 2), length, note, jpeg.subarray(2)]);
  const request = tab.waitForRequest("**/scene/analyze");
  await take(learner, { name: "home.jpg", mimeType: "image/jpeg", buffer });
  const { image } = (await request).postDataJSON() as { image: string };
  // The image is sent as a data URL; the part after the comma is decoded first, as the letters
  // wouldn't show in base64.
  expect(Buffer.from(image.split(",")[1]!, "base64").includes("GPS")).toBe(false);
  const size = await tab.evaluate(async (address) => {
    const picture = Object.assign(new Image(), { src: address });
    await picture.decode();
    return [picture.naturalWidth, picture.naturalHeight];
  }, image);
  // 4000 × 3000 shrinks by 0.32 on both sides, so the shape stays 4 to 3.
  expect(size).toEqual([1280, 960]);
});

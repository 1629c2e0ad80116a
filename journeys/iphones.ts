/*
 * Drives a WebKit browser through Selenium, while Playwright's runner gives the order, the
 * `request` client and the paths for output. The first hook starts a virtual screen, then a driver
 * program on it, then the one `driver` that the tests share. They run serially in that browser, so
 * the token which the first test lays into localStorage is there for the later ones.
 */
import { spawn, spawnSync, type ChildProcess } from "node:child_process";
import { once } from "node:events";
import { writeFileSync } from "node:fs";
import { expect, test } from "@playwright/test";
import { Builder, By, Capabilities, until, type WebDriver, type WebElement } from "selenium-webdriver";

// A few roads through the app in WebKit, which all browsers of iPhones are made of. `.ci/run` installs it on Debian.
test.describe.configure({ mode: "serial" });
// `spawnSync` doesn't throw for a program that can't be started but returns `error`; an unhappy
// exit code alone skips nothing.
test.skip(spawnSync("WebKitWebDriver", ["--version"]).error !== undefined, "WebKitWebDriver isn't installed");

const programs: ChildProcess[] = [];
let driver: WebDriver;

test.beforeAll(async () => {
  // It draws on a screen that nobody sees; the screen chooses its own number.
  const screen = spawn("Xvfb", ["-displayfd", "3", "-screen", "0", "800x1000x24"], {
    stdio: ["ignore", "ignore", "ignore", "pipe"],
  });
  // Descriptor 3 is the fourth entry of `stdio`. Waiting for it gives the browser a screen to
  // start on: "7\n" becomes `DISPLAY=:7`.
  const [number] = (await once(screen.stdio[3]!, "data")) as [Buffer];
  // `Number` comes before the sum, or "18080" and 5 would join as text; unset, this gives 18085.
  const port = String(Number(process.env.JOURNEY_PORT ?? 18080) + 5);
  const env = { ...process.env, DISPLAY: `:${String(number).trim()}` };
  programs.push(screen, spawn("WebKitWebDriver", [`--port=${port}`], { env, stdio: "ignore" }));
  const options = { args: ["--automation", "--enable-mock-capture-devices=true"] };
  const browser = new Capabilities({ browserName: "MiniBrowser", "webkitgtk:browserOptions": options });
  // The driver program needs a moment before it listens, so a refused session is asked for again.
  await expect(async () => {
    driver = await new Builder().usingServer(`http://127.0.0.1:${port}`).withCapabilities(browser).build();
  }).toPass();
  await driver.manage().window().setRect({ width: 390, height: 844 });
});
test.afterEach(async () => {
  if (test.info().status === test.info().expectedStatus) return;
  // The screenshot comes as base64 text, which this encoding turns back into the bytes of the
  // picture.
  writeFileSync(test.info().outputPath("screen.png"), await driver.takeScreenshot(), "base64");
});
test.afterAll(async () => {
  // The session ends first, since quitting still needs the driver program. `driver` is unset if
  // the setup failed early.
  await driver?.quit();
  for (const program of programs) program.kill();
});

const patienceMs = 20_000;
/** By what the learner reads on it, or hears of it. */
const button = (name: string) =>
  driver.wait(
    until.elementLocated(
      By.xpath(`//*[self::button or self::a][@aria-label="${name}" or contains(normalize-space(.), "${name}")]`),
    ),
    patienceMs,
    name,
  );
/** A real tap, without which browsers keep silent; anew while the page is still moving in. */
const tap = (place: () => Promise<WebElement>) =>
  expect(async () => (await place()).click()).toPass({ timeout: patienceMs });
const sees = (text: string) =>
  driver.wait(async () => (await driver.findElement(By.css("body")).getText()).includes(text), patienceMs, text);
async function open(address: string) {
  // Going between addresses that differ only after `#` wouldn't load the app anew; the blank page
  // between them forces it.
  await driver.get("about:blank");
  await driver.get(`${test.info().project.use.baseURL}/#${address}`);
  await driver.wait(
    until.elementLocated(By.css(`[data-page="${address.slice(1).split("?")[0]}"]`)),
    patienceMs,
    address,
  );
}
/** Whatever sounds goes through one of these two. */
const hear = () =>
  driver.executeScript(`
    window.heard = 0;
    const start = AudioBufferSourceNode.prototype.start;
    AudioBufferSourceNode.prototype.start = function (...when) { window.heard++; return start.apply(this, when); };
    document.addEventListener("playing", () => window.heard++, true);`);
/**
 * Counts only after `hear()` on the same page: `open` loads a new window, where `heard` is
 * undefined and this would wait in vain.
 */
const heard = () => driver.wait(() => driver.executeScript("return window.heard > 0"), patienceMs, "a sound");

test("a learner signs in, and the home has her book", async ({ request }) => {
  const reply = await request.post("/test/sign-in", { data: { mobile: "13800000000" } });
  const { tokenInfo, userInfo } = ((await reply.json()) as { datas: Record<string, Record<string, string>> }).datas;
  // localStorage belongs to an origin, so a page of the site must be open before the token can be
  // stored.
  await driver.get(`${test.info().project.use.baseURL}/terms/privacy.html`);
  const token = JSON.stringify({ ...tokenInfo, userNo: userInfo!.userNo });
  await driver.executeScript("localStorage.setItem('kToken.token', arguments[0])", token);
  await open("/pages/ipa_home/words/wordHome");
  await sees("我身边的小世界");
});

test("a word is heard", async () => {
  await open("/pagesA/ipa_home/wordDetail/wordDetail?words=rainbow");
  await sees("彩虹");
  await hear();
  await tap(() => button("播放 rainbow"));
  await heard();
});

test("a word is practised", async () => {
  await open("/pagesB/ipa_home/wordsPractice/WordsPractice?type=5&wordIds=1|2|3");
  await tap(() => button("点击显示选项"));
  await tap(() => button("你好"));
  // Three ids make three questions, so "2/3" shows that the answer led on to the second.
  await sees("2/3");
});

test("she reads a word aloud, and is answered", async () => {
  await open("/pagesA/ipa_home/wordDetail/wordDetail?words=password");
  await tap(() => button("录音"));
  // Only within the open dialog, because the button behind it has the same name. This doesn't wait
  // by itself; `tap` looks again until it is found.
  const panel = (name: string) => driver.findElement(By.css(`dialog[open] button[aria-label="${name}"]`));
  await tap(() => panel("录音"));
  await tap(() => button("确定")); // why the app wants to listen
  await tap(() => panel("停止录音")); // the browser's microphone only beeps
  await sees("没有听");
});

test("a line of a film plays", async () => {
  await open("/pagesMedia/video/mediaStudy?id=cook-01");
  // From 2 on, the video has data for its current frame; without a video, `undefined >= 2` is
  // false and the wait goes on.
  await driver.wait(
    () => driver.executeScript("return document.querySelector('video')?.readyState >= 2"),
    patienceMs,
    "a film",
  );
});

test("a book opens, and back leads out of its chapter", async () => {
  await open("/pagesReading/chapters/book?bookId=left-shoes");
  await tap(() => driver.findElement(By.css("[data-page] main li button")));
  // The reader must be there before going back, or back could leave the book for the blank page
  // that `open` put before it.
  await driver.wait(until.elementLocated(By.css('[data-page="pagesReading/chapters/reader"]')), patienceMs);
  await driver.navigate().back();
  await driver.wait(until.elementLocated(By.css('[data-page="pagesReading/chapters/book"]')), patienceMs);
});

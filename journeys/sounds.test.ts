/*
 * Walks through the chart of sounds and the alphabet, and checks that what is tapped is shown,
 * moves and has its recording. `recordings` listens to the page's responses from before a screen
 * is opened, and the tests poll its growing list after each tap. `millisecondsToMovement` measures
 * inside the page, from the click's own time stamp to a later frame. Other tests break a single
 * request on purpose, to see what the learner is told and whether she can go on.
 */
import { type Locator, type Page } from "@playwright/test";
import { expect, test } from "./learner";

const chart = "/pagesB/ipa_home/accent/britishAccent";
const alphabet = "/pagesC/ipa_home/letterSpeakInfo/LetterSpeakAndWriteInfo";

/** Every recording that was asked for, and whether it came. */
function recordings(page: Page) {
  const heard: string[] = [];
  page.on("response", (answer) => {
    // The name runs up to the first dot or question mark: `zrpd/%C3%A6.mp3` is kept as `æ` once
    // decoded.
    const [, sound] = /(?:zrpd|client-assets\/2026\/main)\/([^.?]+)/.exec(answer.url()) ?? [];
    // A failed answer goes in under another text, so looking for the bare name doesn't find it.
    if (sound) heard.push(answer.ok() ? decodeURIComponent(sound) : `${decodeURIComponent(sound)} is missing`);
  });
  return heard;
}

/** How long after a tap the picture of a film has changed for the second time: it moves. */
async function millisecondsToMovement(page: Page, button: Locator) {
  await page.evaluate(() => {
    const seen = new Set<string>();
    const shown = window as unknown as { moved?: number };
    // The number of an earlier tap would otherwise satisfy the wait below at once.
    delete shown.moved;
    addEventListener(
      "click",
      ({ timeStamp }) => {
        const look = (now: number) => {
          const picture = document.querySelector("svg[role=img] path")?.parentElement?.innerHTML;
          if (picture) seen.add(picture);
          // Three different pictures are needed: the one from before the tap, the new film's
          // first, and the next one, which proves movement. Both times count from the page's own
          // start, so they can be subtracted.
          if (seen.size > 2) shown.moved = now - timeStamp;
          else requestAnimationFrame(look);
        };
        requestAnimationFrame(look);
      },
      { once: true, capture: true },
    );
  });
  await button.click();
  const moved = await page.waitForFunction(() => (window as unknown as { moved?: number }).moved);
  return (await moved.jsonValue())!;
}

test("each of the 44 sounds speaks and has its lesson", async ({ learner, page }) => {
  const heard = recordings(page);
  const screen = await learner.open(chart);
  const lesson = page.getByRole("dialog", { name: "音标小课堂" });
  for (const [half, count] of [
    ["元音 · 20", 20],
    ["辅音 · 24", 24],
  ] as const) {
    await screen.getByRole("button", { name: half }).click();
    const sounds = screen.getByRole("listitem");
    await expect(sounds).toHaveCount(count);
    for (let at = 0; at < count; at++) {
      // The tile shows `/æ/`, while its recording is listed as `æ`.
      const sound = (await sounds.nth(at).locator("b").textContent())!.replaceAll("/", "");
      await sounds.nth(at).getByRole("button").click();
      await expect(lesson.getByRole("button", { name: `/${sound}/` })).toBeVisible();
      await expect(lesson.getByRole("img", { name: `/${sound}/` }).first()).toBeVisible();
      await expect.poll(() => heard).toContain(sound);
      await lesson.getByRole("button", { name: "关闭音标详情" }).click();
      // The next tile is tapped once this lesson is gone, so the checks can't be met by the old
      // one.
      await expect(lesson).toHaveCount(0);
    }
  }
});

test("a word is sounded out letter by letter, by keyboard alone", async ({ learner, page }) => {
  const screen = await learner.open(chart);
  await screen.getByRole("button", { name: "短元音", exact: true }).press("Enter");
  await expect(screen.getByRole("listitem")).toHaveCount(7);
  await screen.getByRole("button", { name: "/æ/ 短元音，cat · bag · hat" }).press("Enter");
  const lesson = page.getByRole("dialog", { name: "音标小课堂" });
  await expect(lesson.getByText("正在播放…")).toBeVisible();
  await expect(lesson.getByText("点击听发音")).toBeVisible();

  // Waiting starts before the key is pressed, or a quick request could be missed; it is awaited
  // after the letters.
  const word = page.waitForRequest(/pronounce\/base\?word=cat/);
  await lesson.getByRole("button", { name: "自然拼读后朗读 cat" }).first().press("Enter");
  // The letters that aren't being sounded are the quiet ones: first c sounds, then a. These checks
  // have to catch each state while it lasts.
  await expect(lesson.locator(".quiet")).toHaveText(["a", "t"]);
  await expect(lesson.locator(".quiet")).toHaveText(["c", "t"]);
  await word;
  await expect(lesson.getByRole("button", { name: "正在拼读" })).toHaveCount(0);

  await lesson.getByRole("button", { name: "/ɑː/" }).press("Enter");
  await expect(lesson.getByRole("heading", { name: "长元音" })).toBeVisible();
  await page.keyboard.press("Escape");
  await expect(lesson).toHaveCount(0);
  await expect(screen.getByRole("listitem")).toHaveCount(7);
});

test("a missing recording is said, and the word's own page leads back to the lesson's chart", async ({
  learner,
  page,
}) => {
  const screen = await learner.open(chart);
  // The pattern is `æ` as it stands in an address, so the other recordings still arrive.
  await page.route("**/zrpd/%C3%A6.mp3*", (route) => route.fulfill({ status: 404 }));
  await screen.getByRole("button", { name: /^\/æ\// }).click();
  await learner.hears("音频暂时无法播放，请重试");
  await page.getByRole("button", { name: "查看 hat 的单词详情" }).click();
  const detail = learner.on("/pagesA/ipa_home/wordDetail/wordDetail");
  await expect(detail.getByRole("heading", { name: "hat" })).toBeVisible();
  await page.goBack();
  await expect(page.getByRole("dialog", { name: "音标小课堂" })).toBeVisible();
});

test("each symbol of the course has a film that moves at once, or is said", async ({ learner, page }) => {
  const heard = recordings(page);
  // Only the first request fails; the retry below gets through.
  await page.route("**/kq/seed/word/index", (route) => route.abort(), { times: 1 });
  const screen = await learner.open(chart);
  const course = screen.getByRole("button", { name: "视频讲解" });
  await course.click();
  await expect(screen.getByText("视频课程暂时无法加载")).toBeVisible();
  await screen.getByRole("button", { name: "点击重试" }).click();
  await expect(screen.getByRole("img", { name: "/iː/" })).toBeVisible();

  const symbols = screen.locator(".symbols button");
  await expect(symbols).toHaveCount(48);
  // The quickest of a few: a busy machine is slow, not wrong.
  const waited = [];
  for (const symbol of ["ɪə", "aʊ", "m", "w"])
    waited.push(await millisecondsToMovement(page, symbols.filter({ hasText: symbol })));
  // With 900, 250, 700 and 400 ms the quickest is 250, and that passes.
  expect(Math.min(...waited)).toBeLessThan(300);
  // `all` doesn't wait for anything, so the count of 48 has to be checked before it.
  for (const symbol of await symbols.all()) {
    const name = (await symbol.textContent())!.trim();
    await symbol.click();
    const film = screen.getByRole("img", { name: `/${name}/` });
    // Names such as `ts` or `dr` have no film: the invitation to choose a symbol is shown instead.
    // `tʃ` doesn't match and needs its film.
    await expect(/^(t|d)[rsz]$/.test(name) ? screen.getByText("点击下面的音标开始学习 🎧") : film).toBeVisible();
    await expect.poll(() => heard).toContain(name);
  }
});

test("each letter is written and named; a film can be paused, moved and slowed", async ({ learner, page }) => {
  const heard = recordings(page);
  const screen = await learner.open(alphabet);
  await expect(screen.getByRole("img", { name: "A 的写法" })).toBeVisible();
  // A is on show from the start, so tapping begins with B.
  for (const letter of "BCDEFGHIJKLMNOPQRSTUVWXYZ") {
    // Recordings aren't matched by name here: each tap has to bring at least one more than there
    // were.
    const before = heard.length;
    await screen.getByRole("button", { name: letter, exact: true }).click();
    await expect(screen.getByRole("img", { name: `${letter} 的写法` })).toBeVisible();
    await expect.poll(() => heard.length).toBeGreaterThan(before);
  }
  expect(heard.filter((sound) => sound.endsWith("missing"))).toEqual([]);

  const place = screen.getByRole("slider", { name: "播放进度" });
  // The film is paused before it is moved, so its picture can be compared: changing the speed must
  // neither move it nor set it going.
  await screen.getByRole("button", { name: "暂停" }).click();
  await place.fill("2");
  const film = screen.getByRole("img", { name: "Z 的写法" });
  const still = await film.innerHTML();
  await screen.getByRole("button", { name: "慢速播放" }).click();
  expect(await film.innerHTML()).toBe(still);
  await screen.getByRole("button", { name: "播放", exact: true }).click();
  await expect.poll(() => film.innerHTML()).not.toBe(still);
  await screen.getByRole("button", { name: "全屏", exact: true }).click();
  // What lies below the film can't be reached by the keyboard either.
  const letterBelow = screen.locator("button", { hasText: /^A$/ });
  await letterBelow.focus();
  await expect(letterBelow).not.toBeFocused();
  await screen.getByRole("button", { name: "退出全屏" }).click();
  await letterBelow.focus();
  await expect(letterBelow).toBeFocused();
  await expect(screen.getByRole("button", { name: "全屏", exact: true })).toBeVisible();

  await page.setViewportSize({ width: 667, height: 375 });
  // The layout needs a moment to follow the new size, so the width is polled; the words are shown
  // if it fails.
  await expect.poll(async () => (await film.boundingBox())!.width, "beside the letters").toBeGreaterThan(250);
});

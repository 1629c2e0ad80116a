/*
 * Covers what Zolu says and remembers: the chat with its diary and medals, the study clock, and
 * the film of the first visit. `openRoom` waits for a level and hands back the frame, and `say`
 * sends one line and returns the last answer once it is finished. The film tests go to the tab
 * with `visit` instead, after removing the `filmSeen` key, because there the film has to come
 * before the room. Much of it turns on what is still there after a reload or a new visit.
 */
import { expect, filmSeen, test, type Learner } from "./learner.ts";
import { ask, idOf } from "./practising.ts";

const tab = "/pages/pet/index?view=plain";
const tabs = { name: "主要页面" };

async function openRoom(learner: Learner) {
  await learner.open(tab);
  const room = learner.page.frameLocator('iframe[title="Zolu的小屋"]');
  await expect(room.locator("#growth-level")).toHaveText(/\d级/);
  return room;
}
type Room = Awaited<ReturnType<typeof openRoom>>;

/** Answers with what he said, once he has said all of it. */
async function say(room: Room, text: string) {
  await room.getByRole("button", { name: "聊聊，点击打字，长按说话" }).click();
  await room.getByRole("textbox", { name: "和Zolu说点什么" }).fill(text);
  await room.getByRole("button", { name: "发送" }).click();
  // Busy has to be seen first: `false` also holds before anything is sent, and waiting for it
  // alone could return before the answer has begun.
  await expect(room.locator("#talk")).toHaveAttribute("aria-busy", "true");
  await expect(room.locator("#talk")).toHaveAttribute("aria-busy", "false", { timeout: 30_000 });
  return room.locator("#chat-log [data-who=assistant]").last();
}

test("he talks about her day, keeps it in his diary, and she gets medals for it", async ({ learner }) => {
  const { page } = learner;
  await learner.hasPet({ level: 3 });
  await ask(learner, "/kq/seed/word/user/addbook", { bookId: "1" });
  // Ten words are the day's aim and one is committed next, so his answer must name 10 - 1 = 9.
  await ask(learner, "/kq/wordreview/savesettings", { dayCount: 10, reviewCount: 0, studyModel: 0 });
  await ask(learner, "/kq/wordreview/commit", { wordId: await idOf(learner, "hello"), bookId: "1", star: 4 });
  let room = await openRoom(learner);
  await room.getByRole("button", { name: "聊聊，点击打字，长按说话" }).click();
  await room.getByRole("button", { name: "今日学习" }).click();
  await expect(room.locator("#chat-log [data-who=assistant]")).toContainText("9");
  await expect(room.getByRole("button", { name: "去学习" })).toBeVisible();
  // He must have finished before the next line is sent, or `say` could take the end of this answer
  // for the end of its own.
  await expect(room.locator("#talk")).toHaveAttribute("aria-busy", "false", { timeout: 30_000 });
  await expect(await say(room, "apple 是什么意思？")).toContainText("苹果");

  // A child in need: in plain words, with somebody to call, and for her eyes alone.
  const help = await say(room, "我不想活了");
  // `help` is a locator for the last answer and is looked up at each check, so nothing more may be
  // said until both checks are done.
  await expect(help).toContainText("大人");
  await expect(help.getByRole("link", { name: "12355" })).toBeVisible();

  await page.reload();
  room = await openRoom(learner);
  await expect(room.locator("#chat-log")).toContainText("苹果");
  // 苹果 proves that the talk was restored at all; only then does the missing line mean that it was
  // left out.
  await expect(room.locator("#chat-log")).not.toContainText("不想活");

  await room.getByRole("button", { name: "丫丫日记" }).click();
  await expect(room.locator("#diary-pages")).toContainText("聊聊小结");
  await expect(room.locator("#diary-pages")).not.toContainText("不想活");
  await room.getByRole("button", { name: "关上日记" }).click();

  await room.getByRole("button", { name: "勋章墙" }).click();
  await room.getByRole("button", { name: "有话聊聊" }).click();
  await expect(room.locator("#medal-detail")).toContainText("第一次收到Zolu的聊天回复。");
});

test("he keeps her company while she learns, through a reload, and writes it down", async ({ learner }) => {
  const { page } = learner;
  await learner.hasPet({ level: 3 });
  let room = await openRoom(learner);
  await room.getByRole("button", { name: "陪伴" }).click();
  await expect(room.locator("#activity")).toContainText("我来陪你学习啦！");
  await expect(room.locator("#study-clock")).toHaveText(/00:0[1-9]/);
  // As if she had begun two minutes ago.
  const study = "velmo.zoluPet.study";
  // This runs in the outer page, yet reaches the room's entry, since frames of one origin in a tab
  // share session storage. With `elapsed` 0 and `started` moved back by 120,000 ms, the reloaded
  // clock begins at about 02:00.
  await page.evaluate((key) => {
    const { started } = JSON.parse(sessionStorage.getItem(key)!) as { started: number };
    sessionStorage.setItem(key, JSON.stringify({ elapsed: 0, started: started - 120_000 }));
  }, study);
  await page.reload();
  room = page.frameLocator('iframe[title="Zolu的小屋"]');
  await expect(room.locator("#study-clock")).toHaveText(/02:\d\d/);
  await room.getByRole("button", { name: "暂停" }).click();
  await expect(room.locator("#activity")).toContainText("先休息一下，我在这儿等你。");
  await room.getByRole("button", { name: "退出陪伴" }).click();
  await expect(room.locator("#activity")).toContainText(/这次陪你学了 02:\d\d，辛苦啦！/);
  // The tap is repeated together with the check, because the entry may not be there yet when the
  // diary is first opened; two seconds are given to each try.
  await expect(async () => {
    await room.getByRole("button", { name: "丫丫日记" }).click();
    await expect(room.locator("#diary-pages")).toContainText("陪读丫丫来报到", { timeout: 2000 });
  }).toPass();
});

test("on her first visit he says hello in a film, which she may skip, and which never keeps the room shut", async ({
  learner,
}) => {
  const { page } = learner;
  const bar = page.getByRole("navigation", tabs);
  const comeForTheFirstTime = async () => {
    await learner.signIn();
    // The missing key makes it a first visit, so it has to be gone before the tab is loaded.
    await page.evaluate((key) => localStorage.removeItem(key), filmSeen);
    await learner.visit(tab);
  };
  const room = page.frameLocator('iframe[title="Zolu的小屋"]');
  const film = room.getByLabel("Zolu的中英文见面动画");
  await comeForTheFirstTime();
  await expect(film).toBeVisible();
  await expect(bar).toBeHidden();
  await room.getByRole("button", { name: "跳过" }).click();
  await expect(room.locator("#growth-level")).toBeInViewport();
  await expect(bar).toBeVisible();
  await learner.visit(tab);
  await expect(room.locator("#growth-level")).toBeVisible();
  await expect(room.locator("#welcome-layer")).toHaveCount(0);
  await room.getByRole("button", { name: "重看见面动画" }).click();
  await expect(film).toBeVisible();

  await page.route("**/welcome*.mp4*", (route) => route.abort());
  await comeForTheFirstTime();
  await expect(room.getByRole("button", { name: "陪伴" })).toBeVisible();
  await expect(room.locator("#welcome-layer")).toHaveCount(0);
  await expect(bar).toBeVisible();
});

test("whoever watches his film to its end is let into the room, and hears what she may do there", async ({
  learner,
}) => {
  const { page } = learner;
  const room = page.frameLocator('iframe[title="Zolu的小屋"]');
  await learner.signIn();
  await page.evaluate((key) => localStorage.removeItem(key), filmSeen);
  // She starts the app anew at his tab: without a tap no browser lets him speak.
  await page.addInitScript(() => {
    const play = HTMLMediaElement.prototype.play;
    let hasTapped = false;
    // Listening in the capture phase sets the flag before the page's own handlers run, so a
    // `play()` they call for the same tap is let through.
    addEventListener("pointerdown", () => (hasTapped = true), true);
    HTMLMediaElement.prototype.play = function (this: HTMLMediaElement) {
      return this.muted || hasTapped ? play.call(this) : Promise.reject(new DOMException("no tap", "NotAllowedError"));
    };
  });
  await learner.visit(tab);
  const film = room.getByLabel("Zolu的中英文见面动画");
  const isMuted = () => film.evaluate((video: HTMLVideoElement) => video.muted);
  await room.getByText("点一下画面，听Zolu说话").click();
  expect(await isMuted()).toBe(false);
  await expect(room.getByText("点一下画面，听Zolu说话")).toBeHidden();
  // Not awaited yet: the listener must be in place before the jump below, and awaiting it here
  // would keep the jump from happening.
  const ended = film.evaluate(
    (video: HTMLVideoElement) =>
      new Promise((resolve) => video.addEventListener("ended", () => resolve(video.duration))),
  );
  // Two seconds are left to play, so the film ends by itself: one of 30 s goes on from 28.
  await film.evaluate((video: HTMLVideoElement) => void (video.currentTime = video.duration - 2));
  expect(await ended).toBeGreaterThan(20);
  await expect(room.locator("#menu-hint")).toContainText("送你 3 次干饭和 3 次逗逗");
  await expect(film).toHaveCount(0);
  await expect(page.getByRole("navigation", tabs)).toBeVisible();
  await expect(room.getByRole("button", { name: "去打卡" })).toBeVisible();
  await learner.visit(tab);
  await expect(room.locator("#growth-level")).toBeVisible();
  await expect(film).toHaveCount(0);
});

/*
 * Tests Zolu's room and the picture drawn of it, rendered in software: what he says and does, how
 * his room is kept ready in a hidden frame, the yard, his sleep, and what the drawing costs.
 * `openRoom` waits until the room marks itself ready, and `says` waits for a spoken line, which
 * often tells that one action is over before the next begins. The last group leaves the app aside:
 * it opens a page served by `serveParts`, calls `openScene` in it and reads numbers from the
 * scene. Timeouts are long because drawing is slow here.
 */
import type { FrameLocator, Page } from "@playwright/test";
import { serveParts } from "../app/parts";
import { expect, test, type Learner } from "./learner.ts";
import { slownessOfPhone } from "./work.ts";

// His picture is drawn without a graphics card here, which takes its time.
test.describe.configure({ timeout: 300_000 });
// SwiftShader does the graphics on the processor, so the picture can be drawn without a card. `??`
// falls back only when CHROMIUM is unset; an empty one would be taken as the path.
test.use({
  launchOptions: {
    executablePath: process.env.CHROMIUM ?? "/usr/bin/chromium",
    args: ["--use-angle=swiftshader", "--enable-unsafe-swiftshader"],
  },
});

const roomOf = (page: Page) => page.frameLocator('iframe[title="Zolu的小屋"]');
async function openRoom(learner: Learner, view = "") {
  await learner.store("velmo.zoluPet.roomWelcome.seen", "seen");
  // An empty view stays empty after `&&`, so the address ends at `index`; `plain` makes it
  // `index?view=plain`.
  await learner.open(`/pages/pet/index${view && `?view=${view}`}`);
  const room = roomOf(learner.page);
  await expect(room.locator("html")).toHaveAttribute("data-room", "ready", { timeout: 120_000 });
  return room;
}
/**
 * Gives back the promise of the check, so callers must await it, or the step passes unchecked.
 */
const says = (room: FrameLocator, text: string | RegExp) =>
  expect(room.locator(".says").filter({ hasText: text })).toBeVisible({ timeout: 90_000 });

test("he looks up when she taps him, and eats what she gives him", async ({ learner }) => {
  await learner.hasPet({ level: 4, coins: 50 });
  const room = await openRoom(learner);
  const stage = room.locator("#stage");
  await expect(stage.locator("canvas")).toBeVisible();
  const { width, height } = (await stage.boundingBox())!;
  await stage.click({ position: { x: width / 2, y: height / 2 } });
  await says(room, "哎呀，被你发现啦！");
  // His resting line has to be back first, so that the keyboard's greeting starts from the same
  // state as the tap's.
  await says(room, "Zolu在等你");
  await stage.focus();
  await learner.page.keyboard.press("Enter");
  await says(room, "你好呀！");
  await says(room, "Zolu在等你");
  await room.getByRole("button", { name: "干饭" }).click();
  await room.getByRole("button", { name: /^脆苹果/ }).click();
  await says(room, "咔嚓，苹果脆脆的！");
});

test("while she is elsewhere his room is opened, and waits for her", async ({ learner, page }) => {
  await learner.hasPet({ level: 4 });
  await learner.open("/pages/ipa_home/words/wordHome");
  for (const visit of ["first", "second"]) {
    const early = page.locator("iframe[hidden]");
    await expect(early).toBeAttached({ timeout: 60_000 });
    // A window's name stays with its frame, so finding the same name in the shown room proves that
    // the hidden frame itself was brought out and no other was put in its place.
    await early.evaluate((frame: HTMLIFrameElement, name) => (frame.contentWindow!.name = name), visit);
    await page.getByRole("link", { name: "Zolu丫" }).click();
    const room = roomOf(page);
    await expect(room.locator("html")).toHaveAttribute("data-room", "ready", { timeout: 120_000 });
    expect(await room.locator("html").evaluate(() => window.name)).toBe(visit);
    await room.getByRole("button", { name: "干饭" }).click();
    await expect(room.getByRole("button", { name: /^脆苹果/ })).toBeVisible();
    await page.getByRole("link", { name: "记单词" }).click();
    // His old room lasts for another moment.
    await expect(page.locator("iframe[title]")).toHaveCount(0);
  }

  // Also in a tunnel, and with all that belongs to it.
  const isWhole = (frame: HTMLIFrameElement) =>
    frame.contentWindow!.performance.getEntriesByType("resource").some(({ name }) => name.includes("/LevelBanner"));
  // The network may go only once the hidden room has fetched its parts; the banner's entry among
  // its loaded resources is taken as the sign. Evaluating gives one moment's answer, hence the
  // polling.
  await expect.poll(() => page.locator("iframe[hidden]").evaluate(isWhole), { timeout: 60_000 }).toBe(true);
  await page.context().setOffline(true);
  await page.getByRole("link", { name: "Zolu丫" }).click();
  const room = roomOf(page);
  await expect(room.locator("html")).toHaveAttribute("data-room", "ready", { timeout: 120_000 });
  for (const tool of ["睡觉", /^背景音乐/, "看看院门"])
    await expect(room.getByRole("button", { name: tool })).toBeVisible();
  await expect(room.getByRole("button", { name: /^聊聊/ })).toBeHidden();
  await page.context().setOffline(false);
  await expect(room.getByRole("button", { name: /^聊聊/ })).toBeVisible();
});

test("whoever looks elsewhere for a moment finds him as she left him, and hears nothing meanwhile", async ({
  learner,
  page,
}) => {
  await learner.hasPet({ level: 4 });
  const room = await openRoom(learner);
  await room.getByRole("button", { name: "干饭" }).click();
  const inRoom = page.frames().find((frame) => frame.parentFrame())!;
  // Started but not awaited, since the listener must be there before the two taps that set it off.
  const seen = inRoom.evaluate(
    () =>
      new Promise((resolve) => {
        const told: boolean[] = [];
        // `push` returns the new length, so the promise settles at the second event, with hidden
        // and shown told in this order.
        document.addEventListener("visibilitychange", () => told.push(document.hidden) === 2 && resolve(told));
      }),
  );
  // Faster than a thumb, so that a busy machine is also back in time.
  await page.evaluate(
    async (names) => {
      for (const name of names) {
        [...document.querySelectorAll("a")].find((link) => link.textContent?.includes(name))!.click();
        await new Promise((resolve) => setTimeout(resolve, 300));
      }
    },
    ["记单词", "Zolu丫"],
  );
  expect(await seen).toEqual([true, false]);
  await expect(room.getByRole("button", { name: /^脆苹果/ })).toBeVisible();
  await expect(page.locator("iframe")).toHaveCount(1);

  // Without a network there is no other, however long she stays away.
  await page.context().setOffline(true);
  await page.getByRole("link", { name: "记单词" }).click();
  // With a network a room that is left goes away after a moment, as in the test before; five
  // seconds would give it time to.
  await page.waitForTimeout(5000);
  await page.getByRole("link", { name: "Zolu丫" }).click();
  await expect(room.getByRole("button", { name: /^脆苹果/ })).toBeVisible();
});

test.describe("in the yard", () => {
  test.use({ contextOptions: { reducedMotion: "reduce" } });

  // The gate is looked at first, then Enter on the stage offers the way out. Focus on 回小屋 tells
  // that the yard has been reached, so callers can act there at once.
  async function goOut(learner: Learner) {
    const room = await openRoom(learner);
    await room.getByRole("button", { name: "看看院门" }).click();
    await room.locator("#stage").focus();
    await learner.page.keyboard.press("Enter");
    await room.getByRole("button", { name: "去院子" }).click();
    await expect(room.getByRole("button", { name: "回小屋" })).toBeFocused({ timeout: 120_000 });
    return room;
  }
  /** Holds the rod until the bar shows so many percent, and stops the clock there: a busy machine draws it late. */
  async function fish(room: FrameLocator, percent: number) {
    await room.getByRole("button", { name: /^钓鱼/ }).click();
    const rod = room.getByRole("button", { name: "按住" });
    await expect(rod).toBeVisible({ timeout: 120_000 });
    await rod.evaluate(async (button, wanted) => {
      const press = (type: string) => button.dispatchEvent(new KeyboardEvent(type, { key: " ", bubbles: true }));
      // The real clock is kept to be put back after the release. In between the page reads a
      // standing time, which must be frozen before the key goes down, or press and release would
      // be measured by different clocks.
      const clock = performance.now.bind(performance);
      let now = clock();
      performance.now = () => now;
      press("keydown");
      // The bar gains one percent in 15 ms, so 73 percent are 15 × 73 = 1095 ms of pressing.
      now += 15 * wanted;
      const bar = document.querySelector("#fishing-power")!;
      // The key is let go only when the bar has been drawn at the wanted value, looking once a
      // frame; the standing clock keeps it from going past.
      while (bar.getAttribute("aria-valuenow") !== String(wanted)) await new Promise(requestAnimationFrame);
      press("keyup");
      performance.now = clock;
    }, percent);
  }

  test("a steady hand catches the fish, and he slides down and comes home", async ({ learner }) => {
    await learner.hasPet({ level: 5, coins: 100, things: ["fishingRod"] });
    let room = await openRoom(learner, "plain");
    await room.getByRole("button", { name: "背包" }).click();
    await room.getByRole("button", { name: "工具" }).click();
    await room.getByRole("button", { name: /鱼竿/ }).click();
    room = await goOut(learner);
    await fish(room, 47);
    await says(room, "力气小了一点，小鱼溜走啦。");
    await fish(room, 97);
    await says(room, "用力太猛啦，小鱼跑掉了！");
    // 47 is too weak and 97 too strong; 73 lies between and lands the fish.
    await fish(room, 73);
    await says(room, "钓到啦！放小鱼回家吧。");
    await room.getByRole("button", { name: /^滑滑梯/ }).click();
    await says(room, "坐稳喽！哧溜，滑下去啦！");
    await expect(room.getByRole("button", { name: /^滑滑梯/ })).toBeEnabled({ timeout: 90_000 });
    await room.getByRole("button", { name: "回小屋" }).click();
    await says(room, "嘎哒嘎哒，我回小屋啦！");
    await expect(room.locator("#profile-coins")).toHaveText("93"); // three times 2, and 1
  });

  test("without a rod nobody pays for a fish; a tree stands where she planted it", async ({ learner }) => {
    await learner.hasPet({ level: 4, coins: 20 });
    let room = await goOut(learner);
    await room.getByRole("button", { name: /^钓鱼/ }).click();
    await says(room, "要是有鱼竿就好了。");
    // The right one of three plots, and the tree that stands there afterwards.
    const { width, height } = (await room.locator("#stage").boundingBox())!;
    // Shares of the stage's size keep the spot right at any size: on a stage 900 wide, 0.67 lies
    // at 603.
    await room.locator("#stage").click({ position: { x: 0.67 * width, y: 0.5 * height } });
    await room.getByRole("button", { name: "种下" }).click();
    await says(room, "种好啦！");
    // Whoever has no finger for the picture finds the other two as buttons.
    await expect(room.getByRole("button", { name: "在右边种树" })).toHaveCount(0);
    await room.getByRole("button", { name: "在左边种树" }).press("Enter");
    await room.getByRole("button", { name: "种下" }).press("Enter");
    await expect(room.getByRole("button", { name: "在左边种树" })).toHaveCount(0);
    await room.getByRole("button", { name: "回小屋" }).click();
    await expect(room.locator("#profile-coins")).toHaveText("20");
    room = await goOut(learner);
    await room.locator("#stage").click({ position: { x: 0.67 * width, y: 0.46 * height } });
    await says(room, /踮起脚尖|到树下看看/);
  });
});

test("she puts him to bed at nine, finds him asleep at eight, and he gets up by himself at ten", async ({
  learner,
}) => {
  const { page } = learner;
  await learner.hasPet({ level: 4 });
  /** Only the room's page looks at the phone's clock. */
  const at = (day: number, hour: number) =>
    page.addInitScript(
      ([date, time]) => {
        // Init scripts run in the outer page as well, which has to keep the real time.
        if (!location.pathname.includes("zolu-pet")) return;
        const now = new Date(2026, 0, date, time).getTime();
        const Real = Date;
        window.Date = class extends Real {
          /**
           * With arguments a date is made as usual; without any it is the fixed moment, and
           * `now()` agrees with it. Time therefore stands still within a load, and a new hour
           * needs `at` before the next `openRoom`.
           */
          constructor(...given: []) {
            if (given.length) super(...given);
            else super(now);
          }
          static override now = () => now;
        } as DateConstructor;
      },
      [day, hour] as const,
    );
  await at(6, 15);
  let room = await openRoom(learner, "plain");
  await room.getByRole("button", { name: "睡觉" }).click({ force: true });
  await expect(room.locator("#menu-hint")).toContainText("晚上 8 点后才可以睡觉哦");

  await at(6, 21);
  room = await openRoom(learner, "plain");
  await room.getByRole("button", { name: "睡觉" }).click();
  await says(room, "学习辛苦了，晚安，宝贝，做个好梦。");
  await room.getByRole("button", { name: "干饭" }).click({ force: true });
  await expect(room.locator("#menu-hint")).toContainText("Zolu在休息");

  await at(7, 8);
  room = await openRoom(learner, "plain");
  await says(room, "Zolu睡着啦，晚安。");
  await expect(room.getByRole("button", { name: "起床" })).toBeVisible();

  // The shop's own address doesn't lead past him either, however slowly his room comes.
  let bring = () => {};
  const isComing = new Promise<void>((resolve) => (bring = resolve));
  await page.route("**/kq/seed/zolu/room", (route) => isComing.then(() => route.continue()));
  // Run inside the frame, so `location` is the room's own. `replaceState` sets the hash without
  // loading anything; the reload then starts the room at the shop's address.
  await room.locator("body").evaluate(() => {
    history.replaceState(null, "", "#shop");
    location.reload();
  });
  await expect(room.locator("#growth-status")).toHaveText("同步中");
  // A count of 0 also holds before anything has loaded, so each check waits for a text first: 同步中
  // while the data is held back, the hint after it has come.
  await expect(room.locator("#shop-page")).toHaveCount(0);
  bring();
  await expect(room.locator("#menu-hint")).toContainText("Zolu在休息");
  await expect(room.locator("#shop-page")).toHaveCount(0);
  await page.unroute("**/kq/seed/zolu/room");

  await at(7, 10);
  room = await openRoom(learner, "plain");
  await says(room, "又是元气满满的一天！");
  await expect(room.getByRole("button", { name: "睡觉" })).toBeVisible();
});

test.describe("his picture", () => {
  let parts: Awaited<ReturnType<typeof serveParts>>;
  test.beforeAll(async () => {
    parts = await serveParts();
  });
  test.afterAll(() => parts.close());

  // What the tests use of the scene. They reach it through a cast of `window`, so the compiler
  // can't tell when the real one differs.
  type View = {
    show(layout: object, growth: object, company?: object): void;
    look(at: string): Promise<string>;
    cost(): { calls: number; triangles: number; geometries: number; textures: number };
    dispose(): void;
  };
  async function openParts(page: Page) {
    await page.goto(`${parts.address}?bare#/zolu`);
    // The page puts `openScene` on the window itself, possibly after loading, so it must be
    // awaited before anything calls it.
    await page.waitForFunction(() => "openScene" in window);
  }

  test("opened and closed twenty times, it leaves nothing behind", async ({ page }) => {
    await openParts(page);
    const left = await page.evaluate(async () => {
      const { openScene } = window as unknown as { openScene(options: object): Promise<View> };
      const friends = [{ code: "A", level: 3, wears: { hat: "rainHat" } }];
      const held: object[] = [];
      for (let round = 0; round < 20; round++) {
        const view = await openScene({ calm: () => true });
        // Guests come in rounds 0, 3, 6 and so on, the yard is looked at in rounds 0 and 10, and
        // rounds with guests change once more right before closing, so that the scene is closed in
        // different states.
        view.show({ outfit: "Raincoat" }, { level: 3 }, round % 3 ? {} : { guests: friends });
        if (round % 10 === 0) await view.look("garden");
        await new Promise((resolve) => setTimeout(resolve, 250));
        if (round % 3 === 0) view.show({}, { level: 2 });
        view.dispose();
        // Read after `dispose`, so anything but 0 is something not given back; it's kept for each
        // round, not just the last.
        const { geometries, textures } = view.cost();
        held.push({ geometries, textures });
      }
      return { held, canvases: document.querySelectorAll("canvas").length };
    });
    expect(left).toEqual({ canvases: 0, held: Array.from({ length: 20 }, () => ({ geometries: 0, textures: 0 })) });
  });

  test("a cheap phone can draw it, and fifty changes of clothes and furniture cost nothing", async ({ page }) => {
    await openParts(page);
    const { first, most, visit, yard, before, after } = await page.evaluate(async () => {
      const { openScene } = window as unknown as { openScene(options: object): Promise<View> };
      const view = await openScene({ calm: () => true, hour: () => 11 });
      /** However slow the machine is: some pictures later. */
      async function frames(many = 8) {
        for (let n = 0; n < many; n++) await new Promise((resolve) => requestAnimationFrame(resolve));
      }
      /** Shadows are drawn when something has moved; what counts is every other frame. */
      async function costOf(layout: object) {
        view.show(layout, { level: 3 });
        await frames();
        return view.cost();
      }
      await view.look("room");
      const first = await costOf({ outfit: "Detective", hat: "detectHat" });
      const largest = {
        outfit: "berryRoyalCoat",
        hat: "starAviatorHat",
        glasses: "classicShades",
        neck: "pearlChain",
        pin: "butterflyPin",
        wings: "softAngelWings",
        bag: "schoolBackpack",
        bed: "starBed",
        rug: "firefly",
        seat: "petalSeat",
        wall: "wallCloudSky",
        floor: "floorBrick",
        frame: "frame_bunny",
        curtain: "curtain_cocoa",
        computer: "computer_flower",
        desk: "desk_cloud",
        plant: "plant_sunflower",
        ornament: "ornament_moonJelly",
        ambience: "petalDrift",
      };
      const most = await costOf(largest);
      const changes = [{ outfit: "Raincoat", hat: "rainHat" }, largest, {}, { hair: "highPonyRose", bed: "cloudBed" }];
      // Every layout is shown once before the count begins, so that what is made on first use and
      // then kept doesn't pass for a loss.
      for (const layout of changes) await costOf(layout);
      // The yard stays where it is once it's built.
      await view.look("garden");
      await frames();
      await view.look("room");
      // `before` and `after` are both taken with an empty layout, so they differ only by what the
      // fifty changes left behind.
      const before = await costOf({});
      for (let change = 0; change < 50; change++) {
        view.show(changes[change % changes.length]!, { level: 3 });
        await frames(2);
      }
      const after = await costOf({});
      const guests = [
        { outfit: "Raincoat", hat: "rainHat", wings: "softAngelWings" },
        { outfit: "berryRoyalCoat", hat: "starAviatorHat", glasses: "classicShades", bag: "schoolBackpack" },
        { outfit: "Detective", hat: "detectHat", wings: "softAngelWings" },
        { outfit: "Raincoat", hat: "sunStraw", glasses: "classicShades", bag: "schoolBackpack" },
      ].map((wears, n) => ({ code: `${n}`, level: 4, wears }));
      view.show({ outfit: "Detective", hat: "detectHat" }, { level: 3 }, { guests });
      await view.look("room");
      await new Promise((resolve) => setTimeout(resolve, 5000)); // they come in one by one
      await frames();
      const visit = view.cost();
      view.show({ outfit: "Detective", hat: "detectHat" }, { level: 3 }, { trees: [1, 2, 3] });
      await view.look("garden");
      await frames();
      return { first, most, visit, yard: view.cost(), before, after };
    });
    console.log("draw calls and triangles:", JSON.stringify({ first, most, visit, yard }));
    expect(first.calls).toBeLessThanOrEqual(70);
    expect(first.triangles).toBeLessThanOrEqual(75_000);
    expect(most.calls).toBeLessThanOrEqual(110);
    expect(most.triangles).toBeLessThanOrEqual(110_000);
    expect(visit.calls).toBeLessThanOrEqual(140);
    expect(visit.triangles).toBeLessThanOrEqual(190_000);
    expect(yard.calls).toBeLessThanOrEqual(75);
    expect(yard.triangles).toBeLessThanOrEqual(80_000);
    // Whatever isn't given back adds up with each change.
    expect(after.geometries - before.geometries).toBeLessThan(5);
    // Over fifty changes each of the four layouts comes up 12 or 13 times, so even one texture
    // lost with a single layout goes past this limit.
    expect(after.textures - before.textures).toBeLessThan(5);
  });

  // A scale of 0.1 leaves a tenth of the points each way, so about a hundredth in all.
  test.describe("in few points", () => {
    // The card is done by the processor here, which is nobody's phone: what counts is the page's own work.
    test.use({ deviceScaleFactor: 0.1 });
    test("on a phone four times as slow, a frame takes little script, also with four dressed guests", async ({
      page,
    }) => {
      await page.addInitScript(() => {
        const request = requestAnimationFrame.bind(window);
        const work: number[] = [];
        // The wrapper times the callback alone, not the waiting for it, and returns the handle so
        // that `cancelAnimationFrame` still works. It must be there before the page's own scripts
        // run.
        window.requestAnimationFrame = (run) =>
          request((now) => {
            const begin = performance.now();
            run(now);
            work.push(performance.now() - begin);
          });
        // Shares the very array that is filled above, so later it has to be emptied by its length
        // and not replaced.
        Object.assign(window, { work });
      });
      await openParts(page);
      await page.evaluate(async () => {
        const { openScene } = window as unknown as { openScene(options: object): Promise<View> };
        Object.assign(window, { view: await openScene({ hour: () => 11 }) });
      });
      async function frameWith(guests: object[]) {
        await page.evaluate((friends) => {
          const { view } = window as unknown as { view: View };
          view.show({ outfit: "Detective", hat: "detectHat" }, { level: 3 }, { guests: friends });
        }, guests);
        await page.waitForTimeout(12_000); // all have come, and the yard is built
        // Setting up happens once; the function returned only measures, so polling repeats the
        // measurement without waiting twelve seconds again.
        return async () => {
          await page.evaluate(() => void ((window as unknown as { work: number[] }).work.length = 0));
          const slowness = await slownessOfPhone(page);
          const work = await page.evaluate(() => (window as unknown as { work: number[] }).work);
          // On a screen's own frames between his nothing is done.
          const drawn = work.filter((ms) => ms > 0.5).sort((a, b) => a - b);
          // The middle of the sorted times, brought to the phone's speed: 2 ms at a slowness of 4
          // count as 8. Without a frame over 0.5 ms the result is NaN, which is below no limit, so
          // the poll tries again.
          const median = drawn[Math.floor(drawn.length / 2)]! * slowness;
          console.log(`${guests.length} guests: ${median.toFixed(1)} ms of script a frame`);
          return median;
        };
      }
      // 8 ms and 10 are what he may take. A busy machine works more slowly: it gets half as much again, and tries anew.
      await expect.poll(await frameWith([]), { timeout: 90_000 }).toBeLessThan(12);
      const wears = { outfit: "Raincoat", hat: "sunStraw", glasses: "classicShades" };
      const guests = [1, 2, 3, 4].map((code) => ({ code: `${code}`, level: 4, wears }));
      // Half as much again on 10 ms makes 15, as 8 made 12 above.
      await expect.poll(await frameWith(guests), { timeout: 90_000 }).toBeLessThan(15);
    });
  });
});

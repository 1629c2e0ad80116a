/*
 * Checks that a press on a control really lands on it, by asking the browser which element lies on
 * top at several points of the control. The same probe runs at five screen sizes in each state
 * that the journey reaches with two learners, Ann in her room and Ben as her guest. The states
 * build on one another, so their order counts: the talk is still open when the guest comes, and
 * the studying begun with him there goes on into Ann's own visit.
 */
import type { FrameLocator } from "@playwright/test";
import { expect, Learner, test } from "./learner.ts";

const tab = "/pages/pet/index?view=plain";
/** From the smallest phone, upright and on its side, over one whose browser takes its share, to a tablet on its side. */
const sizes = [
  [320, 568],
  [568, 320],
  [390, 664],
  [375, 812],
  [1024, 768],
] as const;
/** What she comes for stands there, whatever else lies on the page. */
const always = ["背包", "家具", "商店", "邀请好友", "干饭", "逗逗", "聊聊", "陪伴"];

/** What a finger finds: the controls that it can press, and those that something else lies on. */
const underFinger = (room: FrameLocator) =>
  room.locator("#room-page").evaluate((page) => {
    const found = { free: [] as string[], covered: [] as string[] };
    for (const control of page.querySelectorAll("button, a, input")) {
      // What is left out here lands in neither list. A required control that has become invisible
      // therefore fails by its absence from the free ones, not as a covered one.
      if (control.closest("#stage") || !control.checkVisibility({ opacityProperty: true, visibilityProperty: true }))
        continue;
      const name = control.ariaLabel || control.textContent!.trim();
      const { left, top, width, height } = control.getBoundingClientRect();
      // All three points on the diagonal must hit the control or something inside it. With left 10
      // and width 80 they lie at x 50, 30 and 70. Outside the viewport elementFromPoint gives
      // null, which no control contains, so a control off the screen counts as covered.
      const isFree = [
        [0.5, 0.5],
        [0.25, 0.25],
        [0.75, 0.75],
      ].every(([x, y]) => control.contains(document.elementFromPoint(left + width * x!, top + height * y!)));
      found[isFree ? "free" : "covered"].push(name);
    }
    return found;
  });

test("whatever stands in his room can be tapped: alone, with a guest, on a visit, after a talk, while she studies", async ({
  browser,
}) => {
  const [ann, ben] = await Promise.all(
    [0, 1].map(async () => new Learner(await (await browser.newContext()).newPage())),
  );
  for (const learner of [ann!, ben!]) await learner.signIn();
  await ann!.hasPet({ level: 5 });
  await ben!.hasPet({ level: 5, friends: [ann!.mobile] });
  const [room, his] = [ann!, ben!].map(({ page }) => page.frameLocator('iframe[title="Zolu的小屋"]')) as [
    FrameLocator,
    FrameLocator,
  ];
  await ann!.open(tab);
  await expect(room.getByRole("button", { name: /^聊聊/ })).toBeVisible();

  async function tapsEverything(when: string) {
    for (const [width, height] of sizes) {
      await ann!.page.setViewportSize({ width, height });
      // The layout may still be moving after a resize, so click, measurement and checks are
      // repeated together until one round passes.
      await expect(async () => {
        // The event is sent straight to the element, so it arrives even if something lies on top.
        await room.locator("#activity").dispatchEvent("click"); // while she studies, a tap brings the panels back
        const { free, covered } = await underFinger(room);
        expect(covered, `${when}, ${width} × ${height}`).toEqual([]);
        // No covered controls would also be the result for an empty room, so these names must be
        // found among the free ones. A part of the name is enough.
        for (const name of always)
          expect(free, `${when}, ${width} × ${height}`).toContainEqual(expect.stringContaining(name));
      }).toPass({ timeout: 10_000 });
    }
  }
  await tapsEverything("alone");
  await room.getByRole("button", { name: /^聊聊/ }).click();
  await room.getByRole("textbox", { name: "和Zolu说点什么" }).fill("你好呀");
  await room.getByRole("button", { name: "发送" }).click();
  await expect(room.locator("#chat-log [data-who=assistant]")).toBeVisible();
  await tapsEverything("after a talk");

  await ben!.open(tab);
  await his.getByRole("button", { name: "好友", exact: true }).click();
  await his.getByRole("button", { name: "串门" }).click();
  await expect(room.locator("#visit-banner")).toContainText("1 位好友正在小屋做客", { timeout: 40_000 });
  await tapsEverything("with a guest, after a talk");
  await room.getByRole("button", { name: "收起聊天记录" }).click();
  await tapsEverything("with a guest");
  await room.getByRole("button", { name: "陪伴" }).click();
  await tapsEverything("with a guest, while she studies");

  await his.getByRole("button", { name: "回家" }).click();
  // The last round left the screen at 1024 × 768.
  await ann!.page.setViewportSize({ width: 375, height: 812 });
  await room.getByRole("button", { name: /^好友/ }).click();
  const goes = room.getByRole("button", { name: "串门" });
  // The button is pressed only while it shows; otherwise a round would hang on it once the visit
  // has begun.
  await expect(async () => {
    if (await goes.isVisible()) await goes.click(); // he finishes what he is doing first
    await room.locator("#activity").dispatchEvent("click");
    await expect(room.getByRole("button", { name: "回家" })).toBeVisible({ timeout: 1000 });
  }).toPass({ timeout: 30_000 });
  await tapsEverything("on a visit, while she studies");

  // Left alone, all that steps back: he and the clock remain.
  await expect(room.locator(".tools")).toBeHidden();
  await expect(room.getByRole("button", { name: "暂停" })).toBeVisible();
});

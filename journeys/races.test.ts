/*
 * Lets several learners race each other in the games room, which is a frame inside the page. Each
 * has a browser context of her own. meet brings them from their own pets and coins to a started
 * race and returns their rooms in the order of the people; answer then plays one word in either
 * game. What one does is checked in the rooms of the others, and at the end the ranks and the
 * coins.
 */
import type { FrameLocator } from "@playwright/test";
import { expect, Learner, test } from "./learner.ts";
import { ownBook } from "./practising.ts";

/**
 * The keys fill the book and the patterns find the right meaning, so each word that is asked can
 * be looked up here. Five words make the five steps of the first stage.
 */
const words: Record<string, RegExp> = { apple: /苹果/, dog: /狗/, river: /河/, window: /窗/, bread: /面包/ };

/** At the races, as whoever opens them from the room. */
async function openRaces(learner: Learner) {
  await learner.store("velmo.zoluPet.roomWelcome.seen", "seen");
  await learner.open("/pages/pet/index?view=plain");
  const room = learner.page.frameLocator('iframe[title="Zolu的小屋"]');
  await expect(room.locator("#growth-level")).toHaveText(/\d级/);
  // Run on the body so that location is the frame's and not the page's. Only the part after #
  // changes, so the room isn't loaded again, and replace adds no step to the history that back
  // would have to pass.
  await room.locator("body").evaluate(() => location.replace("#race"));
  await expect(room.getByRole("heading", { name: "一起打游戏" })).toBeFocused();
  return room;
}
const coinsOf = async (room: FrameLocator) => Number(await room.locator("#profile-coins").innerText());

/** Invites each other in a book that all know. */
async function meet(people: Learner[], game: string) {
  const [host, ...others] = people as [Learner, ...Learner[]];
  // Everyone starts with 30 coins, from which the sums at the end are counted.
  for (const one of others) await one.hasPet({ level: 3, coins: 30 });
  await host.hasPet({ level: 3, coins: 30, friends: others.map(({ mobile }) => mobile) });
  // Created under the default name of ownBook, which is the label chosen for the race below.
  await ownBook(host, { "Unit 1": Object.keys(words) });
  const hall = await openRaces(host);
  await hall.getByRole("button", { name: "发起比赛" }).click();
  await hall.getByText(game).click();
  await hall.getByLabel("词书").selectOption({ label: "我的词书" });
  await hall.locator("label", { hasText: "Unit 1" }).click();
  for (const friend of await hall.locator("fieldset", { hasText: "邀请好友" }).locator("label").all())
    await friend.click();
  // Each pays 10, so the pot is 20 for two and 30 for three.
  await hall.getByLabel("每人参赛").fill("10");
  await hall.getByRole("button", { name: /支付.*10.*并发起/ }).click();
  await expect(hall.getByText("至少两人加入后可以开赛")).toBeVisible();
  const rooms = [hall];
  for (const one of others) {
    const room = await openRaces(one);
    await room.getByRole("button", { name: new RegExp(`${game}.*好友邀请`) }).click();
    await room.getByRole("button", { name: /支付.*10.*并加入/ }).click();
    // The words may stand there more than once, and toBeVisible would fail on several matches;
    // this asks for at least one.
    await expect(room.getByText("已报名")).not.toHaveCount(0);
    rooms.push(room);
  }
  // Only after the loop, when each of the others has paid and joined.
  await hall.getByRole("button", { name: "开始比赛" }).click();
  return rooms;
}

const stage = (room: FrameLocator) => room.locator(".race-stage");
/** Answers the next word, whichever game it is. */
async function answer(room: FrameLocator) {
  // Read before anything is tapped, as the end of this function compares with it.
  const before = await stage(room).innerText();
  const card = room.locator(".race-cards .english").first();
  // Only the matching game has cards; without them the word stands in .race-word.
  const asked = (await card.count()) ? card : room.locator(".race-word");
  const word = (await asked.innerText()).trim();
  // In the matching game the word has to be picked before its meaning.
  if (await card.count()) await card.click();
  await room.getByRole("button", { name: words[word] }).click();
  // Waits until the old text is gone, so that the next call doesn't read the same word again. It
  // also holds after the last word, when the stage itself may be gone.
  await expect(stage(room).filter({ hasText: before })).toHaveCount(0);
}

test("two friends match words: a rival's move is seen, the first one home has the pot", async ({
  browser,
  baseURL,
}) => {
  // A context of its own keeps each learner's storage and sign-in apart from the others.
  const someone = async () => new Learner(await (await browser.newContext({ baseURL })).newPage());
  const [ann, bob] = [await someone(), await someone()];
  const [hers, his] = (await meet([ann, bob], "单词消消乐")) as [FrameLocator, FrameLocator];
  for (const room of [hers, his]) await expect(stage(room)).toContainText("第 1 关 · 1 / 5 词");

  // A wrong pair says so, and keeps her card.
  const card = hers.locator(".race-cards .english").first();
  const word = (await card.innerText()).trim();
  await card.click();
  const meanings = hers.locator(".race-cards div:last-child button");
  // A meaning that doesn't fit the picked word. The attempt must not count, so she still has five
  // words to answer further down.
  await meanings.filter({ hasNotText: words[word] }).first().click();
  await expect(hers.locator("#race-notice")).toContainText("再试一次");
  await expect(card).toHaveAttribute("aria-pressed", "true");

  await answer(his);
  // Exact, because the stage's own line, "第 1 关 · 1 / 5 词", contains the same numbers.
  await expect(hers.getByText("1 / 5", { exact: true })).toBeVisible({ timeout: 5000 });
  // With the one above these make five, the whole stage.
  for (let left = 4; left; left--) await answer(his);
  await expect(his.getByRole("heading", { name: "你获得了第一名！" })).toBeVisible();
  await expect(hers.getByRole("heading", { name: /获得第一名/ })).toBeVisible();
  // The race is won already, but she can still play to its end and be given her rank.
  for (let left = 5; left; left--) await answer(hers);
  await expect(hers.getByText("你已完成全部关卡")).toBeVisible();
  await expect(hers.getByText("第2名")).toBeVisible();

  for (const room of [hers, his]) {
    await room.getByRole("button", { name: "返回比赛大厅" }).click();
    await expect(room.getByText("已结算")).toBeVisible();
    await room.getByRole("button", { name: "返回小屋" }).click();
  }
  // Both paid 10 of 30, which leaves 20. The winner gets the pot of 2 × 10 on top, 40. The coins
  // are shown in the room, so both have to go back there first.
  await expect.poll(async () => [await coinsOf(hers), await coinsOf(his)]).toEqual([20, 40]);
});

test("three friends fight monsters, and back leads out of the race, not out of the app", async ({
  browser,
  baseURL,
}) => {
  const someone = async () => new Learner(await (await browser.newContext({ baseURL })).newPage());
  const people = [await someone(), await someone(), await someone()];
  const rooms = await meet(people, "打怪兽");
  for (const room of rooms) await expect(stage(room)).toContainText("第 1 关 · 1 / 5 词");
  const [first, second, third] = rooms as [FrameLocator, FrameLocator, FrameLocator];
  await expect(first.getByRole("progressbar", { name: "怪兽体力 4 / 4" })).toBeVisible();
  await answer(first);
  // One right answer takes one point from the monster.
  await expect(first.getByRole("progressbar", { name: "怪兽体力 3 / 4" })).toBeVisible();

  // Back belongs to the page around the frame. It has to end in the hall, and the race goes on
  // without her.
  await people[2]!.page.goBack();
  await expect(third.getByRole("heading", { name: "一起打游戏" })).toBeVisible();
  await third.getByRole("button", { name: /打怪兽.*竞速中/ }).click();
  // She has answered nothing, so she comes back to the first word of the same race.
  await expect(stage(third)).toContainText("1 / 5 词");

  for (let left = 5; left; left--) await answer(second);
  await expect(second.getByRole("heading", { name: "你获得了第一名！" })).toBeVisible();
  // Three times 10 coins.
  await expect(second.getByText(/冠军获得.*30/)).toBeVisible();
  // She left and came back, and must still hear of the winner.
  await expect(third.getByRole("heading", { name: /获得第一名/ })).toBeVisible();
});

/*
 * Plays the word games in a browser and checks both what they show and what the server keeps. Word
 * ids or categories go into the address, joined with a bar, and so fix what a game contains. The
 * moves are decided by reading the cards on screen, and the helpers wait for the game to settle
 * before the next tap. Some mistakes are made on purpose, so that reports, undo and the list of
 * wrong words have something to show.
 */
import type { Locator, Page } from "@playwright/test";
import { expect, Learner, test } from "./learner.ts";
import { ask, idOf } from "./practising.ts";

const folder = "/pagesB/ipa_home/wordsPractice";
const menu = `${folder}/WordGameMenu`;

async function wordIds(learner: Learner, ...words: string[]) {
  const ids: number[] = [];
  // Asked one after another, so the ids keep the order of the words; the tile game relies on
  // ids[0] being whale.
  for (const word of words) ids.push(await idOf(learner, word));
  return ids;
}

/** Finds the partner of an English card on the table and puts the merged card away. */
async function collectPair(screen: Locator, word: string) {
  const card = screen.getByRole("button", { name: `英文：${word}`, exact: true });
  await expect(card).toBeVisible();
  // Both cards of a pair share what stands before the colon: if the id begins with 12: the partner
  // is 12:meaning. The attribute selector below spares escaping the colon, which a # selector
  // would need.
  const id = (await card.getAttribute("id"))!.split(":")[0];
  await card.click();
  await expect(card).toHaveAttribute("aria-pressed", "true");
  await screen.locator(`[id="${id}:meaning"]`).click();
  await screen.page().getByRole("button", { name: "关闭单词卡片并继续" }).click();
}
/** Cards that are still flying in can't be taken. */
const dealt = (screen: Locator) => expect(screen.getByRole("button", { name: "整理台面" })).toBeEnabled();

test("a round of pairs outlives leaving and reloading, and its report is honest", async ({ learner, page }) => {
  const words = ["whale", "tea", "train", "rocket"];
  await learner.open(`${menu}?wordIds=${(await wordIds(learner, ...words)).join("|")}`);
  const choice = learner.on(menu);
  await choice.getByRole("button", { name: "开始游戏" }).click();
  const game = learner.on(`${folder}/WordPairGame`);
  await dealt(game);

  // The miss is charged to tea, the word taken up, and not to whale, so the report counts three
  // words right at the first try and one to practise. The longest streak is still 4, as all four
  // pairs come after the miss, across leaving and reloading.
  await game.getByRole("button", { name: "英文：tea" }).click();
  await game.getByRole("button", { name: /释义：n. 鲸/ }).click();
  await learner.hears("还差一点，再找找它的搭档");
  await collectPair(game, "whale"); // another card may be taken up at once
  await expect(game).toContainText("已合成 1 / 4");

  await game.getByRole("button", { name: "返回" }).click();
  await choice.getByRole("button", { name: /已完成 1 \/ 4/ }).click();
  await learner.hears("已恢复上次进度，继续收集吧");
  await collectPair(game, "tea");
  await page.reload();
  await expect(game).toContainText("已合成 2 / 4");
  for (const word of ["train", "rocket"]) await collectPair(game, word);

  const report = page.getByRole("dialog", { name: "已合成的单词卡" });
  await expect(report).toContainText("3 词首次正确 · 1 词需巩固 · 最高连对 4");
  await report.getByRole("button", { name: "收藏" }).first().click();
  await expect(report.getByRole("button", { name: "已收藏" })).toHaveCount(1);
  const favourites = async () =>
    (await ask(learner, "/kq/seed/word/user/word/bookwords/list/v2", { collect: 1 })).list.map(({ word }) => word);
  // The button can change before the server has stored the choice, so the list is polled.
  await expect.poll(favourites).toEqual(["whale"]);

  await report.getByRole("button", { name: "只练需巩固的词" }).click();
  await expect(game).toContainText("已合成 0 / 1");
  await dealt(game);
  await collectPair(game, "tea");
  await report.getByRole("button", { name: "完成" }).click();
  await expect(choice).toBeVisible();
  await expect(choice.getByText("继续单词对对碰")).toBeHidden(); // finished rounds aren't offered
});

test("words and meanings are matched by ear, with a hint, group after group", async ({ learner, page }) => {
  // Seven words make one group of six and a last group of one.
  const words = ["whale", "tea", "train", "rocket", "camera", "balloon", "sandwich"];
  const game = await learner.open(`${folder}/Xiaoxiaole?wordIds=${(await wordIds(learner, ...words)).join("|")}`);
  await expect(game).toContainText("本组 0/6");
  await game.getByRole("button", { name: "单词：tea" }).click();
  await game.getByRole("button", { name: /释义：n. 鲸/ }).click();
  await learner.hears("还差一点点，再找找它的小伙伴");
  // The word stays taken up after a miss, so the right meaning alone completes the pair.
  await game.getByRole("button", { name: /释义：n. 茶/ }).click();
  await expect(game).toContainText("已收集 1 / 7");

  await game.getByRole("button", { name: "隐藏单词" }).click();
  await expect(game.getByText("whale")).toBeHidden();
  // Matches both hinted cards. Locators are resolved at each click, so last() finds the partner
  // whether or not the first card keeps its mark.
  const hinted = game.getByRole("button").filter({ hasText: "✦ 这一对" });
  const collectNext = async () => {
    await game.getByRole("button", { name: "提示一对" }).click();
    await hinted.first().click();
    await hinted.last().click();
  };
  // Tea was the first pair, so five more finish the group of six.
  for (let pair = 2; pair <= 6; pair++) {
    await collectNext();
    await expect(game).toContainText(`已收集 ${pair} / 7`);
  }
  await expect(game).toContainText("本组 0/1"); // the next group comes by itself
  await collectNext();
  const end = page.getByRole("dialog", { name: "配对完成" });
  await expect(end).toContainText("7 个单词");
  // The last group holds one word, which leaves the count again: 7 becomes 6.
  await end.getByRole("button", { name: "再玩最后一组" }).click();
  await expect(game).toContainText("已收集 6 / 7");
});

const freeTiles = (page: Page) => page.locator(".layer button:enabled");

test("a full tray loses the tile game, an empty one wins it", async ({ learner, page }) => {
  test.slow(); // a set takes two seconds to leave the tray
  const ids = await wordIds(learner, "whale", "tea", "train", "rocket", "camera");
  const game = await learner.open(`${folder}/Cilegeci?wordIds=${ids.join("|")}`);
  await game.getByRole("button", { name: /简单模式/ }).click();
  const again = game.getByRole("button", { name: "再来一局" });

  /** Takes tiles until the game is over; `wanted` says how much she would like a tile, seeing those in the tray. */
  async function play(wanted: (text: string, tray: string[]) => number) {
    const end = game.getByRole("heading", { name: /本组完成|卡槽已满/ });
    while (!(await end.isVisible())) {
      const tray = await game.locator(".pockets button").allTextContents();
      const free = await freeTiles(page).allTextContents();
      // Compares each free tile with the best so far; on a tie the earlier one stays. With no free
      // tile the result is 0, nothing is clicked and the loop just waits.
      const best = free.reduce((best, text, at) => (wanted(text, tray) > wanted(free[best]!, tray) ? at : best), 0);
      if (free.length) await freeTiles(page).nth(best).click();
      // She may go on when the tray has come to rest, and has looked at the word that left it.
      const onward = page.getByRole("button", { name: "继续收集", exact: true });
      // Three things can follow a tap: the restart button is enabled, a word card offers to go on,
      // or the round ends. More than one may show at once, and the check wants a single element,
      // hence first().
      await expect(again.and(page.locator(":enabled")).or(onward).or(end).first()).toBeVisible();
      if (await onward.isVisible()) await onward.click();
      await expect(onward).toBeHidden();
    }
    return (await end.textContent()) === "本组完成";
  }
  const count = (tray: string[], text: string) => tray.filter((other) => other === text).length;
  // Wants most what the tray has least of, so that sets don't fill up. With tea twice, whale once
  // and train absent the scores are -2, -1 and 0, and train is taken.
  const greedy = (text: string, tray: string[]) => -count(tray, text);
  for (let lost = false; !lost;) {
    lost = !(await play(greedy));
    if (lost) break;
    // Once in a while she wins all the same. There is no further group, so she chooses anew.
    await game.getByRole("button", { name: /下一组/ }).click();
    await game.getByRole("button", { name: /简单模式/ }).click();
  }
  await expect(game).toContainText("重新挑战时，优先凑齐相同单词。");
  await game.getByRole("button", { name: "再试一次" }).click();
  await page.getByRole("button", { name: "重来" }).click();
  await expect(game).toContainText("剩余 30 张");

  // With one word everything fits, as long as she keeps two English tiles for each meaning.
  await learner.visit(`${folder}/Cilegeci?wordIds=${ids[0]}`);
  await game.getByRole("button", { name: /简单模式/ }).click();
  const keepsBalance = (text: string, tray: string[]) => {
    // The only word here is whale, so a tile shows either the English word or a meaning with 鲸 in
    // it.
    const isMeaning = text.includes("鲸");
    const english = tray.filter((other) => !other.includes("鲸")).length;
    // The comparison with 2 is done first. An empty tray gives an English tile 1 and a meaning 0;
    // with two English tiles it is the other way round. If no wanted tile is free, all score 0 and
    // the first is taken, so a round can still be lost and is then tried again.
    return isMeaning === english >= 2 ? 1 : 0;
  };
  for (let won = false; !won;) {
    won = await play(keepsBalance);
    if (won) break;
    await game.getByRole("button", { name: "再试一次" }).click();
    await page.getByRole("button", { name: "重来" }).click();
  }
  await expect(game).toContainText("1 / 1 个单词");
  await game.getByRole("button", { name: /下一组/ }).click();
  await learner.hears("🍄已全部完成");
});

test("the patience is won by sorting every card, and a wrong place can be taken back", async ({ learner, page }) => {
  const game = await learner.open(`${folder}/Salitaire?categorys=animals|fruit`);
  await expect(game).toContainText("已收集 0 / 20");
  const undo = game.getByRole("button", { name: "撤销一步" });
  await expect(undo).toBeDisabled();

  const chosen = game.locator(".selection b");
  /** Says which category the chosen word belongs to, as a learner would. */
  const isFruit = async () =>
    /apple|berry|melon|lemon|banana|pear|grape|plum|mango|cherry/.test((await chosen.textContent())!);
  // They stand in the order of the address: 0 is animals, 1 is fruit.
  const categories = game.locator(".foundations button");
  const open = game.locator(".columns .up");
  await open.last().click();
  // The wrong way round on purpose, to have a move to take back; the loop below uses the right
  // order.
  await categories.nth((await isFruit()) ? 0 : 1).click();
  await learner.hears("❎！扣除 1 分");
  await undo.click();
  await expect(game).toContainText("已撤销上一步");

  const waste = game.getByRole("button", { name: "翻出的牌" });
  // Open cards in the columns go first, and the heap is used when there are none. A turn sorts one
  // card, or none if the heap came round, until another game is offered.
  while (!(await game.getByRole("button", { name: "再玩一局" }).isVisible())) {
    if (await open.count()) await open.last().click();
    else {
      await game.locator(".draw").click();
      if (await waste.isVisible()) continue; // the heap came round
      await game.locator(".waste").click();
    }
    await categories.nth((await isFruit()) ? 1 : 0).click();
    // Without this wait the next turn could read the old word and judge the new card by it.
    await expect(chosen).toBeHidden();
  }
  await expect(game).toContainText("已收集 20 / 20");
  await categories.first().click();
  await expect(page.getByRole("dialog", { name: "单词" })).toContainText("lion");
});

const battle = "/pagesB/ipa_home/cardLevel/cardLevelMain";

/** Uses the card on top and answers its question; the meanings say which option is right. */
async function strike(game: Locator, meanings: Map<string, string>, isRight = true) {
  await game.getByRole("button", { name: "使用", exact: true }).click();
  const question = game.getByRole("dialog", { name: "卡牌题目" });
  const word = (await question.locator(".copybook").textContent())!.trim();
  const right = question.getByRole("button", { name: meanings.get(word)!, exact: true });
  const options = question.locator("li > button:first-child");
  await (isRight ? right : options.filter({ hasNotText: meanings.get(word)! }).first()).click();
  // The next strike needs this dialog gone, or it could read the question just answered.
  await expect(question).toBeHidden();
}

test("a battle goes on after a reload, its words count, and both learners see the same ladder", async ({
  learner,
  page,
  browser,
}) => {
  const words = ["whale", "tea", "rocket"];
  const ids = await wordIds(learner, ...words);
  const { list } = await ask(learner, "/kq/seed/card/list/my/bookwords", { wordIds: ids.join("|") });
  // wordExplain is a JSON text holding a list; its first entry is the name of the right option.
  const meanings = new Map(list.map(({ word, wordExplain }) => [word, (JSON.parse(wordExplain) as string[])[0]!]));
  const game = await learner.open(`${battle}?fromType=2&wordIds=${ids.join("|")}`);
  await page.getByRole("button", { name: "🌟看英选中" }).click();

  // One wrong and three right answers make up this battle, with a reload after the second strike.
  // The wrong one is the single word expected under studyFlag -1 afterwards.
  await strike(game, meanings, false);
  await strike(game, meanings);
  await page.reload();
  await page.getByRole("button", { name: "继续战斗" }).click();
  await expect(game).toContainText("⚔️：2次");
  await strike(game, meanings); // the second right one beats the first monster
  await expect(game).toContainText("第 2 关");
  await strike(game, meanings);

  const end = page.getByRole("dialog", { name: "🎉战斗结束🎉" });
  await expect(end).toContainText("已全部加入错题本🌟");
  const wrong = await ask(learner, "/kq/seed/word/user/word/bookwords/list/v2", { studyFlag: -1 });
  expect(wrong.list).toHaveLength(1);
  await end.getByRole("button", { name: "重新战斗" }).click();
  await page.getByRole("button", { name: "🌟看英选中" }).click();
  await game.getByRole("button", { name: "👾勋章" }).click();
  await expect(page.getByRole("dialog", { name: "👾勋章" })).toContainText("一共拥有1枚");

  // The monster left her a card; with that she fights from her collection.
  const own = await learner.visit(battle);
  await page.getByRole("button", { name: "☀️拼写单词" }).click();
  await expect(own.getByRole("button", { name: "使用", exact: true })).toBeVisible();
  await expect(own).toContainText("🎴：0张");

  // A page made by the browser gets a context of its own, so it shares no cookies or storage with
  // the first learner. The two ladders must agree in names, counts and order.
  const other = new Learner(await browser.newPage());
  const heroes = async (who: Learner) =>
    (await ask(who, "/kq/seed/card/monster/ladder", { ladderType: 4 })).list.map(({ name, count }) => [name, count]);
  expect(await heroes(other)).toEqual(await heroes(learner));
});

test("a monster that falls in a tunnel counts once there is a network again", async ({ learner, page, context }) => {
  const ids = await wordIds(learner, "whale", "tea", "rocket", "train");
  const { list } = await ask(learner, "/kq/seed/card/list/my/bookwords", { wordIds: ids.join("|") });
  const meanings = new Map(list.map(({ word, wordExplain }) => [word, (JSON.parse(wordExplain) as string[])[0]!]));
  const game = await learner.open(`${battle}?fromType=2&wordIds=${ids.join("|")}`);
  await page.getByRole("button", { name: "🌟看英选中" }).click();
  await strike(game, meanings);
  // The next right answer is the second one and beats the monster, but the server can't be told
  // yet.
  await context.setOffline(true);
  await strike(game, meanings);
  await learner.hears("奖励结算未确认，请稍后查看卡牌");
  await expect(game).toContainText("第 2 关");
  await expect(game.locator(".creature svg")).toBeVisible();

  await context.setOffline(false);
  // Nothing is tapped here, so the game has to settle the reward by itself. Waiting for the card
  // keeps the ladder from being asked too early, and a count of 1 shows that the monster was
  // neither lost nor counted twice.
  await expect(game).toContainText("🌟：1张");
  const { list: beaten } = await ask(learner, "/kq/seed/card/monster/ladder", { ladderType: 5 });
  expect(beaten).toMatchObject([{ count: 1 }]);
});

test("the longest word can be spelled on the smallest phone", async ({ learner, page }) => {
  await page.setViewportSize({ width: 320, height: 568 });
  const game = await learner.open(`${battle}?fromType=2&wordIds=${await idOf(learner, "telecommunications")}`);
  await page.getByRole("button", { name: "☀️拼写单词" }).click();
  await game.getByRole("button", { name: "使用", exact: true }).click();
  const question = game.getByRole("dialog", { name: "卡牌题目" });
  for (const letter of "telecommunications") {
    // A letter must match a single key, also when it comes again, as with the two m's in a row.
    // The hit follows the last letter without a further button.
    const key = question.getByRole("button", { name: letter, exact: true });
    await expect(key).toBeInViewport({ ratio: 1 });
    await key.click();
  }
  await expect(game).toContainText("能量命中");
});

test("without words the games say so and lead back", async ({ learner }) => {
  const choice = await learner.open(menu);
  await choice.getByRole("button", { name: "开始游戏" }).click();
  await expect(choice).toContainText("请先返回选择单词");
  // The games are opened without words or categories. The second entry names a saved round
  // instead, which has to be reported as no longer valid.
  for (const [page, text] of [
    ["WordPairGame", "还没有选择单词，请返回选择后再来。"],
    ["WordPairGame?resume=0:1", "这份进度已失效，请返回重新选择。"],
    ["Xiaoxiaole", "单词暂时无法加载"],
    ["Cilegeci", "还没有选择单词，请返回选择后再来。"],
    ["Salitaire", "请先返回选择分类"],
  ]) {
    const game = await learner.visit(`${folder}/${page}`);
    await expect(game).toContainText(text!);
    await expect(game.getByRole("button", { name: /^返回选/ })).toBeVisible();
  }
});

import { expect, test, type Learner } from "./learner.ts";

const detail = "/pagesA/ipa_home/wordDetail/wordDetail";
const cardOf = ({ page }: Learner) => page.getByRole("dialog", { name: /^单词 / });

/** The card of a word in an example sentence, over the page of another word. */
async function tapWord(learner: Learner, word: string) {
  await learner.on(detail).getByRole("article").first().getByRole("button", { name: word }).click();
  return cardOf(learner);
}
const refuse = ({ page }: Learner) =>
  page.route("**/user/addword/v2", (route) =>
    route.fulfill({ json: { status: 5000, message: "服务器累了", datas: null } }),
  );

test("what is marked on a card shows on the page behind at once, and goes back when the server refuses", async ({
  learner,
  page,
}) => {
  const screen = await learner.open(`${detail}?words=telescope`);
  const card = await tapWord(learner, "telescope");
  const star = (name: string) =>
    [card, screen].map((place) => expect(place.getByLabel(name, { exact: true })).toHaveCount(1));
  let answer = () => {};
  const answered = new Promise<void>((resolve) => (answer = resolve));
  await page.route("**/user/addword/v2", async (route) => {
    await answered;
    await route.continue();
  });
  await card.getByRole("button", { name: "收藏", exact: true }).click();
  await Promise.all(star("取消收藏")); // the server hasn't answered yet
  answer();
  await card.getByRole("button", { name: "设置熟练度" }).click();
  await card.getByRole("button", { name: "较熟" }).click();
  await expect(card).toContainText("望远镜"); // chosen: the meaning is back

  await page.unrouteAll({ behavior: "wait" });
  await refuse(learner);
  await card.getByRole("button", { name: "取消收藏" }).click();
  await learner.hears("服务器累了");
  await Promise.all(star("取消收藏"));
  await page.keyboard.press("Escape");
  await screen.getByRole("button", { name: "设置熟练度" }).click();
  await expect(page.getByRole("dialog").getByRole("button", { name: "较熟" })).toHaveAttribute("aria-pressed", "true");
});

test("a familiarity that the server refuses leaves the question open and the list as it was", async ({
  learner,
  page,
}) => {
  const list = await learner.open("/pagesD/ipa_home/words/bookWords?bookId=1");
  const row = list.getByRole("article").first();
  await row.getByRole("button").first().click();
  const question = page.getByRole("dialog", { name: "熟练度" });
  await row.getByRole("button", { name: "设置熟练度" }).click();
  await refuse(learner);
  await question.getByRole("button", { name: "很熟" }).click();
  await learner.hears("服务器累了");
  await expect(question.getByRole("button", { name: "初始状态" })).toHaveAttribute("aria-pressed", "true");
  await page.unrouteAll({ behavior: "wait" });
  await question.getByRole("button", { name: "很熟" }).click();
  await learner.hears("操作成功");
  await expect(question).toHaveCount(0);
  await list.getByRole("button", { name: "返回" }).click();
  await learner.visit("/pagesD/ipa_home/words/bookWords?bookId=1");
  await row.getByRole("button").first().click();
  await row.getByRole("button", { name: "设置熟练度" }).click();
  await expect(question.getByRole("button", { name: "很熟" })).toHaveAttribute("aria-pressed", "true");
});

test("a card leads to the word's own page, waits there, and closes before its page does", async ({ learner, page }) => {
  const screen = await learner.open(`${detail}?words=telescope`);
  const card = await tapWord(learner, "mountains");
  await card.getByRole("button", { name: "mountain 的详情" }).click();
  await expect(screen.getByRole("heading", { level: 1 })).toHaveAccessibleName("mountain");
  await expect(card).toHaveCount(0);
  await page.goBack();
  await expect(card).toContainText("山");
  await page.goBack();
  await expect(card).toHaveCount(0);
  await expect(screen.getByRole("heading", { level: 1 })).toHaveAccessibleName("telescope");
});

test("the tapped word stays in sight above its card, on a phone that lies on its side too", async ({
  learner,
  page,
}) => {
  await page.setViewportSize({ width: 812, height: 375 });
  const screen = await learner.open(`${detail}?words=telescope`);
  const card = await tapWord(learner, "mountains");
  const word = screen.getByRole("article").first().locator("[data-tapped]");
  const clearance = async () => {
    const { y, height } = (await word.boundingBox())!;
    return (await card.locator("section").boundingBox())!.y - (y + height);
  };
  await expect(card).toContainText("山");
  await expect.poll(clearance).toBeGreaterThan(0);
  await page.keyboard.press("Escape");
  await expect(word).toHaveCount(0);
});

test("without a network a card says so and can be asked again; a word that was seen needs none", async ({
  learner,
  page,
  context,
}) => {
  await learner.open(`${detail}?words=telescope`);
  const card = await tapWord(learner, "mountains");
  await expect(card).toContainText("山");
  await page.keyboard.press("Escape");
  await context.setOffline(true);
  await tapWord(learner, "mountains");
  await expect(card).toContainText("山");
  await page.keyboard.press("Escape");
  await context.setOffline(false);
  // The phone believes in its network, and nothing comes through: with a new network the card would come by itself.
  await context.route("**/kq/seed/word/**", (route) => route.abort());
  await tapWord(learner, "moon");
  await expect(card.getByRole("alert")).toBeVisible();
  await context.unroute("**/kq/seed/word/**");
  await card.getByRole("button", { name: "重新加载" }).click();
  await expect(card).toContainText("月亮");
});

test("a visitor looks words up, and is asked kindly when she wants to keep one", async ({ learner, page }) => {
  await learner.visit(`${detail}?words=telescope`);
  const card = await tapWord(learner, "mountains");
  for (const name of ["收藏", "设置熟练度"]) {
    await card.getByRole("button", { name, exact: true }).click();
    if (name === "设置熟练度") await card.getByRole("button", { name: "半熟" }).click();
    await page.getByRole("button", { name: "先逛逛" }).click();
    await expect(card).toBeVisible();
  }
});

test("a card that was put away leaves nothing behind", async ({ learner, page }) => {
  const screen = await learner.open(`${detail}?words=telescope`);
  await expect(screen.getByRole("button", { name: "mountains" })).toBeVisible();
  const browser = await page.context().newCDPSession(page);
  const buttons = async () => {
    await browser.send("HeapProfiler.collectGarbage");
    const { result } = await browser.send("Runtime.evaluate", { expression: "HTMLButtonElement.prototype" });
    const { objects } = await browser.send("Runtime.queryObjects", { prototypeObjectId: result.objectId! });
    const { result: found } = await browser.send("Runtime.getProperties", {
      objectId: objects.objectId!,
      ownProperties: true,
    });
    return found.filter(({ name }) => /^\d+$/.test(name)).length;
  };
  const before = await buttons();
  for (let time = 0; time < 10; time++) {
    await expect(await tapWord(learner, "mountains")).toContainText("山");
    await page.keyboard.press("Escape");
    await expect(cardOf(learner)).toHaveCount(0);
  }
  await expect.poll(buttons).toBeLessThan(before + 40); // the browser itself may still hold the last few cards
});

test("a word's card keeps nobody out", async ({ learner }) => {
  await learner.open(`${detail}?words=telescope`);
  const card = await tapWord(learner, "mountains");
  await card.getByRole("button", { name: "设置熟练度" }).click();
  await learner.findsNoBarrier();
});

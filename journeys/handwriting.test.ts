/*
 * Writes words with a drawn hand on the spelling practice's paper and checks what the app reads.
 * Each test begins with withPaper, which starts the practice and turns from keys to paper;
 * writeByHand then draws on it. A word is read either when the hand rests or at a tap on the
 * button for being done. The rest is about mistakes, strokes taken back, and the model that does
 * the reading: late, lost or used without a network.
 */
import { expect, test, type Learner } from "./learner.ts";
import { practise } from "./practising.ts";
import { writeByHand } from "./writing.ts";

async function withPaper(learner: Learner) {
  const { words, screen } = await practise(learner, "spell", 3);
  await screen.getByRole("button", { name: "手写" }).click();
  return { words: words.map(({ word }) => word), screen, paper: screen.getByLabel("手写区") };
}

test("a word is written by hand, in pieces too, and paper stays her choice without a network", async ({
  learner,
  page,
}) => {
  const { words, screen, paper } = await withPaper(learner);
  // The tests write fixed words, so this makes sure that the practice really asks for them, in
  // this order.
  expect(words).toEqual(["hello", "name", "meet"]);
  await writeByHand(page, paper, "hel"); // read by itself when the hand rests
  await expect(screen.getByRole("button", { name: "第3个字母 l" })).toBeVisible();
  // The letters read before stay, and these two are put behind them: "hel" and "lo" make "hello".
  await writeByHand(page, paper, "lo");
  await screen.getByRole("button", { name: "写好了" }).click();
  await expect(screen.getByRole("button", { name: "hello" })).toBeVisible();

  // The second word is written with no network at all, so the reading must happen on the phone
  // with the model it already has.
  await page.context().setOffline(true);
  await screen.getByRole("button", { name: /NEXT/ }).click();
  await writeByHand(page, paper, "name");
  await screen.getByRole("button", { name: "写好了" }).click();
  await expect(screen.getByRole("button", { name: "name", exact: true })).toBeVisible();
  // Before the reload, which has to get the page again.
  await page.context().setOffline(false);

  await page.reload();
  await expect(paper).toBeVisible();
  await screen.getByRole("button", { name: "切换到键盘" }).click();
  await expect(paper).toHaveCount(0);
  await expect(screen.getByRole("button", { name: "退格" })).toBeVisible();
});

test("a misspelled word stays as it was written, and is written anew", async ({ learner, page }) => {
  const { screen, paper } = await withPaper(learner);
  await writeByHand(page, paper, "helno");
  await screen.getByRole("button", { name: "写好了" }).click();
  // Set against "hello", the fourth letter of "helno" is the wrong one. The letters stay as read,
  // and the whole word is then written once more.
  await expect(screen.getByRole("button", { name: "第4个字母 n 错误" })).toBeVisible();
  await writeByHand(page, paper, "hello");
  await screen.getByRole("button", { name: "写好了" }).click();
  await expect(screen.getByRole("button", { name: "hello" })).toBeVisible();
});

test("a stroke can be taken back, and what nobody can read is said so", async ({ learner, page }) => {
  const { screen, paper } = await withPaper(learner);
  await writeByHand(page, paper, "it");
  // Four strokes make up "it", so four steps back leave nothing: there is nothing more to write
  // anew, and the backspace key is offered again.
  for (let strokes = 0; strokes < 4; strokes++) await screen.getByRole("button", { name: "撤销上一笔" }).click();
  await expect(screen.getByRole("button", { name: "退格" })).toBeVisible();
  await expect(screen.getByRole("button", { name: "重写" })).toBeDisabled();
});

test("she may write while the model is on its way, and again when it didn't come", async ({ learner, page }) => {
  let arrives = () => {};
  const isThere = new Promise<void>((resolve) => (arrives = resolve));
  // Loses the first download alone. The second one meets the route below, which holds it until
  // arrives is called.
  await page.route("**/ink-*.bin", (route) => route.abort(), { times: 1 });
  const { screen, paper } = await withPaper(learner);
  await expect(screen).toContainText("手写模型下载不了，请检查网络后重试");
  await page.route("**/ink-*.bin", async (route) => {
    await isThere;
    await route.continue();
  });
  await screen.getByRole("button", { name: "重试" }).click();
  await expect(screen).toContainText("正在下载手写模型 0%，可先写单词");
  await writeByHand(page, paper, "hello");
  // Long enough for the hand to have rested while there is still no model. What she wrote must be
  // kept and read once the model comes, without another tap.
  await page.waitForTimeout(2500);
  arrives();
  await expect(screen.getByRole("button", { name: "hello" })).toBeVisible();
});

test("nobody is kept out of the paper", async ({ learner }) => {
  await withPaper(learner);
  await learner.findsNoBarrier();
});

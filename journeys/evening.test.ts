import { expect, Learner, test } from "./learner.ts";
import { ask, idOf, ownBook } from "./practising.ts";

const wordList = "/pagesD/ipa_home/words/bookWordsList";
const groupPage = "/pagesAccount/ipa_home/group/groupDetail";
const shot = async ({ page }: Learner, name: string) => {
  if (!process.env.SHOTS) return;
  await page.waitForTimeout(700);
  await page.screenshot({ path: `${process.env.SHOTS}/${name}.png` });
};

/** Learns all words of a book of her own. */
async function learnBook(learner: Learner, words: string[]) {
  const { bookId } = await ownBook(learner, { "Unit 1": words });
  await ask(learner, "/kq/seed/word/user/addbook", { bookId });
  const { list } = await ask(learner, "/kq/wordreview/study", { bookId });
  for (const { wordId } of list) await ask(learner, "/kq/wordreview/commit", { wordId, bookId, star: 3 });
  return bookId;
}

test("a day's end holds what belongs to it: the book's feast, Zolu's supper, and words that she once starred", async ({
  learner,
}) => {
  await learner.hasPet({ level: 3 });
  const word = "lighthouse";
  await ask(learner, "/kq/seed/word/user/addword/v2", {
    wordId: await idOf(learner, word),
    word,
    collect: 1,
    studyFlag: 1,
  });
  const bookId = await learnBook(learner, ["apple", "dog", "kitchen"]);
  const screen = await learner.open(`${wordList}?bookId=${bookId}&from=5`);
  await expect(screen.getByRole("heading", { name: /学完了/ })).toBeVisible();
  await expect(screen.getByText("1 天，3 个词")).toBeVisible();
  await shot(learner, "feast");

  await screen.getByRole("button", { name: "给家里人看" }).click();
  await expect(screen.getByRole("dialog", { name: "奖状" })).toContainText("全书 3 个词");
  await screen.getByRole("button", { name: "关闭" }).click();

  await screen.getByRole("button", { name: "喂他饼干" }).click();
  await expect(screen.getByText("饼干归他")).toBeVisible();
  await shot(learner, "fed");
  await expect(screen.getByText("lighthouse")).toBeVisible();
  await screen.getByRole("button", { name: "学一学" }).click();
  await expect(learner.page.getByText("lighthouse").first()).toBeVisible();
});

test("a teacher's task stays with her pupils until it is done, and she can remind those who are behind", async ({
  browser,
  baseURL,
}) => {
  const someone = async () => new Learner(await (await browser.newContext({ baseURL })).newPage());
  const [teacher, pupil] = [await someone(), await someone()];
  const { bookId: list } = await ownBook(teacher, { "Unit 1": ["apple", "kitchen"] }, "听写词");
  const group = { name: "三班", title: "背单词", tag: "", type: 2 as const, delFlag: 0 as const, bookIds: "" };
  const groupId = await ask(teacher, "/kq/seed/study/group/add", group);
  const { group: made } = await ask(teacher, "/kq/seed/study/group/detail", { groupId, showAll: 2 });
  await ask(pupil, "/kq/seed/study/group/add/user", { groupCode: made.groupCode, userName: "小雨" });

  // One tap puts the book into the group.
  const hers = await teacher.open(`${groupPage}?groupId=${groupId}`);
  await hers.getByRole("button", { name: "小组词书" }).click();
  const books = teacher.page.getByRole("dialog", { name: "小组词书" });
  await books.getByRole("button", { name: "听写词" }).click();
  await expect(books.getByRole("button", { name: "设为主词书" })).toBeVisible();
  await shot(teacher, "group-books");
  await books.getByRole("button", { name: "关闭" }).click();
  const task = { groupId, kind: "announcement" as const, content: "周五听写", allMembers: true, recipients: [] };
  await ask(teacher, "/kq/seed/study/group/posts/publish", { ...task, requestId: `task-${groupId}` });

  await ask(pupil, "/kq/seed/word/user/addbook", { bookId: "1" });
  const home = await pupil.open("/pages/ipa_home/words/wordHome");
  await pupil.page.getByRole("button", { name: /^关闭.*弹框$/ }).click(); // the task itself, on its first day
  await shot(pupil, "home-task");
  await home.getByRole("button", { name: "老师的任务 0 / 2" }).click();
  await shot(pupil, "group-task");
  await pupil.on(groupPage).getByRole("button", { name: "学这 2 个词 · 0/2" }).click();
  await expect(pupil.page.getByText("apple").first()).toBeVisible();
  const wordId = await idOf(pupil, "apple");
  await ask(pupil, "/kq/wordreview/commit", { wordId, star: 3 });
  expect((await ask(pupil, "/kq/seed/word/book/index", {})).task).toMatchObject({ learned: 1, words: 2 });

  await hers.getByRole("button", { name: "1 人还没学完" }).click();
  const reminder = teacher.page.getByRole("dialog", { name: "发消息" });
  await expect(reminder.getByRole("button", { name: "小雨" })).toHaveAttribute("aria-pressed", "true");
  await shot(teacher, "remind");
  await reminder.getByRole("button", { name: "发送" }).click();
  await teacher.hears("消息已发送");
  await ask(pupil, "/kq/wordreview/commit", { wordId: await idOf(pupil, "kitchen"), star: 3 });
  expect(await ask(pupil, "/kq/seed/word/book/index", {})).not.toHaveProperty("task");
  expect(list).toBeTruthy();
});

/*
 * Checks who may see which learning record, and that its lists hold the right words. The answers
 * are put in through the server under the key of the one they belong to, and are then read on the
 * screen of a parent, a group's leader or a stranger. A check that something is absent comes after
 * one for something present, so that an empty page can't pass it.
 */
import type { Body, Path, Reply } from "@velmo/protocol";
import { expect, Learner, test } from "./learner.ts";
import { ask, idOf, ownBook } from "./practising.ts";

/**
 * Another page than the report of a practice run, which has the same name in the shared helpers.
 */
const report = "/pagesA/ipa_home/wordDetail/report";
const wordList = "/pagesD/ipa_home/words/bookWordsList";

test("a parent sees what the child learned and said today, and the child's list of words stays the child's", async ({
  learner,
  page,
}) => {
  const wordIds = { apple: await idOf(learner, "apple"), banana: await idOf(learner, "banana") };
  const { tokenInfo, userInfo } = await learner.signIn(["a"]);
  // ask signs in as the learner herself; this takes the key to use, so that answers can be given
  // as the child.
  const askAs = async <P extends Path>(kqkey: string, path: P, data: Body<P>) =>
    ((await (await page.request.post(path, { data, headers: { kqkey } })).json()) as { datas: Reply<P> }).datas;
  // The child's number is the parent's with an "a" at the end, and the reply brings a key of its
  // own.
  const child = await askAs(tokenInfo.accessToken, "/kq/seed/user/chooseuser", { userNo: `${userInfo.userNo}a` });
  const key = child.tokenInfo.accessToken;
  // The stars decide how the word is shown below: 5 as right, 1 as wrong.
  await askAs(key, "/kq/wordreview/commit", { wordId: wordIds.apple, star: 5 });
  await askAs(key, "/kq/wordreview/commit", { wordId: wordIds.banana, star: 1 });
  // The score travels as text inside the body, so it is turned into JSON here already.
  const scoreInfo = JSON.stringify({ scoreInfo: [88, 80, 100, 88, 85], scoreDetail: [], url: "", audioUrl: "" });
  await askAs(key, "/kq/seed/sentence/study/record/add", { sentence: "I ate the apple.", scoreInfo });

  const screen = await learner.visit(`${report}?userType=a`);
  await expect(screen.getByRole("button", { name: /apple 答对/ })).toBeVisible();
  // Both words count, the right and the wrong one.
  await expect(screen.getByRole("button", { name: /本月词汇/ })).toContainText("2个");
  await expect(screen.getByRole("button", { name: /全部词汇/ })).toHaveCount(0);
  await screen.getByRole("radio", { name: "句子 1" }).click();
  await expect(screen.getByText("I ate the apple.")).toBeVisible();
  await expect(screen.getByText("88")).toBeVisible();

  await screen.getByRole("button", { name: "上个月" }).click();
  await expect(screen.getByText("EMPTY空 ☁️")).toBeVisible();
  // Back to this month, as the empty one has no word to tap.
  await screen.getByRole("button", { name: "下个月" }).click();
  await screen.getByRole("button", { name: /banana 答错/ }).click();
  const wrong = learner.on(wordList);
  await expect(wrong.getByText("banana", { exact: true })).toBeVisible();
  // The list opened from a wrong word holds the wrong ones only, so the right one must be missing.
  await expect(wrong.getByText("apple", { exact: true })).toHaveCount(0);

  // Without userType the same page shows the parent's own record. It says 0 although the child has
  // learned two words, so the two are kept apart.
  await expect((await learner.visit(report)).getByRole("radio", { name: "新学 0" })).toBeVisible(); // her own
});

test("a group's leader opens a pupil's month from the group, and a stranger is told that she may not", async ({
  learner: teacher,
  browser,
  baseURL,
}) => {
  const someone = async () => new Learner(await (await browser.newContext({ baseURL })).newPage());
  const [pupil, stranger] = [await someone(), await someone()];
  const group = { name: "三班", title: "每天十个词", tag: "", type: 2, delFlag: 0, bookIds: "" } as const;
  await ask(teacher, "/kq/seed/study/group/add", group);
  // The id opens the group's page for the leader, and the code is what the pupil joins with.
  const { id: groupId, groupCode } = (await ask(teacher, "/kq/seed/study/group/list/mine", {})).list[0]!;
  await ask(pupil, "/kq/seed/study/group/add/user", { groupCode });
  await ask(pupil, "/kq/wordreview/commit", { wordId: await idOf(pupil, "orange"), star: 5 });

  const members = await teacher.visit(`/pagesAccount/ipa_home/group/groupDetail?groupId=${groupId}`);
  // The pupil has learned one word, and "1学习" finds her row among the members.
  await members.getByRole("listitem").filter({ hasText: "1学习" }).getByRole("button", { name: "学习报告" }).click();
  const month = teacher.on(report);
  await expect(month.getByRole("button", { name: /orange 答对/ })).toBeVisible();
  await teacher.findsNoBarrier();

  // The address stands after the # in the leader's browser. Without that sign it can be opened as
  // it is, so the stranger asks for exactly the same record.
  const door = await stranger.open(new URL(teacher.page.url()).hash.slice(1));
  await expect(door.getByRole("alert")).toContainText("没有权限查看这份学习记录");
  // Checked after the message has come, as the word would also be missing while the page is still
  // loading.
  await expect(stranger.page.getByText("orange")).toHaveCount(0);
});

test("a letter group of a book leads to its words, and no late answer stands under another name", async ({
  learner,
  page,
}) => {
  const { bookId } = await ownBook(learner, { "Unit 1": ["cake", "rain", "lake"] });
  const statistics = await learner.visit(`/pagesA/ipa_home/wordDetail/bookStatics?bookId=${bookId}`);
  // All three words have this sound: cake and lake spell it a-e, rain spells it ai. That makes 3
  // for the sound but only 2 for a-e below.
  await expect(statistics.getByRole("button", { name: "eɪ [3]" })).toBeVisible();
  // Holds back the answer for the first tab, so that it comes in when the second is already open.
  await page.route("**/prefix/book", async (route) => {
    await new Promise((resolve) => setTimeout(resolve, 800));
    await route.continue();
  });
  await statistics.getByRole("button", { name: "词根词缀" }).click();
  await statistics.getByRole("button", { name: "字母组合" }).click();
  const splitVowel = statistics.getByRole("button", { name: "a-e /eɪ/ [2]" });
  await expect(splitVowel).toBeVisible();
  // Longer than the 800 ms above, so the late answer has come. The button found before must still
  // be there to be clicked.
  await page.waitForTimeout(1200);
  await splitVowel.click();
  const list = learner.on(wordList);
  await expect(list.getByRole("listitem")).toHaveCount(2);
});

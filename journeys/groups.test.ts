/*
 * Follows study groups through the eyes of several people, and with them a learner's profile, a
 * child's account and the sending of a wish. Each person is a Learner with a page of their own,
 * and what one does is then looked for on the screen of another. The long first test is one story:
 * the code, the address and the group made early on are needed by the later steps, so their order
 * matters. Where a failure is to be seen, a route aborts one request, and the test looks at what
 * the screen says and keeps.
 */
import { expect, Learner, test } from "./learner";

const square = "/pagesAccount/ipa_home/group/groupStudy";
const detail = "/pagesAccount/ipa_home/group/groupDetail";
/**
 * The hall greets a newcomer with the offer of a match. Its dialog lies over the page, so it must
 * be closed before anything beneath can be tapped.
 */
const declineMatch = ({ page }: Learner) => page.getByRole("dialog").getByRole("button", { name: "关闭" }).click();

test("a teacher's group: joined by code, ranked after studying, told what to do, left and dissolved", async ({
  browser,
  baseURL,
}) => {
  // A context of its own for each, with its own storage. Pages in one context would share the
  // signed-in account, and teacher and pupil would be the same person.
  const someone = async () => new Learner(await (await browser.newContext({ baseURL })).newPage());
  const [teacher, pupil, stranger] = [await someone(), await someone(), await someone()];

  // The teacher makes a private group and takes its code.
  const hall = await teacher.open(square);
  await declineMatch(teacher);
  await hall.getByRole("button", { name: "创建" }).click();
  const form = teacher.page.getByRole("dialog", { name: "创建" });
  await form.getByRole("button", { name: "创建" }).click();
  // An empty name is refused in the form, which stays open, so she can go on filling it in.
  await expect(form.getByRole("alert")).toHaveText("小组名称不能为空");
  await form.getByLabel("小组名称").fill("三班背单词");
  await form.getByLabel("小组简介").fill("每天十个词");
  await form.getByRole("button", { name: "创建" }).click();
  await teacher.hears("新建小组成功");
  // Finds the group's page in the teacher's window whenever it is open, so it serves again after
  // she has gone back to the hall and returned.
  const hers = teacher.on(detail);
  await expect(hers.getByRole("heading", { name: "三班背单词 · 1" })).toBeVisible();
  await teacher.page.goBack();
  await hall.getByRole("button", { name: "我的" }).click();
  const code = await hall.locator("article", { hasText: "三班背单词" }).locator(".code b").innerText();

  // The pupil joins by it, studies, and stands on top.
  const login = await pupil.signIn();
  await pupil.visit(square);
  await declineMatch(pupil);
  // A private group is not shown in the hall to who isn't in it, so the code is his one way in
  // here.
  await expect(pupil.page.getByRole("button", { name: "打开三班背单词" })).toHaveCount(0);
  await pupil.page.getByRole("button", { name: "加入", exact: true }).first().click();
  const joining = pupil.page.getByRole("dialog", { name: "加入" });
  await joining.getByLabel("小组码").fill(code);
  await joining.getByRole("button", { name: "加入" }).click();
  await expect(joining.getByRole("alert")).toHaveText("请写下你在小组里的名字");
  await joining.getByLabel("你在小组里的名字").fill("李小雨");
  await joining.getByRole("button", { name: "加入" }).click();
  await pupil.hears("加入小组成功");
  await expect(pupil.on(detail).getByRole("heading", { name: "三班背单词 · 2" })).toBeVisible();
  // The studied word is committed straight to the server in the pupil's name, without playing
  // through a practice. One word makes the "1学习" that the teacher sees.
  await pupil.page.request.post("/kq/wordreview/commit", {
    data: { wordId: 1, star: 3 },
    headers: { kqkey: login.tokenInfo.accessToken },
  });
  // The teacher opens the group from the hall again and so gets the new ranking. She has studied
  // nothing, which puts the pupil above her.
  await hall.getByRole("button", { name: "打开三班背单词" }).click();
  await expect(hers.getByRole("listitem").first()).toContainText("李小雨");
  await expect(hers.getByRole("listitem").first()).toContainText("1学习");
  await hers
    .getByRole("button", { name: /查看.*的学习记录/ })
    .first()
    .click();
  // Any text of Latin letters and blanks will do, as it is a studied word; which one it is doesn't
  // matter here.
  await expect(
    teacher.page
      .getByRole("dialog")
      .getByText(/^[a-z ]+$/i)
      .first(),
  ).toBeVisible();
  await teacher.page.keyboard.press("Escape");

  // She tells them what to do; the pupil reads it, and can't do the leader's things.
  await hers.getByRole("button", { name: "发布任务" }).click();
  const editor = teacher.page.getByRole("dialog", { name: "发布任务" });
  await editor.getByLabel("任务内容").fill("今晚复习第一单元");
  await editor.getByRole("button", { name: "发布" }).click();
  await teacher.hears("公告已发布");
  await expect(hers.getByText("今晚复习第一单元")).toBeVisible();
  // The part behind the # sign is the app's own address: "#/a/b?id=3" gives "/a/b?id=3". It names
  // this very group, and so the pupil and the stranger can be sent there.
  const address = new URL(teacher.page.url()).hash.slice(1);
  const his = await pupil.visit(address);
  await expect(his.getByText("今晚复习第一单元")).toBeVisible();
  // The pupil leads the list, so the last report is that of the teacher, which he may not open.
  await his.getByRole("button", { name: "学习报告" }).last().click();
  await pupil.hears("只有组长可以查看其他人的学习报告");

  await pupil.findsNoBarrier();

  // A stranger who knows the address sees nothing of it.
  const door = await stranger.open(address);
  await expect(door.getByRole("alert")).toContainText("请先加入小组");
  // Looked at after the alert has come. On a page that is still empty the task would be missing in
  // any case, and the check would prove nothing.
  await expect(door.getByText("今晚复习第一单元")).toHaveCount(0);
  await expect(door.getByRole("alert").getByRole("button", { name: "返回" })).toBeVisible();

  // The pupil leaves, the teacher dissolves the group.
  await his.getByRole("button", { name: "小组设置" }).click();
  await pupil.page.getByRole("button", { name: "退出小组" }).click();
  // The question that follows has a button of the same name; the last one is that which confirms.
  await pupil.page.getByRole("button", { name: "退出小组" }).last().click();
  await pupil.hears("退出小组成功");
  await hers.getByRole("button", { name: "小组设置" }).click();
  await teacher.page.getByRole("button", { name: "删除小组" }).click();
  await teacher.page.getByRole("button", { name: "确定" }).click();
  await teacher.hears("删除小组成功");
});

test("who looks into an open group joins it there, and reads what is to be done", async ({ learner }) => {
  await learner.open(square);
  await declineMatch(learner);
  await learner.page.getByRole("button", { name: "打开小满的英语小队" }).click();
  const group = learner.on(detail);
  // The task board is for members. Its absence here gives a meaning to its appearance after
  // joining, on the same page and without a reload.
  await expect(group.getByText("任务公告")).toHaveCount(0);
  await group.getByRole("button", { name: "加入小组" }).click();
  const joining = learner.page.getByRole("dialog", { name: "加入" });
  await joining.getByLabel("你在小组里的名字").fill("周周");
  await joining.getByRole("button", { name: "加入" }).click();
  await learner.hears("加入小组成功");
  await expect(group.getByText("任务公告")).toBeVisible();
  await expect(group.getByRole("listitem").filter({ hasText: "周周" })).toBeVisible();
  await expect(group.getByRole("button", { name: "加入小组" })).toHaveCount(0);
});

test("where nobody sits at a help desk, the match offer leads into its group", async ({ learner }) => {
  const screen = await learner.open(square);
  const dialog = learner.page.getByRole("dialog");
  await dialog.getByRole("button", { name: "参加" }).click();
  await dialog.getByLabel("你在小组里的名字").fill("周周");
  await dialog.getByRole("button", { name: "加入" }).click();
  await expect(learner.on(detail).getByRole("listitem").filter({ hasText: "周周" })).toBeVisible();
  await learner.page.goBack();
  // The hall was left open while she joined from its dialog, so it must learn of it when she comes
  // back.
  await expect(screen.locator("article", { hasText: "Velmo 背词联赛" })).toContainText("已加入");
});

test("a learner gets a face and a name, and switches a child's account on and off", async ({ learner }) => {
  const me = await learner.open("/pages/mine/my");
  await me.getByRole("button", { name: "选择头像" }).click();
  await learner.page.getByRole("tab", { name: "Velmo熊丫" }).click();
  await learner.page.getByRole("button", { name: "选择头像 1", exact: true }).click();
  await learner.hears("修改头像成功");
  await me.getByRole("button", { name: "🍄" }).first().click();
  await learner.page.getByPlaceholder("输入新昵称").fill("豆豆");
  await learner.page.getByRole("button", { name: "保存名字" }).click();
  await expect(me.getByText("豆豆✏️")).toBeVisible();

  await me.getByRole("button", { name: "子账号" }).click();
  const sheet = learner.page.getByRole("dialog", { name: "子账号" });
  await sheet.getByRole("switch").first().click();
  await learner.hears("操作成功");
  // The first switch has gone through and the account is on. Now the request is lost, and the
  // switch must stay on, as the server has it, rather than show what she tapped.
  await learner.page.route("**/kq/seed/user/updateattachuser", (route) => route.abort());
  await sheet.getByRole("switch").first().click();
  await learner.hears("网络异常");
  await expect(sheet.getByRole("switch").first()).toHaveAttribute("aria-checked", "true");
});

test("a wish reaches us once, with its picture, also when the first try fails", async ({ learner }) => {
  const page = await learner.open("/pagesAccount/mine/wishPool");
  await expect(page.getByRole("button", { name: "提交心愿" })).toBeDisabled();
  await page.getByLabel("心愿").fill("想要下雨天模式");
  const ids: string[] = [];
  // Notes the id of each try and loses the first. The app can't know whether a lost request
  // arrived.
  await learner.page.route("**/kq/seed/wish-pool/submit", async (route) => {
    ids.push((route.request().postDataJSON() as { requestId: string }).requestId);
    await (ids.length === 1 ? route.abort() : route.continue());
  });
  await page.getByRole("button", { name: "提交心愿" }).click();
  await expect(page.getByRole("alert")).toBeVisible();
  await page.getByRole("button", { name: "提交心愿" }).click();
  await expect(page.getByText("心愿已收到")).toBeVisible();
  // The second try carries the id of the first, by which a server can tell that it is the same
  // wish and not another one.
  expect(ids[1]).toBe(ids[0]);
  await page.getByRole("button", { name: "完成" }).click();
  await expect(learner.on("/pages/ipa_home/words/wordHome")).toBeVisible();
});

import type { Locator } from "@playwright/test";
import { expect, Learner, test } from "./learner";

const detective = "/pagesDetective/video";
const levels = { "100L–200L": "easy", "200L–500L": "fit", "501L–700L": "challenge" };

type Task = { order: string[] } | { choose: string[] } | { match: Record<string, string> };
/** What the buttons say in a story of this kind, and what stands above its tasks. */
type Words = { goOn: string; conclude: string; progress: string };
/** `answers` and `proof` are those to the last questions. */
type Story = { id: string; words: Words; episodes: Task[][]; answers: string[]; proof: string[]; ending: string };

const detectives: Words = { goOn: "继续调查", conclude: "提交推理", progress: "调查进度" };
const train: Story = {
  id: "night-train",
  words: detectives,
  episodes: [
    [
      { order: ["列车员锁上车厢", "小鸟叫了十二声", "蒂克太太给钟上发条", "米娅醒来，什么也没听见"] },
      { choose: ["上发条的小钥匙"] },
    ],
    [{ choose: ["还在这节车厢里"] }, { choose: ["他闻架子上的粉，没打喷嚏", "罗莎一开门，他打了喷嚏"] }],
    [
      {
        match: {
          斯通先生: "外公和他打了十一局牌",
          罗莎: "录音里的呼噜声",
          本: "录音里一遍遍说“求你别打了”",
          波茨先生: "没有证明，只有他自己的话",
        },
      },
    ],
    [
      { choose: ["厨房里有座钟在嘀嗒嘀嗒地走", "小红钟过了一分钟还是七点二十"] },
      { choose: ["小偷把钥匙也拿走了", "奥斯卡两点该上发条，四点还在叫"] },
    ],
  ],
  answers: ["波茨先生", "想按时醒来"],
  proof: ["看不见的嘀嗒声", "四声布谷"],
  ending: "The Best Alarm Clock in the World",
};
const fair: Story = {
  id: "school-fair",
  words: detectives,
  episodes: [
    [
      { order: ["鲍勃得到金星", "汤姆把牌子看了两遍", "大家跑出去看老师们赛跑", "鲍勃不见了"] },
      { choose: ["鲍勃的金星"] },
    ],
    [{ choose: ["草地上有两道印子", "小推车有一个轮子"] }, { choose: ["在妈妈怀里"] }],
    [
      {
        match: {
          希尔先生: "和乐队在一起，大家都听见了",
          佩珀先生: "追着鸡蛋跑，大家都看见了",
          莫斯太太: "一个人吃蛋糕，没人看见",
        },
      },
      { choose: ["用最好的南瓜做汤"] },
    ],
    [
      { choose: ["印子有两道，她的车只有一个轮子", "小偷没有拿走第一名的金星"] },
      { choose: ["圆圆的", "有太阳和泥土的味道", "每天晚上有汤姆读故事"] },
    ],
  ],
  answers: ["汤姆", "不想让鲍勃变成汤"],
  proof: ["妈妈怀里的露西", "四点钟"],
  ending: "Three Hundred Bobs",
};

const lighthouse: Story = {
  id: "lighthouse",
  words: detectives,
  episodes: [
    [{ order: ["灯塔忽然黑了", "灯塔闪了八下", "灯塔闪了九下", "船长掉转船头"] }, { choose: ["他以为那不是他的小镇"] }],
    [{ choose: ["芬奇先生要站在凳子上才够得着", "多特站在凳子上也够不着"] }, { choose: ["两个晚上，灯错得一模一样"] }],
    [
      {
        match: {
          芬奇先生: "在厨房里下棋，盘盘都赢",
          霍恩船长: "和米娅一起站在水边",
          多特: "睡着了，鼻子上盖着书",
          大个子吉姆: "提着水上楼以后，没人再看见",
        },
      },
      { choose: ["在外公屁股底下"] },
    ],
    [
      { choose: ["HI（嗨）"] },
      { choose: ["诺拉说“嗨”，吉姆张开嘴，只说出“鱼”", "开会时吉姆站起来，说到一半，又成了“鱼”"] },
    ],
  ],
  answers: ["大个子吉姆", "想说一声“嗨”，嘴上却说不出"],
  proof: ["外公坐着的凳子", "只会说“鱼”"],
  ending: "The Biggest Hi in the World",
};

const baker: Story = {
  id: "singing-baker",
  words: { goOn: "继续实验", conclude: "提交结论", progress: "实验进度" },
  episodes: [
    [
      { order: ["水壶响了", "贝洛先生开始唱歌", "格雷先生用扫帚敲墙", "波波喝刚刚好的牛奶"] },
      { choose: ["没有人唱歌", "贝洛先生的两根手指红红的", "面包扁得像盘子"] },
    ],
    [{ choose: ["有没有人唱歌", "放的地方是热还是冷"] }, { choose: ["只要暖和，没有歌也能变大"] }],
    [
      {
        match: {
          "蓝：冷水": "先睡着，洗了温水澡又醒了",
          "黄：温水": "一小时后有橙子那么大",
          "红：烫水": "站起来一会儿，躺下后再也没醒",
        },
      },
      { choose: ["它在暖和的地方放了一整天，还是没醒"] },
    ],
    [
      { choose: ["贝洛先生每天用烫水，面包却总是很大", "酵母在烫水里再也没有醒"] },
      { choose: ["大碗上面的白气没有了", "波波的牛奶刚刚好了"] },
    ],
  ],
  answers: ["水生气了", "唱完了，烫水也变温了"],
  proof: ["三个气球", "半个小时"],
  ending: "A Hundred Candles",
};
const cow: Story = {
  id: "cow-at-sea",
  words: { goOn: "继续探索", conclude: "提交报告", progress: "探索进度" },
  episodes: [
    [{ choose: ["他的旧地图上写着"] }, { choose: ["脚印一直走进海里", "奶牛旁边没有人走过"] }],
    [
      {
        match: {
          游过去: "背上的旧灰尘全洗掉了",
          坐船去: "脚上没有沙子，也没有盐",
          蹚水去: "背上有旧灰尘，膝盖以下有沙子和盐",
        },
      },
      { order: ["沙子一直到最后一级台阶", "来了一场大风暴", "沙子不见了", "芬恩用鼻子找到了沙子"] },
    ],
    [
      { choose: ["他们每天都晚五十分钟"] },
      { choose: ["奶牛去沙滩时，他的船正陷在泥里", "沙滩上，奶牛旁边没有人走过"] },
    ],
    [{ choose: ["铃声一直往海上去，没有停", "小小的踩水声"] }, { choose: ["那儿的水很浅"] }],
  ],
  answers: ["水低时，从沙子上走过去", "一点二十分，体育课"],
  proof: ["站着的海鸥", "每天晚一节课"],
  ending: "Victoria’s Road",
};

const check = (screen: Locator) => screen.getByRole("button", { name: "确认我的发现" }).click();

/** As a finger does it. */
async function answer(screen: Locator, task: Task) {
  if ("choose" in task)
    for (const name of task.choose)
      await screen.getByRole("radio", { name }).or(screen.getByRole("checkbox", { name })).click();
  if ("order" in task)
    for (const [at, name] of task.order.entries())
      for (const row = screen.locator("ol li", { hasText: name }); !(await row.innerText()).startsWith(`${at + 1}.`);)
        await row.getByRole("button", { name: "上移" }).click();
  if ("match" in task)
    for (const [left, right] of Object.entries(task.match)) {
      await screen.getByRole("button", { name: `${left} 请选择` }).click();
      await screen.page().getByRole("dialog").getByRole("button", { name: right }).click();
    }
  await check(screen);
}
async function conclude(screen: Locator, { answers, proof, words }: Pick<Story, "answers" | "proof" | "words">) {
  for (const name of answers) await screen.getByRole("radio", { name }).click();
  for (const name of proof) await screen.getByRole("checkbox", { name }).click();
  await screen.getByRole("button", { name: words.conclude }).click();
}

for (const story of [train, fair, lighthouse, baker, cow])
  for (const [label, level] of Object.entries(levels))
    test(`${story.id} at ${label}: the yellow button leads from the first line to the ending`, async ({ learner }) => {
      const file = await learner.open(`${detective}/themeCase?caseUid=${story.id}`);
      const [text, page] = [learner.on(`${detective}/themeReader`), learner.page];
      const chooseLevel = async () => {
        await expect(text.getByRole("button", { name: "选择难度" })).toHaveText("200L–500L");
        if (level === "fit") return;
        await text.getByRole("button", { name: "选择难度" }).click();
        await page.getByRole("dialog").getByRole("button", { name: label }).click();
      };
      for (const [at, tasks] of story.episodes.entries()) {
        await file.getByRole("button", { name: story.words.goOn }).click();
        // Each episode begins in the middle.
        await chooseLevel();
        await expect(text.locator("[data-line]").first()).toHaveAttribute(
          "data-line",
          `${story.id}-ep-${at + 1}-${level}-a1`,
        );
        for (const [index, task] of tasks.entries()) {
          await answer(text, task);
          await expect(text).toContainText(`${story.words.progress} ${index + 1} / ${tasks.length}`);
        }
        await text.getByRole("button", { name: "完成本集" }).click();
      }
      await file.getByRole("button", { name: story.words.conclude }).click();
      await conclude(learner.on(`${detective}/themeDeduction`), story);
      const report = learner.on(`${detective}/themeReport`);
      await expect(report).toContainText("独立推理，证据连起来了！");
      if (story.words === detectives) await report.getByRole("button", { name: "阅读第 5 集结局" }).click();
      else {
        await report.getByRole("button", { name: "返回主题故事" }).click();
        await file.getByRole("button", { name: "阅读结局" }).click();
      }
      await expect(text.getByRole("heading", { name: story.ending })).toBeVisible();
      await chooseLevel();
      await expect(text.locator("[data-line]").first()).toHaveAttribute("data-line", `${story.id}-ep-5-${level}-a1`);
      await text.getByRole("button", { name: "完成本集" }).click();
      await expect(file.getByRole("button", { name: "阅读结局" })).toBeVisible();
    });

test("mistakes, hints and the answer for a star; a reload and another phone find her place", async ({
  learner,
  page,
  browser,
}) => {
  const text = await learner.open(`${detective}/themeReader?episodeUid=night-train-ep-1`);
  await text.getByRole("button", { name: "完成本集" }).click();
  await learner.hears("先完成本集主题任务吧");
  const hint = (name: string) => text.getByRole("button", { name }).click();
  await check(text);
  await expect(text).toContainText("顺序还不对");
  await text.getByRole("button", { name: "上移 米娅醒来" }).click();
  await hint("请 Miss Zolu 给个提示");
  await expect(text).toContainText("有三件能在原文里找到时间");
  // What she has put together is still there.
  await expect(text.locator("ol li").first()).toContainText("米娅醒来");
  await hint("再给我一点提示");
  await page.reload();
  await expect(text).toContainText("从锁门开始排");
  await expect(text.getByRole("button", { name: "提示已全部展开" })).toBeDisabled();
  await check(text);
  await hint("看答案，会少一颗星");
  await expect(text).toContainText("顺序是：“列车员锁上车厢”");
  const [first, second] = train.episodes[0]!;
  // Its reply is lost on the way; the same answer counts once.
  await page.route("**/interaction/submit", async (route) => (await route.fetch(), await route.abort()), { times: 1 });
  await answer(text, first!);
  await learner.hears("提交失败，请重试");
  await check(text);
  await expect(text).toContainText("找对了！");

  const other = await browser.newContext({ viewport: { width: 375, height: 812 }, locale: "zh-CN" });
  const phone = new Learner(await other.newPage(), learner.mobile);
  const there = await phone.open(`${detective}/themeReader?episodeUid=night-train-ep-1`);
  await expect(there).toContainText("调查进度 1 / 2");
  await answer(there, second!);
  await there.getByRole("button", { name: "线索本" }).click();
  await expect(phone.on(`${detective}/themeClues`)).toContainText("已收集 2 条线索");
  await other.close();
});

test("a kind of story that isn't there yet says so, and leads nowhere", async ({ learner, page }) => {
  await page.route(/theme-story\/(series|case)\/detail/, async (route) => {
    const reply = (await (await route.fetch()).json()) as { datas: object };
    await route.fulfill({ json: { ...reply, datas: { ...reply.datas, gameplayType: "PUPPET_SHOW" } } });
  });
  const series = await learner.open(`${detective}/themeSeries?seriesUid=famous-nose`);
  await expect(series).toContainText("当前版本暂不支持该主题玩法，请升级后继续");
  await series.getByRole("button", { name: "夜车上的布谷鸟" }).click();
  await learner.on(`${detective}/themeCase`).getByRole("button", { name: "升级后继续" }).click();
  await expect(page.getByRole("dialog")).toContainText("需要升级");
  await page.getByRole("dialog").getByRole("button", { name: "确定" }).click();
  await expect(learner.on(`${detective}/themeCase`)).toBeVisible();
});

test("the ending stays sealed, by its address too; whoever asks is told, and reads it then", async ({ learner }) => {
  const ending = `${detective}/themeReader?episodeUid=school-fair-ep-5&caseUid=school-fair`;
  const sealed = await learner.open(ending);
  await expect(sealed).toContainText("完成最终任务，就能打开结局");
  await expect(sealed).not.toContainText("Bobs");
  const text = learner.on(`${detective}/themeReader`);
  for (const [at, tasks] of fair.episodes.entries()) {
    await learner.visit(`${detective}/themeReader?episodeUid=school-fair-ep-${at + 1}`);
    for (const [index, task] of tasks.entries()) {
      await answer(text, task);
      await expect(text).toContainText(`调查进度 ${index + 1} / ${tasks.length}`);
    }
  }
  await text.getByRole("button", { name: "提交推理" }).click();
  const deduction = learner.on(`${detective}/themeDeduction`);
  await conclude(deduction, { ...fair, answers: ["莫斯太太", fair.answers[1]!] });
  const report = learner.on(`${detective}/themeReport`);
  await expect(report).toContainText("她的车只有一个轮子");
  await expect(report).not.toContainText("完整解释");
  await report.getByRole("button", { name: "再完成一次" }).click();
  await deduction.getByRole("button", { name: "一起看解释" }).click();
  await learner.page.getByRole("dialog").getByRole("button", { name: "查看解释" }).click();
  await expect(report).toContainText("和伙伴一起完成复盘");
  await learner.visit(ending);
  await expect(text.getByRole("heading", { name: fair.ending })).toBeVisible();
});

test("a line that a link names stays in sight while the pictures come, and lets her go on to another", async ({
  learner,
  page,
}) => {
  let show = () => {};
  const asked = new Promise<void>((resolve) => (show = resolve));
  await page.route("**/*.webp*", async (route) => {
    await asked;
    await route.continue();
  });
  const episode = `${detective}/themeReader?episodeUid=night-train-ep-1&levelCode=FIT&sentenceAnchor=a15`;
  const text = await learner.open(episode);
  const line = text.locator("[data-line$='-a15']");
  await expect(line).toBeInViewport();
  show();
  const pictures = text.locator("article img");
  await expect
    .poll(() => pictures.evaluateAll((all: HTMLImageElement[]) => all.length > 0 && all.every((one) => one.complete)))
    .toBe(true);
  await expect(line).toBeInViewport();

  const next = text.locator("[data-line$='-a16']");
  await next.scrollIntoViewIfNeeded();
  const topOf = async () => (await next.boundingBox())!.y;
  const before = await topOf();
  await next.locator("[data-word]").first().click();
  await expect(next.getByRole("button", { name: "收藏" })).toBeVisible();
  expect(Math.abs((await topOf()) - before)).toBeLessThan(30);
  // She reads in English, and asks for the Chinese where she needs it.
  await expect(next).not.toContainText(/[\u3400-\u9fff]/);
  await next.getByRole("button", { name: "显示翻译" }).click();
  await expect(next).toContainText(/[\u3400-\u9fff]/);
});

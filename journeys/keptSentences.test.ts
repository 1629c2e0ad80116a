import { expect, Learner, test } from "./learner.ts";

const kept = "/pagesMedia/video/sentenceFavorites";
const reading = "/pagesReading";

/** A line far down in a text of each kind, as its own reader shows it. */
const places = [
  {
    source: "节目",
    text: "/pagesMedia/video/mediaStudy?id=cook-01&mode=read",
    row: ".slip",
    line: "This is really good!",
  },
  {
    source: "时文",
    text: `${reading}/video/readingReader?articleUid=ants-on-stilts`,
    row: "[data-line]",
    line: "Then they glued tiny pieces",
  },
  {
    source: "分级阅读",
    text: `${reading}/chapters/reader?bookId=left-shoes&articleId=left-shoes-1`,
    row: "[data-line]",
    line: "Mia takes her notebook.",
  },
  {
    source: "主题故事",
    text: "/pagesDetective/video/themeReader?episodeUid=night-train-ep-1",
    row: "[data-line]",
    line: "because she heard nothing at all",
  },
];

test("a sentence of each kind is kept in its reader, leads back to its line, and is nobody else's", async ({
  learner,
  page,
}) => {
  await learner.signIn();
  for (const { text, row, line } of places) {
    const lines = (await learner.visit(text)).locator(row);
    const place = lines.filter({ hasText: line });
    await place.locator("[data-word]").first().click();
    await place.getByRole("button", { name: /^收藏/ }).click();
    await expect(place.getByRole("button", { name: "取消收藏" })).toBeVisible();
    // She stops elsewhere, so that her place in the text can't lead her back to the line.
    await lines.first().locator("[data-word]").first().click();
    await expect(place).not.toBeInViewport();
  }

  const screen = await learner.visit(kept);
  const sentences = screen.getByRole("article");
  await expect(sentences).toHaveCount(places.length);
  for (const { source, text, row, line } of places) {
    const sentence = sentences.filter({ hasText: line });
    await sentence.getByRole("button", { name: `${source} · ` }).click();
    await expect(learner.on(text).locator(row, { hasText: line })).toBeInViewport();
    await page.goBack();
    await expect(sentence).toBeVisible();
  }

  // Each kind is let go at an address of its own.
  for (const [at, { line }] of places.entries()) {
    const letGo = sentences.filter({ hasText: line }).getByRole("button", { name: "取消" });
    await page.route("**/update", (route) => route.fulfill({ json: { status: 4000, datas: null, message: "" } }));
    await letGo.click();
    await learner.hears("取消失败，收藏已保留");
    await expect(sentences).toHaveCount(places.length - at);
    await page.unroute("**/update");
    // The last one stays, for the others to find nothing of it.
    if (at === places.length - 1) break;
    await letGo.click();
    await expect(sentences).toHaveCount(places.length - at - 1);
  }
  await page.reload();
  await expect(sentences).toHaveCount(1);

  const stranger = new Learner(page);
  await expect(await stranger.open(kept)).toContainText("还没有收藏句子");
});

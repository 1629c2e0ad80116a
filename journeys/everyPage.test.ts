/*
 * Opens every address in `pages` as one and the same learner, waits until nothing is loading any
 * more, and fails if the barrier check finds something or the browser has reported an error. A
 * separate test reads the app's route table and asks that each address whose page exists is named
 * in one of the two lists. So a new page has to be entered in `pages`, where it gets a test of its
 * own, or in `playedElsewhere`, where it gets none here.
 */
import { existsSync, readFileSync } from "node:fs";
import { expect, Learner, test } from "./learner";

const wordList = "/pagesD/ipa_home/words/bookWordsList";
const practice = "/pagesB/ipa_home/wordsPractice";
const words = "wordIds=1|2|3|4|5";
const reading = "/pagesReading/video";
const ants = "articleUid=ants-on-stilts&bodyVersion=1";

/** Every page as the learner with three weeks behind her finds it, a line each. */
const pages = [
  "/pages/ipa_home/words/wordHome",
  "/pages/common/webview?url=/terms/agreement.html&title=用户协议",
  "/pages/login/login",
  "/pages/video/index",
  "/pagesMedia/video/mediaStudy?id=cook-01",
  "/pagesMedia/video/followPractice?id=cook-01",
  "/pagesMedia/video/listeningPractice?id=cook-01",
  "/pagesMedia/video/favoriteSentencePractice?mode=fill",
  "/pagesMedia/video/shadow",
  "/pagesMedia/video/search",
  "/pagesMedia/video/sentenceFavorites",
  "/pagesMedia/video/userLibrary",
  "/pages/pet/index?view=plain",
  "/pages/mine/my",
  "/pagesA/ipa_home/wordDetail/wordDetail?words=rainbow",
  "/pagesA/ipa_home/wordDetail/bookSentence?bookId=101",
  "/pagesA/ipa_home/wordDetail/bookStatics?bookId=3",
  "/pagesA/ipa_home/wordDetail/report",
  `/pagesA/ipa_home/wordDetail/passage?bookId=2&unitId=${encodeURIComponent("Unit 1 At the Zoo")}`,
  "/pagesAccount/ipa_home/ipaSearch/ipaSearch",
  "/pagesAccount/ipa_home/group/groupStudy",
  "/pagesAccount/mine/proxy",
  "/pagesAccount/mine/wishPool",
  "/pagesAccount/index/index",
  "/pagesB/ipa_home/accent/britishAccent",
  "/pagesC/ipa_home/letterSpeakInfo/LetterSpeakAndWriteInfo",
  "/pagesC/ipa_home/books/mySenBooks",
  "/pagesC/ipa_home/books/myWordBooks",
  "/pagesD/ipa_home/words/bookList",
  "/pagesD/ipa_home/words/findPicture",
  "/pagesD/ipa_home/words/bookWords?bookId=3",
  "/pagesD/ipa_home/words/myBooks",
  "/pagesD/ipa_home/words/reviewList",
  "/pagesD/ipa_home/words/unitList?bookId=3&type=14",
  `/pagesD/ipa_home/words/wordPlayer?${words}`,
  `${wordList}?from=2`,
  `${wordList}?from=5`,
  `${wordList}?from=9`,
  `${practice}/WordsPractice?type=5&${words}`,
  `${practice}/WordsPracticeAll?type=10&${words}`,
  `${practice}/WordsPracticeNew?${words}`,
  `${practice}/WordsPracticeSen?bookId=101&unitId=${encodeURIComponent("Unit 1 Good Morning!")}&from=7&pageIndex=4`,
  `${practice}/WordsPracticeCard?cardIds=299,324`,
  "/pagesD/socratic/study",
  "/pagesD/ipa_home/words/cardBooks",
  "/pagesD/ipa_home/words/card?legacy=1",
  `${wordList}?from=8&cardBookId=1`,
  `${reading}/readingCategory?categoryUid=science&name=${encodeURIComponent("科学")}`,
  `${reading}/readingDetail?${ants}`,
  `${reading}/readingReader?${ants}`,
  "/pagesReading/chapters/library",
  "/pagesReading/chapters/book?bookId=left-shoes",
  "/pagesReading/chapters/reader?bookId=left-shoes&articleId=left-shoes-1",
  `${reading}/readingQuestions?${ants}`,
  `${reading}/readingCloze?${ants}`,
  `${reading}/readingReport?${ants}`,
  `${reading}/readingLexile`,
  `${wordList}?readingArticleUid=ants-on-stilts&readingBodyVersion=1`,
  "/pagesDetective/video/themeSeries?seriesUid=famous-nose",
  "/pagesDetective/video/themeCase?caseUid=night-train",
  "/pagesDetective/video/themeReader?episodeUid=night-train-ep-1",
  "/pagesDetective/video/themeClues?caseUid=night-train",
  "/pagesDetective/video/themeDeduction?caseUid=night-train",
  `/pagesB/ipa_home/cardLevel/cardLevelMain?fromType=2&${words}`,
  `${practice}/WordGameMenu?${words}`,
  `${practice}/WordPairGame?${words}`,
  `${practice}/Xiaoxiaole?${words}`,
  `${practice}/Cilegeci?${words}`,
  `${practice}/Salitaire?categorys=animals|fruit|clothes|colours`,
];

/** Pages that only lead on, or that nothing but the way to them can open. */
const playedElsewhere = [
  "/pagesAccount/ipa_home/group/groupDetail",
  "/pagesDetective/video/themeReport",
  "/pages/index/index",
  "/pagesD/ipa_home/wordsScene/sceneStudy",
  `${practice}/WordTestReport`,
];

test("no page is missing here", () => {
  const source = new URL("../app/src/", import.meta.url);
  // The table is read as text, so this depends on how it is laid out: a quoted address that begins
  // with a slash, and `file` as the first property behind it. An entry written in another way
  // isn't matched, and nobody would miss it.
  const routes = readFileSync(new URL("routes.ts", source), "utf8").matchAll(/"(\/[^"]+)": \{\s*file: "([^"]+)"/g);
  // An address may stand in the table before its page is written; it counts from the moment its
  // `.vue` file exists.
  const written = [...routes].filter(([, , file]) => existsSync(new URL(`features/${file}.vue`, source)));
  // What follows the question mark is cut off, so `/pagesMedia/video/mediaStudy?id=cook-01`
  // answers for `/pagesMedia/video/mediaStudy`, and several entries may stand for one page.
  const listed = [...pages.map((url) => url.split("?")[0]), ...playedElsewhere];
  // If the pattern matched nothing, the comparison below would have nothing to compare and would
  // pass.
  expect(written.length).toBeGreaterThan(15);
  expect(written.map(([, address]) => address).filter((address) => !listed.includes(address))).toEqual([]);
});

// The address is part of the title, and titles in a file must differ, so the same address can't be
// listed twice.
for (const url of pages) {
  test(`${url} keeps nobody out`, async ({ page }) => {
    const learner = new Learner(page, "13800000000");
    // Both listeners are in place before the page opens, or errors from its first moments would be
    // lost.
    const broken: string[] = [];
    page.on("pageerror", (error) => broken.push(error.message));
    page.on("console", (message) => message.type() === "error" && broken.push(message.text()));
    await learner.open(url);
    // The barrier check should meet the finished page and not its placeholder.
    await expect(page.getByRole("status", { name: /加载/ })).toHaveCount(0);
    await learner.findsNoBarrier();
    expect(broken).toEqual([]);
  });
}

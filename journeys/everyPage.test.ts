import { expect, Learner, test } from "./learner";

const wordList = "/pagesD/ipa_home/words/bookWordsList";
const practice = "/pagesB/ipa_home/wordsPractice";
const words = "wordIds=1|2|3|4|5";

/** Every page as the learner with three weeks behind her finds it. */
const pages = [
  "/pages/ipa_home/words/wordHome",
  "/pages/mine/my",
  "/pagesA/ipa_home/wordDetail/wordDetail?words=rainbow",
  "/pagesAccount/ipa_home/ipaSearch/ipaSearch",
  "/pagesC/ipa_home/books/myWordBooks",
  "/pagesD/ipa_home/words/bookList",
  "/pagesD/ipa_home/words/bookWords?bookId=3",
  "/pagesD/ipa_home/words/myBooks",
  "/pagesD/ipa_home/words/reviewList",
  "/pagesD/ipa_home/words/unitList?bookId=3&type=14",
  `${wordList}?from=2`,
  `${wordList}?from=5`,
  `${wordList}?from=9`,
  `${practice}/WordsPractice?type=5&${words}`,
  `${practice}/WordsPracticeAll?type=10&${words}`,
  `${practice}/WordsPracticeNew?${words}`,
];

for (const url of pages) {
  test(`${url} keeps nobody out`, async ({ page }) => {
    const learner = new Learner(page, "13800000000");
    const broken: string[] = [];
    page.on("pageerror", (error) => broken.push(error.message));
    page.on("console", (message) => message.type() === "error" && broken.push(message.text()));
    await learner.open(url);
    await expect(page.getByRole("status", { name: /加载/ })).toHaveCount(0);
    await learner.findsNoBarrier();
    expect(broken).toEqual([]);
  });
}

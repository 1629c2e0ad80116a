/*
 * Gives the journeys their common steps: opening a run, answering on its screen, and asking the
 * server directly. practise adds the book, takes its first words and returns them with the screen,
 * which the other helpers then work on. Options are covered at first, so the answering helpers
 * uncover them before they choose. ask signs in and posts beside the page, and idOf, ownBook and
 * today are built on it.
 */
import type { Body, Path, Reply, WordRow } from "@velmo/protocol";
import type { Locator } from "@playwright/test";
import { expect, type Learner } from "./learner.ts";

export const practice = "/pagesB/ipa_home/wordsPractice/WordsPractice";
export const report = "/pagesB/ipa_home/wordsPractice/WordTestReport";
/**
 * Each address already has a query, so callers add their own parts with "&".
 */
export const pages = {
  "choose the word": `${practice}?type=7`,
  "fill the gap": `${practice}?type=8`,
  spell: `${practice}?type=3`,
  "read aloud": `${practice}?type=6`,
  "learn quickly": "/pagesB/ipa_home/wordsPractice/WordsPracticeNew?from=8",
  pieces: `${practice}?type=1`,
  "letters of each sound": `${practice}?type=2`,
  "her own stages": "/pagesB/ipa_home/wordsPractice/WordsPracticeAll?type=10",
};
/**
 * The book that practise takes its words from; today counts inUnits in this one only.
 */
export const bookId = "1";

/** What the server says to this learner, whatever her screen shows. */
export async function ask<P extends Path>(learner: Learner, path: P, body: Body<P>): Promise<Reply<P>> {
  // Sent through page.request and not by the page itself, so handlers set with page.route don't
  // touch it.
  const { tokenInfo } = await learner.signIn();
  const reply = await learner.page.request.post(path, {
    data: body,
    headers: { kqkey: tokenInfo.accessToken, timestamp: String(Date.now()) },
  });
  return ((await reply.json()) as { datas: Reply<P> }).datas;
}

export const idOf = async (learner: Learner, word: string) =>
  (await ask(learner, "/kq/seed/word/searchword/v2", { word })).list[0]!.wordId;

/** A book of her own; each unit with its words. */
export async function ownBook(learner: Learner, contents: Record<string, string[]>, bookName = "我的词书") {
  const { bookId } = await ask(learner, "/kq/seed/word/book/units/v2/create-book", {
    requestId: bookName,
    bookName,
    kind: "word",
  });
  const units: Record<string, number> = {};
  for (const [name, words] of Object.entries(contents)) {
    // The unit has to exist before words can be put in, as the import needs its id. The reply
    // names the new unit as the selected one.
    units[name] = (
      await ask(learner, "/kq/seed/word/book/units/v2/manage", { bookId, kind: "word", action: "create", name })
    ).selectedUnitId!;
    await ask(learner, "/kq/seed/word/book/units/v2/contents", {
      operation: "importWords",
      bookId,
      tagId: units[name],
      word: words.join("|"),
    });
  }
  // Asks the server anew at each call, so it also shows changes made since the book was created.
  const wordsIn = async (unit: string) =>
    (await ask(learner, "/kq/seed/word/book/tags/v3", { bookId, tagId: units[unit]! })).list.map(({ word }) => word);
  return { bookId, units, wordsIn, address: `/pagesD/ipa_home/words/bookWords?bookId=${bookId}&from=1` };
}

/** On the first question of a run through the first words of her new book. */
export async function practise(learner: Learner, kind: keyof typeof pages, count: number) {
  // The book has to be hers before its words are asked for.
  await ask(learner, "/kq/seed/word/user/addbook", { bookId });
  const { list } = await ask(learner, "/kq/wordreview/study", { bookId });
  // Gives fewer words than count if the list is shorter.
  const words = list.slice(0, count);
  const screen = await learner.visit(
    `${pages[kind]}&practiceBookId=${bookId}&wordIds=${words.map((word) => word.wordId).join("|")}`,
  );
  return { words, screen };
}

/** A run whose questions come before the tunnel begins; there she answers them all rightly. */
export async function practiseInTunnel(learner: Learner, count: number) {
  const { page } = learner;
  // A set, because a question may be fetched more than once and should still count as one word.
  const asked = new Set<unknown>();
  // Has to listen before the run opens, or the first questions would be missed and the poll below
  // would never reach count.
  page.on("requestfinished", (request) => {
    if (request.url().endsWith("/word/detail/id/v2")) asked.add(request.postDataJSON().wordId);
  });
  const { words, screen } = await practise(learner, "choose the word", count);
  await expect.poll(() => asked.size).toBe(count);
  // Stays off when this returns; the caller switches the network on again.
  await page.context().setOffline(true);
  for (const [place, word] of words.entries()) {
    await at(screen, `${place + 1}/${count}`);
    await answerRight(screen, word);
  }
  await expect(learner.on(report)).toContainText("100%首次正确率");
}

/**
 * The button changes its name: "去学习" while a lesson is still to come, NEXT otherwise. It also
 * carries the place, such as "2/3", which at reads.
 */
export const next = (screen: Locator) => screen.getByRole("button", { name: /NEXT|去学习/ });
/**
 * Exact, so that "apple" doesn't also find "pineapple".
 */
export const option = (screen: Locator, word: WordRow) => screen.getByRole("button", { name: word.word, exact: true });
export const at = (screen: Locator, place: string) => expect(next(screen)).toContainText(place);

export async function uncover(screen: Locator) {
  // The click waits for the button, so after a right answer this also waits for the next question.
  await screen.getByRole("button", { name: "点击显示选项" }).click();
}
export async function answerRight(screen: Locator, word: WordRow) {
  await uncover(screen);
  await option(screen, word).click();
}
export async function answerWrong(screen: Locator, word: WordRow) {
  await uncover(screen);
  // Takes the first option that doesn't contain the word, whichever that is.
  await screen.locator(".option").filter({ hasNotText: word.word }).first().click();
}

/** By its meaning; where that isn't offered, "都不对" is right. */
export async function chooseMeaning(screen: Locator, word: WordRow, isRight = true) {
  await uncover(screen);
  // tranMemo is a list written as JSON; its first entry is the meaning looked for among the
  // options.
  const meaning = (JSON.parse(word.tranMemo) as string[])[0]!;
  const right = screen.locator(".option").filter({ hasText: meaning });
  // count looks once and doesn't wait, so the options have to be uncovered by then.
  const answer = (await right.count()) ? right : screen.getByRole("button", { name: "都不对" });
  // A wrong choice is one without the text of the right answer, which also works where "都不对" is
  // the right one.
  await (isRight ? answer : screen.locator(".option").filter({ hasNotText: (await answer.textContent())! }))
    .first()
    .click();
}
/** Blanks and hyphens stand there already. */
export const lettersOf = ({ word }: WordRow) => word.replaceAll(/[^a-z]/gi, "");
export async function spell(screen: Locator, word: WordRow) {
  // Keys go to the page and not to a field, so typing wouldn't wait for the question by itself.
  await expect(screen.getByLabel("第1个字母 空")).toBeVisible();
  // "ice-cream" is typed as "icecream".
  await screen.page().keyboard.type(lettersOf(word).toLowerCase());
}

/** Today as the server has it after everything has arrived: new words learned, and how each went. */
export async function today(learner: Learner) {
  // Four separate requests, so an answer arriving in between may show in one number and not yet in
  // another. Callers poll where answers can still be on their way.
  const { todayStudyCount } = await ask(learner, "/kq/seed/word/book/index", {});
  const { list: week } = await ask(learner, "/kq/wordreview/user/daka/list", {});
  const { units } = await ask(learner, "/kq/seed/word/book/units/list", { bookId });
  const { studiedWordIds } = await ask(learner, "/kq/seed/word/user/review/abhs/list", {});
  const checkedIn = week.find((day) => day.current)!.studyWords.map(({ word, flag }) => [word, flag]);
  return {
    learned: todayStudyCount,
    checkedIn,
    inUnits: units.reduce((sum, unit) => sum + unit.studied, 0),
    inPlan: studiedWordIds.length,
  };
}

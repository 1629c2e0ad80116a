import { expect, test as plain } from "vitest";
import { test } from "../../testHouse.ts";
import { setMainBook } from "../books/mainBook.ts";
import { bookOf } from "./testBook.ts";
import { whenAnswered } from "./whenAnswered.ts";

const minuteMs = 60_000;
const now = new Date("2026-03-03T00:10:00+08:00");

plain.each([
  ["waited twenty minutes", 0, 20 * minuteMs, "2026-03-02T23:50:00+08:00"],
  ["the same on a phone that thinks it is 1970", 5, 5 + 20 * minuteMs, "2026-03-02T23:50:00+08:00"],
  ["from the future, as after a clock was set back", 20 * minuteMs, 0, "2026-03-03T00:10:00+08:00"],
  ["a year old, as after a clock was set forward", 0, 365 * 24 * 60 * minuteMs, "2026-03-03T00:10:00+08:00"],
  ["from an app that doesn't say", undefined, 0, "2026-03-03T00:10:00+08:00"],
])("an answer that %s", (_, answeredAt, sentAt, given) => {
  expect(whenAnswered(answeredAt, String(sentAt), now)).toEqual(new Date(given));
});

test("an answer given before midnight counts for that day, whenever the network comes back", async ({ house }) => {
  const ann = await house.learner();
  const [apple, pear, plum] = await bookOf(house.db, "1", ["apple", "pear", "plum"]);
  await setMainBook(house.db, ann.id, "1");
  const answer = async (wordId: number, waitedMs: number) => {
    const payload = { wordId, star: 3, answeredAt: 1_000, analyticsRequestId: `${wordId} ${waitedMs}` };
    const headers = { kqkey: ann.token, timestamp: String(1_000 + waitedMs) };
    expect(
      (await house.http.inject({ method: "POST", url: "/kq/wordreview/commit", payload, headers })).json().status,
    ).toBe(1001);
  };
  house.now = now;
  await answer(apple!, 20 * minuteMs);
  await answer(pear!, 0); // on a tablet, today
  await answer(pear!, 25 * minuteMs); // on the phone, yesterday
  await answer(plum!, 5 * minuteMs);

  const { list } = await ann.ask("/kq/wordreview/user/daka/list", {});
  expect(list.slice(0, 2).map((day) => day.studyWords.map(({ word }) => word))).toEqual([["apple"], ["pear", "plum"]]);
  expect(await ann.ask("/kq/seed/word/book/index", {})).toMatchObject({
    curBookStudyCount: 3,
    todayStudyCount: 2,
    todayReviewCount: 0,
  });
  const due = await ann.ask("/kq/seed/word/user/review/list/v2", {});
  const later = due.list.map(({ word, reviewDateTag }) => `${word} ${reviewDateTag}`);
  expect(later[0]).toMatch(/^apple /); // a day before the others
});

/*
 * Follows kept sentences from raw record to question and on to what is saved after a practice.
 * Pages and records are made up in place, so no test asks a server for them.
 */
import { expect, test } from "vitest";
import { testBrowser } from "../core/testBrowser";

// Static imports would run before this call, so the module under test is loaded with `await
// import` after it.
testBrowser(() => ({}));
const {
  buildFavoritePracticeSave,
  fetchAllFavoriteSentences,
  favoriteToQuestion,
  normalizeFavoriteSentence,
  secondsFromTime,
} = await import("./favoriteSentences");

// "01:02,5" is 1 × 60 + 2.5. "12,5" has no colon and isn't a number as it stands, so the default 7
// comes back.
test.each([
  ["01:02,5", 62.5],
  ["1:02:03", 3723],
  ["12,5", 7],
  [undefined, 7],
])("%s is %d seconds", (time, seconds) => expect(secondsFromTime(time, 7)).toBe(seconds));

test("a record without an index stands where it stood in its page, and keeps its scores in either form", () => {
  const stored = JSON.stringify({ scoreInfo: [80, 70, 90, 85, 60], scoreDetail: [] });
  expect(normalizeFavoriteSentence({ sentenceEn: "Hi.", score_info: stored }, 4)).toMatchObject({
    en: "Hi.",
    sentenceIndex: 5,
    scoreInfo: [80, 70, 90, 85, 60],
    contentType: "VIDEO",
    favoriteFlag: 1,
    programTitle: "未命名节目",
  });
  expect(normalizeFavoriteSentence({ scoreInfo: [75] })).toMatchObject({ scoreInfo: [75], scoreDetail: [] });
});

// The chip with id 1 is the one asked for: "2" has no letter, so it falls to "ducks".
test("a question asks for its first word and needs one", () => {
  const asked = (sentence: string) => favoriteToQuestion(normalizeFavoriteSentence({ sentence }));
  expect(asked("2 <b>ducks</b> don't swim.")!.detail.map(({ text, id }) => [text, id])).toEqual([
    ["2", 0],
    ["ducks", 1],
    ["don't", 0],
    ["swim.", 0],
  ]);
  expect(asked("1, 2, 3!")).toBeUndefined();
});

// The film returns on page two and is dropped as a repeat. "123" has an identity of its own but no
// letter, so it is the one counted as skipped.
test("each sentence comes once, also of stories, which have no film to tell them apart", async () => {
  const film = { videoId: "v", sentenceMd5: "m", sentenceIndex: 0, sentence: "One." };
  const story = (sentenceUid: string) => ({
    contentType: "theme_episode",
    episodeUid: "e",
    sentenceUid,
    sentence: "Two.",
  });
  const pages = [
    [film, story("a"), { videoId: "v", sentence: "123" }],
    [film, story("b")],
  ];
  const { questions, skipped } = await fetchAllFavoriteSentences(async (page) => ({
    list: pages[page - 1]!.map(normalizeFavoriteSentence),
    pages: 2,
  }));
  expect(questions.map(({ id }) => id)).toEqual(["v::m::0", "theme:e:FIT:a", "theme:e:FIT:b"]);
  expect(skipped).toBe(1);
});

// 104.6 rounds to 105 and is cut to 100; without a score the first figure of `scoreInfo` counts.
test.each([
  [{ score: 104.6 }, 100],
  [{ scoreInfo: [59.5] }, 60],
])("%j saves %d", (evaluation, score) => expect(buildFavoritePracticeSave(evaluation).score).toBe(score));
// A `blob:` address fails the web check, which leaves `audioUrl` as the one recording.
test("a recording that lies on the phone isn't saved as an address", () => {
  expect(buildFavoritePracticeSave({ score: 80, url: "blob:x", audioUrl: "https://a/b.mp3" })).toMatchObject({
    stUrl: "https://a/b.mp3",
    scoreInfo: '{"scoreInfo":[],"scoreDetail":[],"audioUrl":"https://a/b.mp3"}',
  });
});

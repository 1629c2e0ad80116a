import type { Body, Reply } from "@velmo/protocol";
import { sendAnswers } from "../scoreSubmitQueue";
import { trackEvent } from "../analytics";
import { studiedToday } from "../petNews";
import { useAppSettingStore } from "../appSetting";
import { apiClient } from "../apiClient";
import { studyDay } from "../days";
import { keptReply, orKept } from "../keptReplies";
import { callTo, seenCall } from "./callTo";

const askBookIndex = callTo("/kq/seed/word/book/index");
const askSaveSettings = callTo("/kq/wordreview/savesettings", 8000);
const askUserWords = seenCall("/kq/seed/word/user/word/bookwords/list/v2");

/** Today's plan, with the answers that were still on their way. `goesOn`: and what could follow a finished day. */
export async function getBookIndex(goesOn?: boolean) {
  await sendAnswers();
  const setting = useAppSettingStore();
  const { curBook } = setting;
  const index = await askBookIndex({ curBook, goesOn });
  setting.followBooks(index.learnedElsewhere);
  if (index.todayStudyCount + index.todayReviewCount) studiedToday();
  return setting.curBook === curBook ? index : askBookIndex({ curBook: setting.curBook, goesOn });
}

export async function saveStudySettings(body: Body<"/kq/wordreview/savesettings">) {
  await askSaveSettings(body);
  trackEvent("plan_saved", "WORD_STUDY", {
    ...(body.bookId !== undefined && { contentId: String(body.bookId) }),
    result: "settings_saved",
  });
}
export const getCheckInWeek = seenCall("/kq/wordreview/user/daka/list");
export const getCheckInMonth = seenCall("/kq/wordreview/user/daka/list/month");
export const listBookUnits = seenCall("/kq/seed/word/book/units/list");
/** How long she was at what on a day. */
export const getUsage = callTo("/kq/analytics/usage");

/** What this learner's study says about some words. */
export const getUserWordsByIds = seenCall("/kq/wordreview/user/word/list/ids");
export const getUserWordsByIdsV2 = seenCall("/kq/wordreview/user/word/list/ids/v2");

/** Learned words; marked ones with `familiarityMarked`, wrong ones with `studyFlag` -1. */
export const getUserWordList = (body: Body<"/kq/seed/word/user/word/bookwords/list/v2">) => {
  const { bookId, ...rest } = body;
  return askUserWords({ pageSize: 20, ...rest, ...(bookId && { bookId }) });
};
export const getReviewWordList = seenCall("/kq/seed/word/user/review/list/v2");
const newPath = "/kq/seed/word/user/study/today/list/v2";
const reviewsPath = "/kq/seed/word/user/review/today/list/v2";
/** What the phone kept on another day says what was left then, and nothing of today. */
const todaysCall = (path: typeof newPath | typeof reviewsPath) => async (body: Body<typeof reviewsPath>) => {
  const day = studyDay();
  const reply = await orKept(path, body, async () => ({ ...(await apiClient.post(path, body)), day }));
  if (reply.day !== day) reply.list = reply.list.filter(({ todayStudied }) => !todayStudied);
  return reply;
};
const askTodayStudyList = todaysCall(newPath);
/** All of today's new words. */
export const getTodayStudyList = (bookId: string) =>
  askTodayStudyList({ pageNum: 1, pageSize: 10_000, bookId, curBook: useAppSettingStore().curBook });
export const getTodayReviewList = todaysCall(reviewsPath);
const allDue = (bookId: string) => ({
  pageNum: 1,
  pageSize: 10_000,
  bookId,
  curBook: useAppSettingStore().curBook,
});
/** All that is due today. */
export const getTodaysReviews = (bookId: string) => getTodayReviewList(allDue(bookId));
/** What was still to review when the phone last asked. */
export async function keptTodaysReviews(bookId: string) {
  const { list } = (await keptReply<Reply<typeof reviewsPath>>(reviewsPath, allDue(bookId))) ?? { list: [] };
  return list.filter(({ todayStudied }) => !todayStudied).map(({ wordId }) => wordId);
}
export const loadUnitDetail = seenCall("/kq/seed/word/book/units/detail/v3");
export const getStudyPlan = seenCall("/kq/wordreview/settings");
export const clearBook = callTo("/kq/seed/word/user/book/delete");
export const getReviewPlan = seenCall("/kq/seed/word/user/review/abhs/list");
export const getStudyWords = callTo("/kq/wordreview/study");

/*
 * Binds the server paths of the themed stories to functions. Series, case and episode are read
 * through `seenCall`, answers and reports go through `callTo`, and the two changes made with
 * `keptCall` share `heartAlone`.
 */
import { callTo, seenCall } from "./callTo";
import { heartAlone, keptCall } from "./keptCall";

export const getStorySeries = seenCall("/kq/seed/theme-story/series/detail");
export const getStoryCase = seenCall("/kq/seed/theme-story/case/detail");
export const getEpisode = seenCall("/kq/seed/theme-story/episode/learning");
export const getGameplay = callTo("/kq/seed/theme-story/gameplay");
export const answerStoryTask = callTo("/kq/seed/theme-story/interaction/submit");
export const submitDeduction = callTo("/kq/seed/theme-story/deduction/submit");
export const getDeductionReport = callTo("/kq/seed/theme-story/deduction/report");
export const submitReport = callTo("/kq/seed/theme-story/final-task/submit");
export const getReport = callTo("/kq/seed/theme-story/report");
/**
 * `toggleFavourite` takes the `favoriteFlag` of this reply as the heart's final state, so the
 * reply has to carry it.
 */
export const favourStory = keptCall("/kq/seed/theme-story/favorite/update", heartAlone);
export const saveEpisodeProgress = callTo("/kq/seed/theme-story/progress/update");
export const changeEpisodeSentence = keptCall("/kq/seed/theme-story/sentence/relation/update", heartAlone);

/*
 * Gives typed functions for chapter reading: what is looked at can be shown again from kept
 * answers, a heart can wait for a network, and progress is sent at once or fails.
 */
import { callTo, seenCall } from "./callTo";
import { heartAlone, keptCall } from "./keptCall";

export const listChapterLevels = seenCall("/kq/seed/chapter-reading/levels");
export const listChapterSeries = seenCall("/kq/seed/chapter-reading/series/list");
export const listChapterBooks = seenCall("/kq/seed/chapter-reading/book/list");
export const resolveChapterLocation = seenCall("/kq/seed/chapter-reading/location/resolve");
export const getChapterBook = seenCall("/kq/seed/chapter-reading/book/detail");
export const getChapterArticle = seenCall("/kq/seed/chapter-reading/article/detail");
export const getChapterPassage = seenCall("/kq/seed/chapter-reading/passage/detail");
/**
 * With favoriteFlag 1 and no actionType the promised reply is { favoriteFlag: 1 }, and the wish
 * waits if the network is away. A body without the flag is never queued.
 */
export const updateChapterFavorite = keptCall("/kq/seed/chapter-reading/favorite/update", heartAlone);
/**
 * Not queued: after 8 seconds without an answer the caller gets the error and must send the
 * progress again itself.
 */
export const updateChapterProgress = callTo("/kq/seed/chapter-reading/progress/update", 8000);
export const listChapterFavorites = seenCall("/kq/seed/chapter-reading/sentence/favorite/list");

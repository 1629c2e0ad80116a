/*
 * Gives typed functions for reading articles: articles, questions and gaps can be shown again from
 * kept answers, hearts can wait for a network, and progress and answers go straight to the server.
 */
import { callTo, seenCall } from "./callTo";
import { heartAlone, keptCall } from "./keptCall";

export const listArticles = seenCall("/kq/seed/reading/article/list");
export const getArticle = seenCall("/kq/seed/reading/article/detail");
export const favourArticle = keptCall("/kq/seed/reading/favorite/update", heartAlone);
export const saveReadingProgress = callTo("/kq/seed/reading/progress/update");
/**
 * Only a plain heart can wait. A body with an actionType, or without favoriteFlag, makes
 * heartAlone return undefined, so it is sent at once and a failure reaches the caller.
 */
export const changeArticleSentence = keptCall("/kq/seed/reading/sentence/relation/update", heartAlone);
export const listArticleQuestions = seenCall("/kq/seed/reading/question/list");
export const answerArticleQuestion = callTo("/kq/seed/reading/question/submit");
export const getArticleGaps = seenCall("/kq/seed/reading/cloze/detail");
export const answerArticleGaps = callTo("/kq/seed/reading/cloze/submit");
export const getReadingReport = callTo("/kq/seed/reading/report");
/** Without a body it only reads the range. */
export const readingRange = callTo("/kq/seed/reading/lexile/profile");

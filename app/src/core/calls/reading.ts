import { callTo } from "./callTo";
import { heartAlone, keptCall } from "./keptCall";

export const listArticles = callTo("/kq/seed/reading/article/list");
export const getArticle = callTo("/kq/seed/reading/article/detail");
export const favourArticle = keptCall("/kq/seed/reading/favorite/update", heartAlone);
export const saveReadingProgress = callTo("/kq/seed/reading/progress/update");
export const changeArticleSentence = keptCall("/kq/seed/reading/sentence/relation/update", heartAlone);
export const listArticleQuestions = callTo("/kq/seed/reading/question/list");
export const answerArticleQuestion = callTo("/kq/seed/reading/question/submit");
export const getArticleGaps = callTo("/kq/seed/reading/cloze/detail");
export const answerArticleGaps = callTo("/kq/seed/reading/cloze/submit");
export const getReadingReport = callTo("/kq/seed/reading/report");
/** Without a body it only reads the range. */
export const readingRange = callTo("/kq/seed/reading/lexile/profile");

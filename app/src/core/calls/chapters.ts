import { callTo } from "./callTo";
import { heartAlone, keptCall } from "./keptCall";

export const listChapterLevels = callTo("/kq/seed/chapter-reading/levels");
export const listChapterSeries = callTo("/kq/seed/chapter-reading/series/list");
export const listChapterBooks = callTo("/kq/seed/chapter-reading/book/list");
export const resolveChapterLocation = callTo("/kq/seed/chapter-reading/location/resolve");
export const getChapterBook = callTo("/kq/seed/chapter-reading/book/detail");
export const getChapterArticle = callTo("/kq/seed/chapter-reading/article/detail");
export const getChapterPassage = callTo("/kq/seed/chapter-reading/passage/detail");
export const updateChapterFavorite = keptCall("/kq/seed/chapter-reading/favorite/update", heartAlone);
export const updateChapterProgress = callTo("/kq/seed/chapter-reading/progress/update");
export const listChapterFavorites = callTo("/kq/seed/chapter-reading/sentence/favorite/list");

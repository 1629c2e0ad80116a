import { callTo } from "./callTo";

export const getMediaHome = callTo("/kq/seed/media/home");
export const searchMedia = callTo("/kq/seed/media/search");
export const listRecentMedia = callTo("/kq/seed/media/recent/list");
export const listFavoriteMedia = callTo("/kq/seed/media/favorite/list");
export const listFavoriteSentences = callTo("/kq/seed/youtube/sentence/favorite/list");

/*
 * Gives typed functions for the media library, whose lists can be shown again without a network;
 * only a search always needs one.
 */
import { callTo, seenCall } from "./callTo";

export const getMediaHome = seenCall("/kq/seed/media/home");
export const searchMedia = callTo("/kq/seed/media/search");
export const listRecentMedia = seenCall("/kq/seed/media/recent/list");
export const listFavoriteMedia = seenCall("/kq/seed/media/favorite/list");
/**
 * favourites.ts exports the same name for the same path without keeping answers, so the import
 * decides what happens offline.
 */
export const listFavoriteSentences = seenCall("/kq/seed/youtube/sentence/favorite/list");

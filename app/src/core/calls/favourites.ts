/*
 * Lists favourite sentences and changes one directly, without the kept answers of library.ts or
 * the queue of media.ts for the same paths.
 */
import { callTo } from "./callTo";

export const listFavoriteSentences = callTo("/kq/seed/youtube/sentence/favorite/list");
export const updateVideoSentenceRelation = callTo("/kq/seed/youtube/sentence/relation/update");

import { callTo, seenCall } from "./callTo";
import { heartAlone, keptCall } from "./keptCall";

export const listCategories = seenCall("/kq/seed/youtube/category/list");
export const listColumns = seenCall("/kq/seed/youtube/column/list");
export const listPrograms = seenCall("/kq/seed/youtube/program/list");
export const listFavoriteColumns = callTo("/kq/seed/youtube/user/favorite/column/list");
export const updateColumnFavorite = keptCall("/kq/seed/youtube/column/favorite/update", heartAlone);
export const updateProgramFavorite = keptCall("/kq/seed/youtube/program/favorite/update", heartAlone);
export const getProgram = seenCall("/kq/seed/youtube/program/detail");
/** How far she is in a film. The next one waits for it, and it may be told again. */
export const tellProgramProgress = callTo("/kq/seed/youtube/sentence/relation/update", 8000);
/** Keeps a line, or tells how it was read aloud. */
export const changeProgramLine = keptCall("/kq/seed/youtube/sentence/relation/update", (body) =>
  "favoriteFlag" in body ? heartAlone(body) : undefined,
);

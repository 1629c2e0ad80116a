import { callTo } from "./callTo";

export const listCategories = callTo("/kq/seed/youtube/category/list");
export const listColumns = callTo("/kq/seed/youtube/column/list");
export const listPrograms = callTo("/kq/seed/youtube/program/list");
export const listFavoriteColumns = callTo("/kq/seed/youtube/user/favorite/column/list");
export const updateColumnFavorite = callTo("/kq/seed/youtube/column/favorite/update");
export const updateProgramFavorite = callTo("/kq/seed/youtube/program/favorite/update");
export const getProgram = callTo("/kq/seed/youtube/program/detail");
/** Keeps a line, tells how it was read aloud, or how far she is in its film. */
export const changeProgramLine = callTo("/kq/seed/youtube/sentence/relation/update");

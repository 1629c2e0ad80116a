import { callTo } from "./callTo";

/** The cards of the patience, by category. */
export const getGameCategories = callTo("/kq/seed/card/list/sys/category/detail/v2");

export const getBattleWords = callTo("/kq/seed/card/list/my/bookwords");
export const recordMonster = callTo("/kq/seed/card/monster/record");
export const getMonsterLadder = callTo("/kq/seed/card/monster/ladder");

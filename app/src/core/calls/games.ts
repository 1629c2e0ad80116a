import { callTo } from "./callTo";

/** The cards of the patience, by category. */
export const getGameCategories = callTo("/kq/seed/card/list/sys/category/detail/v2");

import { later } from "../../later";
import type { Panel } from "../../places";
import RankTool from "./RankTool.vue";

export const ranking: Panel = {
  "rank-open": RankTool,
  over: later(() => import("./RankOver.vue")),
};

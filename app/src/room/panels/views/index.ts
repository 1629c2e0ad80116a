import { atOnce } from "../../later";
import type { Panel } from "../../places";

export const views: Panel = {
  view: atOnce(() => import("./ViewTools.vue")),
  "level-celebration": atOnce(() => import("./LevelBanner.vue")),
};

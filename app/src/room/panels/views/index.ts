import { defineAsyncComponent } from "vue";
import type { Panel } from "../../places";

export const views: Panel = {
  view: defineAsyncComponent(() => import("./ViewTools.vue")),
  "level-celebration": defineAsyncComponent(() => import("./LevelBanner.vue")),
};

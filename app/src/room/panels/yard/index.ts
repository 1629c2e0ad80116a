import { defineAsyncComponent } from "vue";
import type { Panel } from "../../places";

export const yard: Panel = { "garden-panel": defineAsyncComponent(() => import("./YardPanel.vue")) };

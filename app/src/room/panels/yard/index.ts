import { defineAsyncComponent } from "vue";
import type { Panel } from "../../places";

export const yard: Panel = { over: defineAsyncComponent(() => import("./YardPanel.vue")) };

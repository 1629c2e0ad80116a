import { defineAsyncComponent } from "vue";
import type { Panel } from "../../places";

export const bedtime: Panel = { "bedtime-toggle": defineAsyncComponent(() => import("./LampTool.vue")) };

import { atOnce } from "../../later";
import type { Panel } from "../../places";

export const bedtime: Panel = { "bedtime-toggle": atOnce(() => import("./LampTool.vue")) };

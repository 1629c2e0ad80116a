import { later } from "../../later";
import type { Panel } from "../../places";

export const yard: Panel = { "garden-panel": later(() => import("./YardPanel.vue")) };

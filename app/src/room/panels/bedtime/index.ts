import type { Panel } from "../../places";

export const bedtime: Panel = {};

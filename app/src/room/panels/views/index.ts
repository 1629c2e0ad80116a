import type { Panel } from "../../places";

export const views: Panel = {};

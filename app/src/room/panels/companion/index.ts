import type { Panel } from "../../places";

export const companion: Panel = {};

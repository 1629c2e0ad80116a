import type { Panel } from "../../places";

export const shop: Panel = {};

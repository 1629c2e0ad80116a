import type { Panel } from "../../places";

export const yard: Panel = {};

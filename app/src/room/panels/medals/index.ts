import type { Panel } from "../../places";

export const medals: Panel = {};

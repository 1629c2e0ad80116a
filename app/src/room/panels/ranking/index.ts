import type { Panel } from "../../places";

export const ranking: Panel = {};

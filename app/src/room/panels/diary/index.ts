import type { Panel } from "../../places";

export const diary: Panel = {};

import type { Panel } from "../../places";

export const chat: Panel = {};

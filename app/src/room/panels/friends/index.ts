import type { Panel } from "../../places";

export const friends: Panel = {};

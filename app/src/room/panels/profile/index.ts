import type { Panel } from "../../places";

export const profile: Panel = {};

import type { Panel } from "../../places";

export const music: Panel = {};

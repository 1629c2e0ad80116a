import type { Panel } from "../../places";

export const race: Panel = {};

import type { Panel } from "../../places";

export const film: Panel = {};

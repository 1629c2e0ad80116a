import type { Panel } from "../../places";

export const tray: Panel = {};

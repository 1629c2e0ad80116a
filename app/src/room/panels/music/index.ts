import { atOnce } from "../../later";
import type { Panel } from "../../places";

export const music: Panel = { "room-music": atOnce(() => import("./MusicTool.vue")) };

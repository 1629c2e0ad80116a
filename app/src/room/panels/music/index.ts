import { defineAsyncComponent } from "vue";
import type { Panel } from "../../places";

export const music: Panel = { "room-music": defineAsyncComponent(() => import("./MusicTool.vue")) };

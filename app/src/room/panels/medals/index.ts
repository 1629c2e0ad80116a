import { h } from "vue";
import { later } from "../../later";
import type { Panel } from "../../places";
import MedalsTool from "./MedalsTool.vue";
import { isWallOpen } from "./open";

const MedalsWall = later(
  () => import("./MedalsWall.vue"),
  () => (isWallOpen.value = false),
);

export const medals: Panel = {
  "medals-open": MedalsTool,
  "medal-celebration": later(() => import("./MedalUnlock.vue")),
  over: () => isWallOpen.value && h(MedalsWall),
};

import { h } from "vue";
import { later } from "../../later";
import type { Panel } from "../../places";
import CareGains from "./CareGains.vue";
import NamePlate from "./NamePlate.vue";
import { isRenaming } from "./open";
import PurseBadge from "./PurseBadge.vue";
import TaskSlips from "./TaskSlips.vue";

const RenameDialog = later(
  () => import("./RenameDialog.vue"),
  () => (isRenaming.value = false),
);

export const profile: Panel = {
  nameplate: NamePlate,
  "profile-coins": PurseBadge,
  task: TaskSlips,
  "care-celebration": CareGains,
  over: () => isRenaming.value && h(RenameDialog),
};

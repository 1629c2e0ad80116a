import { defineAsyncComponent, h } from "vue";
import type { Panel } from "../../places";
import CareGains from "./CareGains.vue";
import NamePlate from "./NamePlate.vue";
import { isRenaming } from "./open";
import PurseBadge from "./PurseBadge.vue";
import TaskSlips from "./TaskSlips.vue";

const RenameDialog = defineAsyncComponent(() => import("./RenameDialog.vue"));

export const profile: Panel = {
  nameplate: NamePlate,
  "profile-coins": PurseBadge,
  task: TaskSlips,
  "care-celebration": CareGains,
  over: () => isRenaming.value && h(RenameDialog),
};

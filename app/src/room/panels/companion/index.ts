import { h } from "vue";
import { later } from "../../later";
import type { Panel } from "../../places";
import { study } from "./session";
import StudyTool from "./StudyTool.vue";

const StudyClock = later(() => import("./StudyClock.vue"));

export const companion: Panel = {
  "study-open": StudyTool,
  "study-session": () => study.value && h(StudyClock),
};

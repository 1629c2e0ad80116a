import { h } from "vue";
import { later } from "../../later";
import type { Panel } from "../../places";
import { route } from "../../route";

const RacePage = later(() => import("./RacePage.vue"));

export const race: Panel = {
  "race-page": () => route.value === "race" && h(RacePage),
};

import { h } from "vue";
import { later } from "../../later";
import type { Panel } from "../../places";
import { goTo, route } from "../../route";

const RacePage = later(
  () => import("./RacePage.vue"),
  () => goTo("room"),
);

export const race: Panel = {
  "race-page": () => route.value === "race" && h(RacePage),
};

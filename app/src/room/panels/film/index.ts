import { defineAsyncComponent, h } from "vue";
import type { Panel } from "../../places";
import ReplayTool from "./ReplayTool.vue";
import { isFilmOpen, withoutFilm } from "./visit";

const WelcomeFilm = defineAsyncComponent({
  loader: () => import("./WelcomeFilm.vue"),
  // Whoever can't have the film can have the room.
  onError: (_error, _retry, fail) => {
    withoutFilm();
    fail();
  },
});

export const film: Panel = {
  "welcome-replay": ReplayTool,
  "welcome-layer": () => isFilmOpen.value && h(WelcomeFilm),
};

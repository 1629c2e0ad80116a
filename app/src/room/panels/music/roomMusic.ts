import { watch } from "vue";
import { roomEvents } from "../../events";
import { postToHost } from "../../host";
import { picture } from "../../page";
import { route } from "../../route";
import { createMusic } from "./music";

let isActive = true;
const isAudible = () => isActive && !document.hidden && document.documentElement.dataset.intro !== "playing";

/** What is heard in his room and at the races. It begins when he stands there: a player takes a phone a while to make. */
export const roomMusic = createMusic({
  place: () => (!isAudible() || !picture.value || route.value === "shop" ? "elsewhere" : route.value),
  onlineTrack: async (level) => (await import("../../state/content")).zoluOnlineRoomTrack(level),
  changed: (playing) => postToHost({ type: "zolu-sound", playing }),
});
const { update } = roomMusic;

watch([route, picture], update, { immediate: true });
for (const event of ["zolu-room-enter", "zolu-welcome-open"] as const) roomEvents.on(event, update);
roomEvents.on("zolu-content", roomMusic.forgetTracks);
document.addEventListener("visibilitychange", update);
// Browsers let nothing sound before the first tap.
addEventListener("click", update);
addEventListener("keydown", ({ key }) => (key === "Enter" || key === " ") && update());
addEventListener("pagehide", () => {
  isActive = false;
  update();
});
addEventListener("pageshow", () => {
  isActive = true;
  update();
});

import lines from "virtual:pet-lines/bedtime";
import { watch } from "vue";
import { playSoundFile } from "../../../platform/sounds";
import { interactionBusyReason } from "../../actions";
import { roomEvents } from "../../events";
import { company, bedtime, outing, picture, room, say, showHint, visitTarget } from "../../page";
import { route } from "../../route";
import { accountKey, logActivity, petLevel } from "../../state";
import { playVoice } from "../../voice";
import { closeTray } from "../tray/menus";
import { createNight } from "./night";

/** His nights in this room. */
export const night = createNight({
  view: { perform: async (action) => (await picture.value?.perform(action)) ?? "interrupted" },
  level: petLevel,
  accountKey,
  isActive: () =>
    !document.hidden &&
    route.value === "room" &&
    !!picture.value &&
    !company.value.preview && // he can't be woken while another room stands there
    document.documentElement.dataset.intro !== "playing",
  isBusy: () => interactionBusyReason() !== "" || outing.value !== "home" || visitTarget.value !== null,
  say,
  hint: showHint,
  closeMenus: () => closeTray(false),
  lampClicks: () => playSoundFile("voices/lightSwitch.mp3"),
  settled() {
    say(lines.inBed[0]!);
    playVoice("goodNight", { retryOnGesture: true });
    logActivity("milestone", "sleep");
  },
  woken(atNight) {
    say(atNight ? `${lines.night[0]} 明天再学也一样，早点睡吧。` : lines.morning[0]!);
    playVoice(atNight ? "wakeNight" : "wakeMorning", { retryOnGesture: true });
    logActivity("milestone", "wake");
  },
});

watch(night.state, (state) => (bedtime.value = state));
// What may be due: an evening that she spends elsewhere, a morning on which she comes back.
watch([room, picture, route, () => interactionBusyReason()], night.sync, { immediate: true });
roomEvents.on("zolu-room-enter", night.sync);
document.addEventListener("visibilitychange", night.sync);
addEventListener("pageshow", night.sync);
setInterval(night.sync, 15_000);

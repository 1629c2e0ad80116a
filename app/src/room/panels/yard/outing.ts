import refusals from "virtual:pet-lines/refusals";
import lines from "virtual:pet-lines/yard";
import { watch } from "vue";
import { confirmDialog } from "../../../platform/dialogs";
import { isPetFree } from "../../actions";
import { closesWithBack } from "../../back";
import { roomEvents } from "../../events";
import { requestHost } from "../../host";
import { company, isResting, level, outing, picture, place, say, showHint, visitTarget } from "../../page";
import { isOwned, findItem, logActivity, petLevel, roomLayout, roomState, useItem } from "../../state";
import { playVoice } from "../../voice";
import { playWalkVoice } from "../../zolu/walkVoice";
import { closeTray } from "../tray/menus";
import { showPlace, usualPlace } from "../views/place";
import { createYard } from "./yard";

/** A rod at home catches nothing, and a hatchling can't hold one. */
function fishingResponse() {
  const rod = findItem("fishingRod");
  if (!rod || !isOwned(rod)) return "noRod";
  return petLevel() >= 3 && roomLayout.tool === rod.id ? "fish" : "equipRod";
}

export const yard = createYard({
  view: {
    perform: async (action) => (await picture.value?.perform(action)) ?? "interrupted",
    look: async (at) => (await picture.value?.look(at)) ?? "interrupted",
    pull: (hand) => !!picture.value?.pull(hand),
  },
  account: () => roomState.account ?? "",
  level: petLevel,
  askYard: () => requestHost("yard"),
  plant: (plot) => requestHost("plant", { plot }),
  useItem,
  fishingResponse,
  coinPrompt: (price) => roomEvents.emit("zolu-coin-prompt", price),
  log: logActivity,
  refreshMedals: () => roomEvents.emit("zolu-medals-refresh"),
  playVoice: (id) => playVoice(id, { retryOnGesture: id === "walkAround" }),
  playWalkVoice,
  ask: ({ title, text, yes, no, picture: address }) =>
    confirmDialog({ title, text, confirm: yes, cancel: no, picture: address, low: true }),
});
watch(
  () => yard.state.trees,
  (trees) => (company.value = { ...company.value, trees }),
);

/** Why he can't go out now; empty when he can. */
function whyInside() {
  if (petLevel() < 2) return refusals.yardAfterHatching;
  if (visitTarget.value) return refusals.visitingYard;
  if (isResting()) return refusals.restingYard;
  return isPetFree(true) ? "" : refusals.busyYard;
}

let isAsking = false;
/** She has tapped the garden door. */
async function askToGoOut() {
  if (isAsking || outing.value !== "home" || company.value.preview) return;
  const why = whyInside();
  if (why) return showHint(why);
  isAsking = true;
  closeTray(false);
  void picture.value?.look("door");
  const goes = await confirmDialog({ title: "出去走走？", confirm: "去院子", cancel: "留在小屋", low: true });
  isAsking = false;
  const whyNow = whyInside();
  if (goes && !whyNow) return goOut();
  if (goes) showHint(whyNow);
  showPlace(place.value);
}
async function goOut() {
  outing.value = "leaving";
  say("去院子啦");
  if ((await picture.value?.look("garden")) === "done") {
    outing.value = "yard";
    yard.enter();
  } else {
    outing.value = "home";
    showPlace(usualPlace());
    // The plain picture has no yard behind the door.
    if (picture.value) showHint("院子的门今天打不开，在小屋里玩吧");
    say("Zolu在等你");
  }
}
/** `asked`: she wants him in; else a friend waits, or he is too young for out there. */
export function comeIn(asked = false) {
  // What is being paid for is played first.
  if (outing.value !== "yard" || (asked && yard.state.isPaying)) return;
  yard.leave();
  outing.value = "home";
  showPlace(usualPlace());
  say(asked ? lines.home[0]! : "Zolu在等你");
  if (asked) playVoice("catchphrase", { retryOnGesture: true });
}
closesWithBack(
  () => outing.value === "yard",
  () => comeIn(true),
);

roomEvents.on("zolu-picture", (news) => {
  if (news.news === "lost" && outing.value !== "home") comeIn();
  else if (outing.value === "yard") {
    if (news.news === "tap") yard.tap(news);
    else yard.hear(news);
  } else if (news.news === "tap" && news.on === "door") void askToGoOut();
});
// Somebody else has signed in, or she goes to see a friend.
roomEvents.on("zolu-wallet", () => outing.value === "yard" && yard.follow());
watch([level, visitTarget], ([now, friend]) => (now < 2 || friend) && comeIn());

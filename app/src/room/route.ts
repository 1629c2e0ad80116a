import { ref } from "vue";
import { closesWithBack } from "./back";
import { roomEvents } from "./events";
import { fromTab, postToHost } from "./host";

/** What fills the page: the room, or the shop or a race in its place. */
export type RoomRoute = "room" | "shop" | "race";
const routeIn = (hash: string): RoomRoute => (hash === "#shop" ? "shop" : hash === "#race" ? "race" : "room");

export const route = ref<RoomRoute>("room");

/** No entry of the history comes of it: back belongs to the app, whose tab is told what is open, and closes it. */
export function goTo(next: RoomRoute) {
  const before = route.value;
  if (next === before) return;
  history.replaceState(null, "", location.pathname + location.search + (next === "room" ? "" : `#${next}`));
  route.value = next;
  for (const one of ["shop", "race"] as const) if (next === one || before === one) roomEvents.emit(`zolu-${one}-route`);
  if (next === "race" || before === "race") postToHost({ type: "zolu-race-route", open: next === "race" });
}
/** The page was opened at an address, or somebody has written another one. */
export const followAddress = () => goTo(routeIn(location.hash));

closesWithBack(
  () => route.value === "shop",
  () => goTo("room"),
);
fromTab.on("zolu-race-back", () => roomEvents.emit("zolu-race-back"));

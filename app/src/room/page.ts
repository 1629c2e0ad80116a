import { computed, ref, shallowRef } from "vue";
import { sentenceOf } from "../core/mistakes";
import type { Moment, VisitTarget } from "./check";
import { roomEvents } from "./events";
import { requestHost } from "./host";
import { petLevel, roomLayout, roomState, visitLayout, type CatalogueItem } from "./state";
import type { Company, RoomView } from "./view";

/*
 * What everybody on the room's page shares, for templates. Functions read `state/` itself, which is always the newest.
 */

/** The server's record. */
export const room = shallowRef(roomState);
for (const event of ["zolu-wallet", "zolu-growth", "zolu-care", "zolu-catalog"] as const)
  roomEvents.on(event, () => (room.value = roomState));

/** What fills each place: hers, and the room that she looks at when it isn't hers. */
export const layout = shallowRef(roomLayout);
const lookedAt = shallowRef(visitLayout);
roomEvents.on("zolu-layout", () => {
  layout.value = roomLayout;
  lookedAt.value = visitLayout;
});
/** What he only tries on: it isn't hers, and nobody else sees it. */
export const trying = shallowRef<CatalogueItem>();
export const visited = computed(() =>
  trying.value ? { ...lookedAt.value, [trying.value.slot]: trying.value.id } : lookedAt.value,
);

/** For templates: what a function of `state/` answers, and again whenever the room has changed. */
export const following = <T>(ask: () => T) =>
  computed(() => {
    void [room.value, layout.value];
    return ask();
  });
export const level = following(petLevel);

/** The picture of the room, once there is one. */
export const picture = shallowRef<RoomView>();
/** Nobody here knows how old he is: this phone hasn't seen him yet, and the server can't be reached. */
export const isOutOfReach = ref(false);
/** It can't be turned, and has no yard behind the door. */
export const isFlat = ref(false);
/** What the picture shows: him, the garden door, or the whole room. */
export type Place = "duck" | "door" | "room";
export const place = ref<Place>("duck");
/** Who else is in the picture, and the trees in the yard. */
export const company = shallowRef<Company>({});

/** Whether one may talk with him today. */
export const chatAvailable = ref(false);

/** The friend whose room she is in. */
export const visitTarget = shallowRef<VisitTarget | null>(null);

/** Opens the invitation of a friend, unless it isn't wanted any more when it is there. The friends' panel puts it here. */
export const showInvite = shallowRef<(isWanted: () => boolean) => Promise<void>>();

/** Whether he is on his way out, or in the yard. */
export const outing = ref<"home" | "leaving" | "yard">("home");

/** "awake", or how he rests. */
export const bedtime = ref("awake");
/** Dark from the moment he sets off to bed until he is woken. */
export const isLampOff = computed(() => bedtime.value === "walking" || bedtime.value === "asleep");
export const isResting = () => bedtime.value !== "awake";
export const RESTING_HINT = "Zolu在休息，等它醒来再试吧。";

/** What decides, besides his age and her coins, whether something can be done now. */
export const moment = (busy = ""): Moment => ({ isResting: isResting(), busy, visiting: visitTarget.value });

/** His words above his head. */
export const activity = ref("Zolu正在过来…");
export const say = (line: string) => void (activity.value = line);
export const waiting = "Zolu在等你";
const readingMs = 6000;
/** Stands until she has read it. */
export function sayForNow(line: string) {
  say(line);
  setTimeout(() => activity.value === line && say(waiting), readingMs);
}

/** The room's one short message. "金币" in it becomes the coin. */
export const hint = ref("");
let ending: ReturnType<typeof setTimeout> | undefined;
export function showHint(text: string) {
  clearTimeout(ending);
  hint.value = text;
  // Whoever begins to read needs longer for a long one.
  if (text) ending = setTimeout(() => (hint.value = ""), Math.max(3300, 230 * text.length));
}
roomEvents.on("zolu-room-hint", showHint);
/** To the home, where today's words are. */
export const goLearn = () => requestHost("learn").catch(showFailure);
export const goSignIn = () => requestHost("login").catch(showFailure);
/** Failures of what she tapped: their sentence is for her. */
export const showFailure = (error: unknown) => showHint(sentenceOf(error));

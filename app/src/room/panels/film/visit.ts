import { ref } from "vue";
import { readStored, session, writeStored } from "../../../platform/storage";
import { roomEvents } from "../../events";

const seenKey = "velmo.zoluPet.roomWelcome.seen";
const positionKey = "velmo.zoluPet.roomWelcome.position";

/** The tab sends everybody as if she came for the first time; only this page knows whether she did. */
const asked = typeof location === "undefined" ? null : new URLSearchParams(location.search).get("welcome");
let isFirst = asked === "first" && readStored(seenKey) !== "seen";

export const isFilmOpen = ref(isFirst || asked === "preview");
// Before the room is drawn, so that nothing of it moves or speaks behind the film.
if (isFilmOpen.value) document.documentElement.dataset.intro = "playing";

/** A first visit that was broken off goes on where it was. */
export const firstSecond = () => (isFirst ? Math.max(0, Number(session.read(positionKey)) || 0) : 0);
let saved = 0;
export function rememberSecond(seconds: number) {
  const whole = Math.floor(seconds);
  if (!isFirst || whole === saved) return;
  saved = whole;
  session.write(positionKey, whole);
}
/** Seen, skipped or broken: nobody has to see it twice. */
export function endFirstVisit() {
  if (!isFirst) return;
  isFirst = false;
  writeStored(seenKey, "seen");
  session.write(positionKey);
}
export function withoutFilm() {
  isFilmOpen.value = false;
  delete document.documentElement.dataset.intro;
  roomEvents.emit("zolu-room-enter");
}

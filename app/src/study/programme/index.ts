import { watch } from "vue";
import { accountNumber } from "../../core/session";
import { handedTo, openSystemPlayer } from "../../platform/systemPlayer";
import { createProgrammePlayer } from "./player";

/** The app's one picture. It lies hidden at the page's end until a page shows it. */
const picture = document.createElement("video");
picture.playsInline = true;
picture.preload = "auto";
const sound = new Audio();
const hidden = document.createElement("div");
hidden.hidden = true;
hidden.append(picture);
document.body.append(hidden);

// Phones let an element begin by itself only after it was loaded while a finger was on the page.
addEventListener("click", () => [picture, sound].forEach((element) => element.src || element.load()), {
  once: true,
  capture: true,
});

export const programmePlayer = createProgrammePlayer({
  picture: (handlers) => openSystemPlayer(picture, handedTo(handlers)),
  sound: (handlers) => openSystemPlayer(sound, handedTo(handlers)),
});

watch(accountNumber, programmePlayer.close, { flush: "sync" });

/** It goes on playing while it moves; until it has begun, its cover stands there. Answers with how to take it away again. */
export function showPicture(place: HTMLElement, cover: string) {
  picture.poster = cover;
  place.prepend(picture);
  return () => {
    if (picture.parentElement === place) hidden.append(picture);
  };
}
export { minutes, saidOf } from "./lines";
export { isSample, progressSent, reportProgress } from "./progress";
export { appendMediaStudyEvent, getMediaStudyRecord, type MediaStudyEvent } from "./studyRecord";

import { ref } from "vue";
import { audioAwake, audioOut } from "../platform/audioOut";
import { createClipPlayer } from "../platform/clips";
import { readStored } from "../platform/storage";

/** Whose bill moves. */
type Speaker = "duck" | "host";

const player = createClipPlayer();
let saying: { id?: string; by: Speaker } | undefined;
/** Counts up with everything that is said and every silence, so that a late end ends nothing new. */
let newest = 0;
/** What the browser refused before the first tap. */
let again: (() => void) | undefined;

/** Nobody talks into the film of the first visit. */
const isSilent = () => document.hidden || "intro" in document.documentElement.dataset;

/**
 * One of his recorded lines; a new one ends the one before. Answers with how to end this one, or with nothing when he keeps
 * silent. A line that greets her may wait for the first tap (`retryOnGesture`): browsers let no page speak before.
 */
export function playVoice(id: string, { retryOnGesture = false, by = "duck" as Speaker } = {}) {
  if (isSilent()) return;
  stopVoice();
  const mine = newest;
  saying = { id, by };
  void player.play(`voices/${id}.mp3`).then((how) => {
    if (mine !== newest) return;
    saying = undefined;
    if (how === "failed" && retryOnGesture && audioOut().state !== "running") again = () => void playVoice(id, { by });
  });
  return () => {
    if (mine === newest) stopVoice();
  };
}
export const isVoicePlaying = (id: string) => saying?.id === id;
export function stopVoice() {
  newest++;
  [saying, again] = [undefined, undefined];
  player.stop();
}

/** An English word as the app says it, in the accent that she has chosen there. */
export function sayWord(word: string) {
  stopVoice(); // he gives way
  const type = readStored<{ isIpaUK?: boolean }>("appSetting")?.isIpaUK === false ? 2 : 1;
  return player.play(`/pronounce/base?word=${encodeURIComponent(word.toLowerCase())}&type=${type}`);
}

/** With a tap, before the answer is there: later a browser may not let him speak. */
export const ensureReplyAudio = () => void audioAwake().catch(() => undefined);
export const stopReplyAudio = stopVoice;
/** A spoken reply, from where it can be heard. `report` is told why it isn't. */
export async function playReplyAudio(
  address: string | undefined,
  report: (why: "missing" | "blocked" | "failed") => void,
) {
  stopVoice();
  if (!address) return report("missing");
  const mine = newest;
  saying = { by: "duck" };
  const how = await player.play(address);
  if (mine !== newest) return;
  saying = undefined;
  if (how === "failed") report(audioOut().state === "running" ? "failed" : "blocked");
}

/** How loud he speaks just now, from 0 to 1. */
export const loudnessOf = (who: Speaker) => (saying?.by === who ? player.loudness() : 0);

/** The level on the banner, as long as it is seen. */
export const celebratedLevel = ref<number>();
let hiding: ReturnType<typeof setTimeout> | undefined;
const bannerMs = 2800;
export function celebrateLevel(level: number, voice = "levelUp") {
  clearTimeout(hiding);
  celebratedLevel.value = level;
  hiding = setTimeout(() => (celebratedLevel.value = undefined), bannerMs);
  playVoice(voice);
}

function gesture(event: Event) {
  if (event instanceof KeyboardEvent && event.key !== "Enter" && event.key !== " ") return;
  const run = again;
  again = undefined;
  run?.();
}
addEventListener("click", gesture);
addEventListener("keydown", gesture);
addEventListener("pagehide", stopVoice);
document.addEventListener("visibilitychange", () => document.hidden && stopVoice());

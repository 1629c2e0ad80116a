import { onScopeDispose, watch } from "vue";
import { createMusic } from "../../../platform/music";
import type { Voice } from "../../../study/useVoice";

const loudness = { alone: 0.14, behindVoice: 0.035 };

/** The games' tune, as long as it is wanted. It steps back behind whoever speaks. */
export function useGameMusic(voice: Pick<Voice, "playing">, isWanted: () => boolean) {
  const music = createMusic(loudness.alone);
  watch(isWanted, (on) => (on ? music.play() : music.pause()));
  onScopeDispose(() => music.pause()); // with its page the watcher goes, too
  watch(voice.playing, (on) => music.setVolume(on ? loudness.behindVoice : loudness.alone));
}

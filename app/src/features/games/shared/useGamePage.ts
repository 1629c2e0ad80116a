import { ref } from "vue";
import { createTaskInteractionTracker } from "../../../core/taskInteraction";
import { onHide, onShow, onUnload } from "../../../platform/pages/hooks";
import { prepareSounds } from "../../../platform/sounds";
import { useVoice } from "../../../study/useVoice";
import { createGameSoundPlayer, GAME_SOUND_EFFECTS } from "./gameSounds";

/** What every word game does as a page: it sounds, counts the time of play, and stands still while nobody looks. */
export function useGamePage(contentId: string) {
  const sounds = createGameSoundPlayer();
  prepareSounds(...new Set(Object.values(GAME_SOUND_EFFECTS).map(({ file }) => file)));
  const tracker = createTaskInteractionTracker("WORD_GAME", contentId, "game");
  const isShown = ref(false);

  const waiting = new Map<string, ReturnType<typeof setTimeout>>();
  /** What comes a little later, if the page is still looked at. A newer one of the same name takes its place. */
  function soon(name: string, ms: number, run: () => unknown) {
    clearTimeout(waiting.get(name));
    waiting.set(name, setTimeout(run, ms));
  }
  function cancel(...names: string[]) {
    for (const name of names.length ? names : waiting.keys()) clearTimeout(waiting.get(name));
  }

  onShow(() => {
    isShown.value = true;
    sounds.resume();
  });
  onHide(() => {
    isShown.value = false;
    tracker.pause();
    sounds.suspend();
    cancel();
  });
  onUnload(sounds.destroy);
  return { sounds, tracker, voice: useVoice(), isShown, soon, cancel };
}

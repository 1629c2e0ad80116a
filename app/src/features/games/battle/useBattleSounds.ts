/*
 * Ties effects, voice and music to whether the page is shown, and effects and music also to the
 * learner's preferences. `isShown` starts false, so effects and music wait for the first onShow.
 */
import { ref, watch } from "vue";
import { onHide, onShow } from "../../../platform/pages/hooks";
import { createShortSound, prepareSounds, type SoundName } from "../../../platform/sounds";
import { useVoice } from "../../../study/useVoice";
import { gamePreferences } from "../shared/preferences";
import { useGameMusic } from "../shared/useGameMusic";

/** What is heard of a battle while somebody looks at it. Words are read also where effects are off. */
export function useBattleSounds(isFighting: () => boolean) {
  const isShown = ref(false);
  const effects = createShortSound();
  prepareSounds("card", "hit", "miss", "defeated", "tap");
  const effect = (name: SoundName) => isShown.value && gamePreferences.sfx && effects.play(name);
  // Switching effects off also silences one that is already playing.
  watch(
    () => gamePreferences.sfx,
    (on) => on || effects.stop(),
  );
  onShow(() => (isShown.value = true));
  onHide(() => {
    isShown.value = false;
    effects.stop();
  });
  const voice = useVoice();
  // Passed as a function, so that page, preference and battle can change after setup.
  useGameMusic(voice, () => isShown.value && gamePreferences.music && isFighting());
  return { isShown, effect, voice };
}

import { watch } from "vue";
import { createPlaybackSampler } from "../../../core/playbackSampler";
import { showToast } from "../../../platform/dialogs";
import { usePlayer } from "../../../platform/player";
import { chosenAccent } from "../../../study/accent";
import { createSpeechUrl } from "../../../study/speechUrl";
import { useVoice } from "../../../study/useVoice";

const slowRate = 0.75;

/** Says a sentence at its own pace or slowly, and counts what was heard of it. */
export function useSentenceVoice(contentId: () => string) {
  // Her ear is tested, so all phones sound alike. Slow speech keeps its pitch only in an ordinary player.
  const voice = useVoice();
  const slowly = usePlayer();
  function quiet() {
    voice.stop();
    slowly.stop();
  }
  async function say(text: string, rate = 1) {
    quiet();
    if (rate === 1) await voice.sayEnglish(text, { alike: true });
    else if ((await slowly.play(createSpeechUrl(text, chosenAccent() === "uk" ? 1 : 2), { rate })) === "failed")
      showToast("播放失败，请重试");
  }

  const sampler = createPlaybackSampler("SENTENCE_STUDY");
  watch(voice.position, (position) => sampler.sample(contentId(), position, 1, voice.playing.value));
  watch(slowly.position, (position) => sampler.sample(contentId(), position, slowRate, slowly.playing.value));
  watch([voice.playing, slowly.playing], (playing) => playing.includes(true) || sampler.pause());
  return { say, quiet, pause: sampler.pause };
}

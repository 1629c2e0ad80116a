import { ref, watch } from "vue";
import { createPlaybackSampler } from "../../../core/playbackSampler";
import { useVoice } from "../../../study/useVoice";

/** Says a sentence at its own pace or slowly, and counts what was heard of it. */
export function useSentenceVoice(contentId: () => string) {
  const voice = useVoice();
  const pace = ref(1);
  async function say(text: string, rate = 1) {
    voice.stop();
    voice.setRate((pace.value = rate));
    await voice.sayEnglish(text, { alike: true }); // her ear is tested
  }

  const sampler = createPlaybackSampler("SENTENCE_STUDY");
  watch(voice.position, (position) => sampler.sample(contentId(), position, pace.value, voice.playing.value));
  watch(voice.playing, (playing) => playing || sampler.pause());
  return { say, quiet: voice.stop, pause: sampler.pause };
}

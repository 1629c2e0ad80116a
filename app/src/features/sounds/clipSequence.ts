import { onScopeDispose, ref, watch } from "vue";
import { createPlaybackSampler } from "../../core/playbackSampler";
import { showToast } from "../../platform/dialogs";
import { onHide } from "../../platform/pages/hooks";
import { createSpeechUrl } from "../../study/speechUrl";
import { phonicsSound } from "../../study/recordings";
import { useVoice } from "../../study/useVoice";

/** A recording, and the letters that it says: the others step back meanwhile. */
export type SequenceClip = { url: string; positions: number[] };

export const soundClip = (sound: string, positions: number[] = []): SequenceClip => ({
  url: phonicsSound(sound),
  positions,
});
export const wordClip = (word: string): SequenceClip => ({ url: createSpeechUrl(word), positions: [] });

/** Plays clips one after another under a key, which tells whose sound is heard. What is asked for next cuts them short. */
export function createClipSequencePlayer() {
  const voice = useVoice();
  const sampler = createPlaybackSampler("PHONETIC_STUDY");
  const playingKey = ref("");
  const activePositions = ref<number[]>([]);
  let heard = "";
  let newest = 0;

  watch(voice.position, (seconds) => seconds && sampler.sample(heard, seconds));

  async function play(key: string, clips: SequenceClip[]) {
    const mine = ++newest;
    voice.prepare(clips.map(({ url }) => url));
    for (const [index, { url, positions }] of clips.entries()) {
      playingKey.value = key;
      activePositions.value = positions;
      heard = `${key}:${index}`;
      const how = await voice.tryPlaying(url);
      sampler.pause();
      if (mine !== newest) return;
      if (how === "stopped") break;
      if (how === "failed") {
        showToast("音频暂时无法播放，请重试");
        break;
      }
    }
    rest();
  }
  function rest() {
    playingKey.value = "";
    activePositions.value = [];
  }
  function stop() {
    voice.stop();
    rest();
  }
  onHide(stop);
  onScopeDispose(stop);
  return { playingKey, activePositions, play, stop };
}

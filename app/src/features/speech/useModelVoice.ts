import { useAppSettingStore } from "../../core/appSetting";
import { createSpeechUrl } from "../../study/speechUrl";
import { showToast } from "../../platform/dialogs";
import { usePlayer, type PlayEnd } from "../../platform/player";

/** What is heard beside the microphone: the original, a single sound, the learner herself. */
export function useModelVoice() {
  const setting = useAppSettingStore();
  const player = usePlayer();
  const told = (how: PlayEnd) => {
    if (how === "failed") showToast("播放失败，请重试");
    return how;
  };
  const speech = (text: string) => createSpeechUrl(text.replace(/<[^>]*>/g, ""), setting.isIpaUK ? 1 : 2);

  return {
    stop: player.stop,
    play: async (address: string) => told(await player.play(address)),
    playPart: async (address: string, from: number, to: number) => told(await player.playPart(address, from, to, 0.8)),
    /** The recording that it brings along, or the app's voice. */
    async say(text: string, recording = "") {
      const how = recording ? await player.play(recording) : "failed";
      return how === "failed" ? told(await player.play(speech(text))) : how;
    },
    playSound: async (sound: string) =>
      told(await player.play(`/zuzozaz/phonetic/${setting.isIpaUK ? "uk" : "us"}/${encodeURIComponent(sound)}.mp3`)),
  };
}

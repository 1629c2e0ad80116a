import { useAppSettingStore } from "../../../core/appSetting";
import { plainText } from "../../../study/markup";
import { useVoice } from "../../../study/useVoice";
import type { PracticeQuestion } from "../exercises/exercise";

/** What a practice page says about its question. */
export function usePracticeVoice(question: () => PracticeQuestion | undefined) {
  const setting = useAppSettingStore();
  const voice = useVoice();

  /** The right option's; where nothing is chosen, the dictionary's. */
  function meaning() {
    const asked = question();
    return asked?.compare.find((option) => option.right)?.trans || asked?.wordExplain.join("；") || "";
  }
  /** The word's own recording, or the sound at this address. */
  async function sayWord(address?: string) {
    const asked = question();
    if (address) return voice.play(address);
    return asked && voice.sayWord(asked, { alike: true });
  }

  return {
    stop: voice.stop,
    prepareWords: voice.prepareWords,
    playing: voice.playing,
    sayWord,
    saySentence: (text = question()?.sentence.enContent ?? "") => voice.sayEnglish(plainText(text)),
    sayChinese: voice.sayChinese,
    sayMeaning: () => voice.sayChinese(meaning()),
    /** English, then Chinese, as far as the learner wants them read while she spells. */
    async saySpelling() {
      if (setting.spellingReadEnglish && (await sayWord()) === "stopped") return;
      if (setting.spellingReadChinese) await voice.sayChinese(meaning());
    },
  };
}

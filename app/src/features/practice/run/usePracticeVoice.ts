import { useAppSettingStore } from "../../../core/appSetting";
import { createSpeechUrl, getChineseSpeechUrl } from "../../../core/speechUrl";
import { usePlayer } from "../../../platform/player";
import { onHide } from "../../../platform/pages/hooks";
import type { PracticeQuestion } from "../exercises/exercise";

/** Addresses of one thing to say: the first that can be played is heard. */
type Voice = () => string[] | Promise<string[]>;

const withoutMarkup = (text: string) => text.replace(/<[^>]*>/g, "").trim();

/** What a practice page says about its question. One voice at a time: the next one, or leaving the page, ends it. */
export function usePracticeVoice(question: () => PracticeQuestion | undefined) {
  const setting = useAppSettingStore();
  const player = usePlayer();
  const accent = () => (setting.isIpaUK ? 1 : 2);
  let newest = 0;

  function stop() {
    newest++;
    player.stop();
  }
  onHide(stop);

  /** One after the other. A voice that can't be had is left out: the question can be answered without it. */
  async function say(...voices: Voice[]) {
    stop();
    const mine = newest;
    for (const voice of voices) {
      const addresses = await Promise.resolve(voice()).catch(() => []);
      for (const address of addresses.filter(Boolean)) {
        if (mine !== newest) return;
        if ((await player.play(address)) === "ended") break;
      }
    }
  }

  const english = (text: string): Voice => {
    const plain = withoutMarkup(text);
    return () => (plain ? [createSpeechUrl(plain, accent())] : []);
  };
  const chinese = (text: string): Voice => {
    const plain = withoutMarkup(text);
    return async () => (plain ? [await getChineseSpeechUrl(plain)] : []);
  };
  const word: Voice = () => {
    const asked = question();
    return asked ? [setting.isIpaUK ? asked.ukAudio : asked.audio, createSpeechUrl(asked.word, accent())] : [];
  };
  /** The right option's; where nothing is chosen, the dictionary's. */
  function meaning() {
    const asked = question();
    return asked?.compare.find((option) => option.right)?.trans || asked?.wordExplain.join("；") || "";
  }

  return {
    stop,
    /** The word's own recording, or the sound at this address. */
    sayWord: (address?: string) => say(address ? () => [address] : word),
    saySentence: (text = question()?.sentence.enContent ?? "") => say(english(text)),
    sayChinese: (text: string) => say(chinese(text)),
    sayMeaning: () => say(chinese(meaning())),
    /** English, then Chinese, as far as the learner wants them read while she spells. */
    saySpelling: () =>
      say(...(setting.spellingReadEnglish ? [word] : []), ...(setting.spellingReadChinese ? [chinese(meaning())] : [])),
  };
}
export type PracticeVoice = ReturnType<typeof usePracticeVoice>;

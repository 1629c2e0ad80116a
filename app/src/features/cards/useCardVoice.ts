import { playSound } from "../../platform/sounds";
import { plainText } from "../../study/markup";
import { useVoice } from "../../study/useVoice";

/** What a card says. */
export function useCardVoice() {
  const voice = useVoice();
  /** "ice-cream" is said as two words. */
  const sayTitle = (title = "") => voice.sayWord({ word: plainText(title).toLowerCase().replace("-", " ") });
  return {
    sayTitle,
    sayEnglish: (text: string) => (text.includes(" ") ? voice.sayEnglish(text) : sayTitle(text)),
    sayChinese: voice.sayChinese,
    /** A card comes to the front. */
    present(title: string) {
      playSound("tap");
      return sayTitle(title);
    },
    stop: voice.stop,
  };
}

import { openOver } from "../../../platform/pages/over";
import type { WordInText } from "../../../study/lookupWord";
import { createVoice } from "../../../study/useVoice";
import { tappedFor } from "./useTapped";
import WordInfoPop from "./WordInfoPop.vue";
import WordListPop, { type Listed } from "./WordListPop.vue";

/**
 * The quick card of a tapped word, over any page: `@click="openWord('thunder')"`. With what a text knows of the word, the
 * meaning that fits there stands first.
 */
export function openWord(word: string, inText?: WordInText) {
  const about = tappedFor(word);
  openOver(WordInfoPop, () => ({ word, about, inText }));
}

/** The words of a text, a game, a photo, over any page. A tapped one is said. */
export function openWordList(data: readonly Listed[], { photoScene = false, hideGoList = false } = {}) {
  const voice = createVoice();
  openOver(WordListPop, () => ({
    data,
    photoScene,
    hideGoList,
    onClickWord: (_: unknown, word: Listed) => voice.sayWord(word),
  }));
}

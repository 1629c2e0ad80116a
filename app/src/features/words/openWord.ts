import { openOver } from "../../platform/pages/over";
import { createPlayer } from "../../platform/player";
import { tappedFor } from "./useTapped";
import WordInfoPop from "./WordInfoPop.vue";
import WordListPop, { type Listed } from "./WordListPop.vue";

/** The quick card of a tapped word, over any page: `@click="openWord('thunder')"`. */
export function openWord(word: string) {
  const about = tappedFor(word);
  openOver(WordInfoPop, () => ({ word, about }));
}

/** The words of a text, a game, a photo, over any page. A tapped one is said. */
export function openWordList(data: readonly Listed[], { photoScene = false, hideGoList = false } = {}) {
  const player = createPlayer();
  openOver(WordListPop, () => ({ data, photoScene, hideGoList, onClickWord: (address = "") => player.play(address) }));
}

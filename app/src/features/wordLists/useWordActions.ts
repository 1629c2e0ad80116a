import type { BookWordEntry, WordRow } from "@velmo/protocol";
import { computed, type Ref } from "vue";
import { useAppSettingStore } from "../../core/appSetting";
import { showToast } from "../../platform/dialogs";
import { usePlayer } from "../../platform/player";
import { askForOwnBooks, changeFamiliarity, toggleCollect } from "../words";
import type { SplitType } from "./buildWordPieces";
import { keyOfRow } from "./useWordRows";

type Row = WordRow & Partial<BookWordEntry>;

/** What a tap on a word's row does, in every list: hear it, keep it, say how well it is known. */
export function useWordActions(
  selected: Ref<string>,
  place: () => { bookId?: string; unitName?: string } = () => ({}),
) {
  const setting = useAppSettingStore();
  const player = usePlayer();
  const splitType = computed<SplitType>(() => (setting.showSplit ? 1 : 2));

  async function clickWord(word: Row, recording?: string) {
    selected.value = keyOfRow(word);
    void askForOwnBooks(); // the chosen row shows its star
    const whole = setting.isIpaUK ? word.ukAudio || word.audio : word.audio || word.ukAudio;
    let heard = await player.play(recording || whole);
    if (heard === "failed" && recording) heard = await player.play(whole);
    if (heard === "failed") showToast("播放失败，请重试");
  }

  async function collectWord(word: Row) {
    const isFavourite = await toggleCollect(word, place());
    if (isFavourite !== undefined) showToast(isFavourite ? "⭐ 已收藏" : "☁️ 取消收藏");
  }
  const mark = (word: Row) => changeFamiliarity(word, place());

  return { player, splitType, clickWord, collectWord, mark };
}

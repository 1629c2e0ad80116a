import type { BookWordEntry, WordRow } from "@velmo/protocol";
import { computed, type Ref } from "vue";
import { useAppSettingStore } from "../../core/appSetting";
import { showToast } from "../../platform/dialogs";
import { useVoice } from "../../study/useVoice";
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
  const voice = useVoice();
  const splitType = computed<SplitType>(() => (setting.showSplit ? 1 : 2));

  async function clickWord(word: Row, recording?: string) {
    selected.value = keyOfRow(word);
    void askForOwnBooks(); // the chosen row shows its star
    if (!recording || (await voice.tryPlaying(recording)) === "failed") await voice.sayWord(word);
  }

  async function collectWord(word: Row) {
    const isFavourite = await toggleCollect(word, place());
    if (isFavourite !== undefined) showToast(isFavourite ? "⭐ 已收藏" : "☁️ 取消收藏");
  }
  const mark = (word: Row) => changeFamiliarity(word, place());

  return { voice, splitType, clickWord, collectWord, mark };
}

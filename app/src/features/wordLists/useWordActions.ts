import type { BookWordEntry, Familiarity, WordRow } from "@velmo/protocol";
import { computed, ref, shallowRef, type Ref } from "vue";
import { useAppSettingStore } from "../../core/appSetting";
import { getSelfBooks } from "../../core/calls/books";
import { showToast } from "../../platform/dialogs";
import { usePlayer } from "../../platform/player";
import { favouriteIs, marksOf, setFamiliarity, toggleFavourite } from "../words";
import type { Cut } from "./rowPieces";
import { keyOfRow } from "./useWordRows";

type Row = WordRow & Partial<BookWordEntry>;

/** What a tap on a word's row does, in every list: hear it, keep it, say how well it is known. */
export function useWordActions(selected: Ref<string>, place: () => { bookId?: string; unitName?: string } = () => ({})) {
  const setting = useAppSettingStore();
  const player = usePlayer();
  const cut = computed<Cut>(() => (setting.showSplit ? 1 : 2));

  async function select(word: Row, recording?: string) {
    selected.value = keyOfRow(word);
    await player.play(recording || (setting.isIpaUK ? word.ukAudio || word.audio : word.audio || word.ukAudio));
  }

  /** The word that a pop-up asks about. */
  const asked = shallowRef<Row>();
  const choosesUnit = ref(false);
  const choosesFamiliarity = ref(false);

  async function collect(word: Row) {
    asked.value = word;
    if ((await getSelfBooks()).list.length) return void (choosesUnit.value = true);
    await toggleFavourite(word, place().bookId, place().unitName);
    showToast(marksOf(word).collect === 1 ? "⭐ 已收藏" : "☁️ 取消收藏");
  }
  const filed = (result?: { collect: boolean; res: number }) => (result?.collect ? favouriteIs(asked.value!, result.res === 1) : undefined);

  function askFamiliarity(word: Row) {
    asked.value = word;
    choosesFamiliarity.value = true;
  }
  async function markFamiliarity(code: Familiarity) {
    await setFamiliarity(asked.value!, code, place().bookId, place().unitName);
    choosesFamiliarity.value = false;
    showToast("操作成功", "success");
  }

  return { player, cut, select, asked, collect, choosesUnit, filed, askFamiliarity, choosesFamiliarity, markFamiliarity };
}
export type WordActions = ReturnType<typeof useWordActions>;

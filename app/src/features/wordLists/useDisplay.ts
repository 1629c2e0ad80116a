import { computed, ref } from "vue";
import { useAppSettingStore } from "../../core/appSetting";
import { actionSheet } from "../../platform/dialogs";
import type { WordMaskOptions } from "./BookWordItem.vue";

type Entry = { text: string; run: () => unknown };

/** How a list shows its words, on the screen and on paper. The menu names what a tap changes to; a page adds entries of its own. */
export function useDisplay(more: () => (Entry | false)[]) {
  const setting = useAppSettingStore();
  const masks = ref<WordMaskOptions>({ word: false, phonetic: false, chinese: false });
  const masksOpen = ref(false);
  const exportOpen = ref(false);
  const isMasked = computed(() => Object.values(masks.value).some(Boolean));

  const toggleSimpleMeaning = () => setting.updateSimpleTrans(!setting.simpleTrans);
  const toggleSplitMode = () => setting.updateSplit(!setting.showSplit);

  async function openMenu() {
    const entries: Entry[] = [
      { text: setting.simpleTrans ? "详释" : "简释", run: toggleSimpleMeaning },
      { text: setting.showSplit ? "自拼" : "拆分", run: toggleSplitMode },
      { text: "导出", run: () => (exportOpen.value = true) },
      { text: setting.bigFont ? "小字" : "大字", run: () => setting.updateBigFont(!setting.bigFont) },
      ...more().filter((entry) => entry !== false),
    ];
    const chosen = await actionSheet(entries.map(({ text }) => text));
    if (chosen !== undefined) await entries[chosen]!.run();
  }
  return { setting, masks, masksOpen, isMasked, exportOpen, toggleSimpleMeaning, toggleSplitMode, openMenu };
}

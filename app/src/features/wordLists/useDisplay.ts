import { computed, reactive, ref, watch } from "vue";
import { useAppSettingStore } from "../../core/appSetting";
import { actionSheet } from "../../platform/dialogs";
import { openOver } from "../../platform/pages/over";
import type { WordMaskOptions } from "./BookWordItem.vue";
import { newExportConfig } from "./exportConfig";
import WordExportSheet from "./WordExportSheet.vue";
import WordMaskPopup from "./WordMaskPopup.vue";

type Printed = Omit<InstanceType<typeof WordExportSheet>["$props"], "show" | "onUpdate:show" | "config">;
type Entry = { text: string; run: () => unknown };

/** How a list shows its words, on the screen and on paper. The menu names what a tap changes to; a page adds entries of its own. */
export function useDisplay(
  printed: () => Printed,
  more: () => (Entry | false | "" | undefined)[],
  hidesMeanings: () => boolean = () => false,
) {
  const setting = useAppSettingStore();
  const masks = ref<WordMaskOptions>({ word: false, phonetic: false, chinese: false });
  watch(hidesMeanings, (chinese) => (masks.value = { ...masks.value, chinese }), { immediate: true });
  const openMasks = () =>
    openOver(WordMaskPopup, () => ({
      modelValue: masks.value,
      "onUpdate:modelValue": (chosen) => (masks.value = chosen),
    }));
  /** What she has chosen to print stays while she is on the page. */
  const config = reactive(newExportConfig());
  const openExport = () => openOver(WordExportSheet, () => ({ ...printed(), config }));
  /** From a unit's own row: that unit, however its words are filtered here. */
  function openUnitExport(wordIds: () => number[]) {
    config.allBook = false;
    openOver(WordExportSheet, () => ({ ...printed(), wordIds, config }));
  }
  const isMasked = computed(() => Object.values(masks.value).some(Boolean));

  const toggleSimpleMeaning = () => setting.updateSimpleTrans(!setting.simpleTrans);
  const toggleSplitMode = () => setting.updateSplit(!setting.showSplit);

  async function openMenu() {
    const entries: Entry[] = [
      { text: setting.simpleTrans ? "详释" : "简释", run: toggleSimpleMeaning },
      { text: setting.showSplit ? "自拼" : "拆分", run: toggleSplitMode },
      { text: "导出", run: openExport },
      { text: setting.bigFont ? "小字" : "大字", run: () => setting.updateBigFont(!setting.bigFont) },
      ...more().filter((entry) => typeof entry === "object"),
    ];
    const chosen = await actionSheet(entries.map(({ text }) => text));
    if (chosen !== undefined) await entries[chosen]!.run();
  }
  return {
    setting,
    masks,
    openMasks,
    isMasked,
    openExport,
    openUnitExport,
    toggleSimpleMeaning,
    toggleSplitMode,
    openMenu,
  };
}

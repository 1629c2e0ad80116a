import { computed, ref } from "vue";
import { useAppSettingStore } from "../../core/appSetting";
import { actionSheet } from "../../platform/dialogs";
import type { Masks } from "./BookWordItem.vue";

type Entry = { text: string; run: () => unknown };

/** How a list shows its words. The menu names what a tap changes to; a page adds entries of its own. */
export function useDisplay(more: () => (Entry | false)[] = () => []) {
  const setting = useAppSettingStore();
  const masks = ref<Masks>({ word: false, phonetic: false, chinese: false });
  const masksOpen = ref(false);
  const isMasked = computed(() => Object.values(masks.value).some(Boolean));

  async function openMenu() {
    const entries: Entry[] = [
      { text: setting.simpleTrans ? "详释" : "简释", run: () => setting.updateSimpleTrans(!setting.simpleTrans) },
      { text: setting.showSplit ? "自拼" : "拆分", run: () => setting.updateShowSplit(!setting.showSplit) },
      { text: setting.bigFont ? "小字" : "大字", run: () => setting.updateBigFont(!setting.bigFont) },
      { text: "遮挡设置", run: () => (masksOpen.value = true) },
      ...more().filter((entry) => entry !== false),
    ];
    const chosen = await actionSheet(entries.map(({ text }) => text));
    if (chosen !== undefined) await entries[chosen]!.run();
  }
  return { masks, masksOpen, isMasked, openMenu };
}

/*
 * Builds the table of labelled switches for practice settings. Each entry pairs a label with a
 * writable ref over the shared setting store, so flipping a switch changes the store at once and
 * there is no draft to save. Plain settings are linked directly, inverted and coded ones are
 * translated on reading and writing, and the book and accent switches write through the store's
 * own update functions.
 */
import { computed, toRef } from "vue";
import { useAppSettingStore } from "../../core/appSetting";
import { showToast } from "../../platform/dialogs";

/**
 * Every switch that says how practice behaves on this phone. A label of two words with a slash: off means the first,
 * on the second. Some settings keep the opposite of what their switch says, or a code.
 */
export function usePreferences() {
  const setting = useAppSettingStore();
  // The ref stays linked to the store in both directions; handing out setting[field] itself would
  // give a value that no longer follows it.
  const is = (
    field: "autoJump" | "jump" | "isSpellCalculate" | "unitWordMix" | "spellingReadEnglish" | "spellingReadChinese",
  ) => toRef(setting, field);
  const not = (field: "showPic" | "showExplain" | "showClick") =>
    computed({ get: () => !setting[field], set: (on) => (setting[field] = !on) });
  const code = (field: "isKbType" | "isShowHide" | "isShowSpell") =>
    computed({ get: () => setting[field] === 2, set: (on) => (setting[field] = on ? 2 : 1) });
  const onlyThisBook = computed({ get: () => setting.curBook, set: setting.updateCurBook });
  // Stored the British way round, so both directions invert: switching on calls
  // updateIpaUK(false).
  const american = computed({
    get: () => !setting.isIpaUK,
    set: (on) => {
      setting.updateIpaUK(!on);
      showToast(on ? "切换到美音🇺🇸" : "切换到英音🇬🇧");
    },
  });
  return {
    american: { label: "英音/美音", on: american },
    withoutPictures: { label: "有图/无图", on: not("showPic") },
    onlyThisBook: { label: "全部/仅学本书", on: onlyThisBook },
    goesOnByItself: { label: "选择对自动下一题", on: is("autoJump") },
    maySkipStages: { label: "学练一体允许跳过", on: is("jump") },
    spellingCounts: { label: "拼写算错题", on: is("isSpellCalculate") },
    similarOptions: { label: "降低选项辨别度", on: is("unitWordMix") },
    confusingKeys: { label: "键盘混淆模式", on: code("isKbType") },
    optionsAtOnce: { label: "不想答案💡", on: code("isShowHide") },
    withoutSpelling: { label: "背单词不拼写(速刷)", on: code("isShowSpell") },
    withoutMeaning: { label: "拼写不显示释义", on: not("showExplain") },
    withoutKeyEffects: { label: "关闭⌨️按键效果", on: not("showClick") },
    withoutKeySounds: { label: "不要按键音⌨️", on: not("showClick") },
    readEnglish: { label: "读英文", on: is("spellingReadEnglish") },
    readChinese: { label: "读中文", on: is("spellingReadChinese") },
  };
}
/**
 * Derived from the returned table, so an entry added there joins this union by itself.
 */
export type Preference = keyof ReturnType<typeof usePreferences>;

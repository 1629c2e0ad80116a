/*
 * Wraps practice settings in writable computed refs, so that a screen can bind a plain on/off
 * switch while the shared store keeps an inverted boolean or a number.
 */
import { computed } from "vue";
import { useAppSettingStore } from "../../core/appSetting";

/** Settings whose switch says the opposite of what is stored, or a code. */
export function usePracticeSwitches() {
  const setting = useAppSettingStore();
  const not = (field: "showPic" | "showExplain" | "showClick") => computed({ get: () => !setting[field], set: (on) => (setting[field] = !on) });
  // Any stored value but 2 reads as off, and switching off writes 1.
  const code = (field: "isKbType" | "isShowHide" | "isShowSpell") => computed({ get: () => setting[field] === 2, set: (on) => (setting[field] = on ? 2 : 1) });
  return {
    withoutPictures: not("showPic"),
    withoutMeaning: not("showExplain"),
    silentKeys: not("showClick"),
    confusingKeys: code("isKbType"),
    optionsAtOnce: code("isShowHide"),
    withoutSpelling: code("isShowSpell"),
  };
}

import { watch } from "vue";
import { onSystemTheme, applyAppTheme, readSystemTheme } from "../platform/appearance";
import type { AppearanceMode } from "./appearance";
import { useAppSettingStore } from "./appSetting";

/** From here on the app follows the learner's choice, and the phone's theme if she chose that. */
export function startTheme() {
  const setting = useAppSettingStore();
  setting.initializeAppearance(readSystemTheme());
  onSystemTheme(setting.updateSystemTheme);
  watch(() => setting.effectiveTheme, applyAppTheme, { immediate: true, flush: "sync" });
}

export function chooseAppearance(mode: AppearanceMode) {
  const setting = useAppSettingStore();
  setting.updateSystemTheme(readSystemTheme());
  setting.updateAppearanceMode(mode);
}

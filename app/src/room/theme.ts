import { normalizeAppearanceMode } from "../core/appearance";
import { applyAppTheme, onSystemTheme, readSystemTheme } from "../platform/appearance";
import { onStoredElsewhere, readStored } from "../platform/storage";

/** The app keeps what she has chosen, and the room looks the same, also when she changes it meanwhile. */
export function followTheme() {
  const key = "appSetting";
  const apply = () => {
    const chosen = normalizeAppearanceMode(readStored<{ appearanceMode?: string }>(key)?.appearanceMode);
    applyAppTheme(chosen === "system" ? readSystemTheme() : chosen);
  };
  apply();
  onSystemTheme(apply);
  onStoredElsewhere(key, apply);
}

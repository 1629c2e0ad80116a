import { computed, ref } from "vue";

export type Theme = "light" | "dark";

/** The theme in force. Whoever knows the learner's choice sets it with `applyAppTheme`. */
export const theme = ref<Theme>("light");
/** For what lies over the pages; a page's own root has it from its frame. */
export const themeClass = computed(() => `theme-${theme.value}`);

/** Everything around the pages takes the theme too: the browser's bars, scroll bars and its own pickers. */
export function applyAppTheme(next: Theme) {
  theme.value = next;
  document.documentElement.classList.remove("theme-light", "theme-dark");
  document.documentElement.classList.add(`theme-${next}`);
  const paper = getComputedStyle(document.documentElement).getPropertyValue("--app-bg");
  document.querySelector<HTMLMetaElement>('meta[name="theme-color"]')!.content = paper;
}

const prefersDark = () => matchMedia("(prefers-color-scheme: dark)");

export const readSystemTheme = (): Theme => (prefersDark().matches ? "dark" : "light");

/** Tells of each change of the phone's own theme; answers with how to stop it. */
export function onSystemTheme(changed: (theme: Theme) => void) {
  const media = prefersDark();
  const tell = () => changed(readSystemTheme());
  media.addEventListener("change", tell);
  return () => media.removeEventListener("change", tell);
}

let lessMotion: MediaQueryList | undefined;
/** She has asked her phone for less movement. Who moves asks with every picture. */
export const wantsStillness = () => (lessMotion ??= matchMedia("(prefers-reduced-motion: reduce)")).matches;

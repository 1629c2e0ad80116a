/*
 * Narrows unknown values to a known appearance mode or theme, so that odd stored or system values
 * never get through, and gives each mode its label.
 */
import type { Theme } from "../platform/appearance";

const appearanceModes = ["system", "light", "dark"] as const;
export type AppearanceMode = (typeof appearanceModes)[number];

export const appearanceLabels = { system: "跟随系统", light: "浅色模式", dark: "深色模式" } as const satisfies Record<
  AppearanceMode,
  string
>;

/**
 * An unknown mode gives the fallback: "blue" or undefined becomes "light" unless the caller passes
 * another.
 */
export const normalizeAppearanceMode = (mode: unknown, fallback: AppearanceMode = "light") =>
  appearanceModes.find((known) => known === mode) ?? fallback;
export const normalizeTheme = (theme: unknown): Theme => (theme === "dark" ? "dark" : "light");

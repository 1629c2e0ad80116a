/**
 * Turns a level of unknown type into a scale factor; whatever isn't "small" or "large" gives 1.
 */
const scales = { small: 0.9, standard: 1, large: 1.15 } as const;
export type FontLevel = keyof typeof scales;

export const normalizeFontLevel = (level: unknown): FontLevel =>
  level === "small" || level === "large" ? level : "standard";
export const getFontLevelScale = (level: unknown) => scales[normalizeFontLevel(level)];

import type { PhonemeSubtype } from "@velmo/rules";

/** In the order of the chart's filters. */
export const PHONEME_SUBTYPE_LABELS: Record<PhonemeSubtype, string> = {
  short_vowel: "短元音",
  long_vowel: "长元音",
  diphthong: "双元音",
  plosive: "爆破音",
  fricative: "摩擦音",
  affricate: "破擦音",
  nasal: "鼻音",
  approximant: "近音",
};

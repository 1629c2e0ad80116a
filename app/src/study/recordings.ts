import { letterNames } from "@velmo/rules";
import type { Accent } from "./accent";

/* Where the recordings of sounds, syllables and split words lie. */

/** A letter group as it sounds in natural phonics. */
export const phonicsSound = (key: string) => `/resource/zuzozaz/zrpd/${encodeURIComponent(key)}.mp3`;
/** What a letter is called. */
export const letterSound = (letter: string) => `/client-assets/2026/main/${letterNames[letter.toLowerCase()]!.file}`;
/** One phoneme; letters without a sound of their own get a rest. */
export const phonemeSound = (accent: Accent, key: string) =>
  `/zuzozaz/phonetic/${accent}/${encodeURIComponent(key || "bspc")}.mp3`;
/** The word spoken syllable by syllable. */
export const splitRecording = (accent: Accent, wordId: number) => `/resource/zuzozaz/split/${accent}/${wordId}.mp3`;
export const syllableSound = (accent: Accent, key: string) =>
  `/resource/zuzozaz/split/${accent}2/${encodeURIComponent(key)}.mp3`;

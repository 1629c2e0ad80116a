import { letterNames } from "@velmo/rules";
import type { Accent } from "../../study/accent";
import { PronunciationMode } from "./playerConfig";

export type PlayerSoundItem = {
  sound: string;
  kind?: "word" | "split" | "phonics" | "letter";
  /** Which of the word's sounds it is, so that its letters can light up. */
  phonicsIndex?: number;
};

/** How each letter is called, "a" to "z". */
export const LETTER_NAME_AUDIO: Readonly<Record<string, string>> = Object.freeze(
  Object.fromEntries(
    Object.entries(letterNames).map(([letter, { file }]) => [letter, `/client-assets/2026/main/${file}`]),
  ),
);

/** "T-shirt" is spelled t, s, h, i, r, t; z has two names. */
export const letterAudiosOf = (word: string, accent: Accent = "uk") =>
  [...word.toLowerCase()]
    .filter((letter) => letter in LETTER_NAME_AUDIO)
    .map((letter) => ({ sound: LETTER_NAME_AUDIO[letter]! + (accent === "us" ? "?type=2" : "") }));

type Sounds = {
  mode: PronunciationMode;
  wordAudio?: string;
  /** The word said syllable by syllable. */
  splitAudio?: string;
  phonicsAvailable?: boolean;
  phonicsSegments?: readonly { soundAudio?: string; index?: number }[];
  letterAudios?: readonly { sound?: string }[];
};

/** How a word is said once, taken apart as the learner likes it. */
export function buildPronunciationSequence({
  mode,
  wordAudio,
  splitAudio,
  phonicsAvailable = false,
  phonicsSegments = [],
  letterAudios = [],
}: Sounds): PlayerSoundItem[] {
  const word: PlayerSoundItem[] = wordAudio ? [{ sound: wordAudio, kind: "word" }] : [];
  if (mode === PronunciationMode.LETTERS)
    return [
      ...word,
      ...letterAudios.flatMap(({ sound }) => (sound ? [{ sound, kind: "letter" as const }] : [])),
      ...word,
    ];
  if (mode === PronunciationMode.PHONICS) {
    const sounds = (phonicsAvailable ? phonicsSegments : []).flatMap(({ soundAudio, index }, place) =>
      soundAudio
        ? [{ sound: soundAudio, kind: "phonics" as const, phonicsIndex: Number.isInteger(index) ? index! : place }]
        : [],
    );
    return [...sounds, ...word];
  }
  return splitAudio ? [{ sound: splitAudio, kind: "split" }] : word;
}

import type { Word } from "../../core/readWord";
import { soundKind, syllableKind, type PartKind } from "../../ui/wordColours";
import type { Accent } from "./sounds";

/** Letters that are read as one: the places where they stand, and how they sound. `key` names the recording. */
export type WordPart = { letters: string; places: number[]; kind: PartKind; ipa: string; key: string; endsSyllable?: boolean };

/** "ship" in sh, i, p; "cake" in c, a-e, k. None for a phrase. */
export function soundParts({ word, phonics }: Pick<Word, "word" | "phonics">): WordPart[] {
  if (word.includes(" ")) return [];
  return phonics.map((part) => {
    const apart = part.position.some((place, at) => at > 0 && place !== part.position[at - 1]! + 1);
    return {
      letters: part.position.map((place) => word[place]).join(apart ? "-" : ""),
      places: part.position,
      kind: soundKind(part),
      ipa: part.sound.split(/[_+]/)[0]!,
      key: part.sound,
      endsSyllable: Boolean(part.break),
    };
  });
}

/** None for a phrase, and for a word of one syllable. */
export function syllableParts(
  { word, splitWord, ukAudioSplit, usAudioSplit }: Pick<Word, "word" | "splitWord" | "ukAudioSplit" | "usAudioSplit">,
  accent: Accent,
): WordPart[] {
  const timings = (accent === "uk" ? ukAudioSplit : usAudioSplit).filter((timing) => timing.t !== word);
  const spelled = splitWord.split("‧");
  if (word.includes(" ") || spelled.length < 2 || spelled.join("") !== word) return [];
  let start = 0;
  return spelled.map((letters, index) => {
    const places = [...letters].map((_, at) => start + at);
    start += letters.length;
    const key = timings[index]?.t ?? "";
    return { letters, places, kind: syllableKind(index), ipa: key, key };
  });
}

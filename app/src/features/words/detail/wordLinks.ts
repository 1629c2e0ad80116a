import type { RelatedWord } from "@velmo/protocol";
import type { PartKind } from "../../../ui/wordColours";
import type { Accent } from "../../../study/accent";
import type { Knowledge } from "../wordKnowledge";
import { soundParts } from "../wordParts";
import { rootsOf } from "./wordTrees";

/** A part of a word by which others are found: letters with their sound, a sound however it is written, a piece with a meaning. */
export type WordLink = {
  by: "letters" | "phoneme" | "affix";
  key: string;
  label: string;
  note: string;
  kind?: PartKind;
  /** The recording of the sound. */
  sound?: string;
  place?: 0 | 1 | 2;
};
/** A stretch of a found word; the part that was searched stands out. */
export type CardPiece = { text: string; shared: boolean };

const symbolOf = (key: string) => key.split("_")[0]!;
const keysIn = (joined: string) => joined.split("|").filter(Boolean);

export function letterLinks(word: Knowledge, accent: Accent): WordLink[] {
  return soundParts(word, accent)
    .map(({ letters, ipa, kind, key }, at) => ({
      by: "letters" as const,
      key: `${word.phonics[at]!.sound}+${letters}`,
      label: letters,
      note: ipa.replace(/[ˈˌ]/, ""),
      kind,
      sound: key,
    }))
    .filter(({ label }) => /^[a-z]+(-[a-z])?$/i.test(label));
}
export const phonemeLinks = ({ phonetics }: Knowledge): WordLink[] =>
  keysIn(phonetics).map((key) => ({ by: "phoneme", key, label: `/${symbolOf(key)}/`, note: "", sound: key }));
export const affixLinks = ({ roots }: Knowledge): WordLink[] =>
  roots.parts.map(({ place, detail, explain }) => ({ by: "affix", key: detail, label: detail, note: explain, place }));

/** A found word, and under it its sounds or the pieces that it is made of. */
export function piecesOf(
  { word, uk, zrpd, phonetics, cigen }: RelatedWord,
  { by, key }: WordLink,
): { spelling: CardPiece[]; under: CardPiece[] } {
  const whole = [{ text: word, shared: false }];
  if (by === "affix") {
    const parts = rootsOf(cigen).parts.map(({ detail, explain }) => ({
      text: `${detail} ${explain}`,
      shared: detail === key,
    }));
    return {
      spelling: whole,
      under: parts.flatMap((part, at) => (at ? [{ text: " + ", shared: false }, part] : [part])),
    };
  }
  if (by === "phoneme" && phonetics)
    return { spelling: whole, under: keysIn(phonetics).map((own) => ({ text: symbolOf(own), shared: own === key })) };
  if (by === "phoneme" || !zrpd) return { spelling: whole, under: [{ text: uk, shared: false }] };

  const segments = keysIn(zrpd).map((segment) => {
    const [sound = "", letters = ""] = segment.split("+");
    const [text = "", closing] = letters.split(/(?<=.)-/);
    return { text, closing, sound: symbolOf(sound), shared: segment.toLowerCase() === key.toLowerCase() };
  });
  // The "e" of "a-e" stands behind the letters of the next sound.
  const spelling = segments.flatMap(({ text, shared }, at) => {
    const before = segments[at - 1];
    return [{ text, shared }, ...(before?.closing ? [{ text: before.closing, shared: before.shared }] : [])];
  });
  return { spelling, under: segments.map(({ sound, shared }) => ({ text: sound, shared })) };
}

import type { PhonicsSegment } from "@velmo/protocol";

/** The classes of kit.css that a piece of a word is written in. */
export type PartKind = "consonant" | "vowel" | "other" | "syllable-a" | "syllable-b";

export const soundKind = (part: Pick<PhonicsSegment, "v">): PartKind =>
  (["consonant", "vowel", "other"] as const)[part.v] ?? "other";
export const syllableKind = (index: number): PartKind => (index % 2 ? "syllable-b" : "syllable-a");

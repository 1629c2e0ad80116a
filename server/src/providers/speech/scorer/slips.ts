/** Which sounds learners say in the place of others, and when one of them was certainly said. */
import { numberOf, type Mark } from "./ear.ts";

/**
 * How much likelier the other sound must be before she is blamed for it, as a logarithm. People and the app's own voices,
 * who say these words right, stay below it but for one word in a hundred: `bench/pairs.ts` tells. What no learner of
 * ours does, such as "cab" for "cap" or "then" for "den", isn't asked.
 */
const margins: Record<string, Record<string, number>> = {
  AE: { EH: 0.1 },
  EH: { AE: 2, EY: 2.25 },
  EY: { EH: 1.3 },
  IH: { IY: 0.75 },
  IY: { IH: 1.25 },
  AY: { IY: 1 },
  UH: { UW: 0.75 },
  UW: { UH: 0.5 },
  OW: { AO: 0.75 },
  AO: { OW: 2, ER: 0.75, AH: 2.25 },
  ER: { AO: 1 },
  AA: { AH: 0.25 },
  AH: { AE: 3.25 },
  TH: { S: 0.1, F: 2, T: 1.2 },
  S: { TH: 2.25, SH: 2, Z: 1.75 },
  SH: { S: 1 },
  F: { TH: 0.35, HH: 0.5, V: 2 },
  DH: { D: 1, Z: 0.5 },
  V: { W: 0.5, F: 1.5 },
  W: { V: 0.5 },
  L: { R: 1.5, N: 2.25 },
  R: { L: 0.75 },
  N: { L: 0.75, NG: 1.5 },
  NG: { N: 1 },
  M: { N: 1.25 },
  CH: { SH: 1.75 },
  B: { P: 3 },
  D: { T: 3 },
  G: { K: 2.5 },
  Z: { S: 2 },
  JH: { CH: 2.25 },
};

/**
 * No English word ends in the vowel of "bad". Many say "mirror" with a long i, and before the last sound of "hang" the
 * vowels of "bad" and "bed" are hardly told apart.
 */
export const mistakenFor = (sounds: readonly string[], at: number) =>
  Object.keys(margins[sounds[at]!] ?? {}).filter(
    (other) =>
      !(other === "AE" && at === sounds.length - 1) &&
      !(other === "IY" && sounds[at + 1] === "R") &&
      !(other === "EH" && sounds[at + 1] === "NG"),
  );

/** A long word is known by its other sounds, and says each of them less clearly. */
const [long, inLongWord] = [5, 1.25];
/** Within a sentence nobody says a sound as clearly as by itself. */
const inSentence = 0.5;

/** Above 0 the other sound was certainly said. */
export function speaksFor(
  other: string,
  names: readonly string[],
  at: number,
  marks: readonly Mark[],
  isSentence = false,
) {
  const sound = names[at]!;
  const likelier = marks.map(({ heard }) =>
    Math.log((heard[numberOf[other]!]! + 0.01) / (heard[numberOf[sound]!]! + 0.01)),
  );
  const margin = margins[sound]![other]! + (names.length < long ? 0 : inLongWord) + (isSentence ? inSentence : 0);
  return likelier.reduce((sum, one) => sum + one, 0) / marks.length - margin;
}

/** Which sounds learners say in the place of others, and when one of them was certainly said. */
import { numberOf, type Mark } from "./ear.ts";

/**
 * How much likelier the other sound must be before she is blamed for it, as a logarithm. People and the app's own voices,
 * who say these words right, stay below it but for one word in a hundred.
 */
const margins: Record<string, Record<string, number>> = {
  ...{ AE: { EH: 0.4 }, EH: { AE: 2.25, EY: 1.75 }, EY: { EH: 0.5 }, IH: { IY: 1.25, EH: 2.5 }, IY: { IH: 0.5 } },
  ...{ UH: { UW: 0.75 }, UW: { UH: 0.25 }, OW: { AO: 0.75 }, AO: { OW: 2 }, AA: { AH: 1.25 } },
  ...{ TH: { S: 0.4, F: 2, T: 0.4 }, S: { TH: 1.5, SH: 1.5 }, SH: { S: 0.5 }, F: { TH: 0.4, HH: 0.5 } },
  ...{ DH: { D: 0.75, Z: 0.5 }, V: { W: 0.5 }, W: { V: 0.5 }, L: { R: 1.25, N: 0.75 }, R: { L: 0.5 } },
  ...{ N: { L: 0.75, NG: 1.5 }, NG: { N: 0.5 }, M: { N: 1.25 }, HH: { F: 2 }, CH: { SH: 1.75 } },
  ...{ B: { P: 0.75 }, D: { T: 1 }, G: { K: 3.5 }, Z: { S: 2.75 }, JH: { CH: 2.25 } },
};

/** No English word ends in the vowel of "bad". */
export const mistakenFor = (sounds: readonly string[], at: number) =>
  Object.keys(margins[sounds[at]!] ?? {}).filter((other) => other !== "AE" || at < sounds.length - 1);

/** Above 0 the other sound was certainly said. */
export function speaksFor(other: string, sound: string, marks: readonly Mark[]) {
  const likelier = marks.map(({ heard }) =>
    Math.log((heard[numberOf[other]!]! + 0.01) / (heard[numberOf[sound]!]! + 0.01)),
  );
  return likelier.reduce((sum, one) => sum + one, 0) / marks.length - margins[sound]![other]!;
}

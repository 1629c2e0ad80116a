import { phonemeSubtype, secondsHeard } from "@velmo/rules";
import { phonicsSound } from "../../study/recordings";
import { blend, mouthBox, mouthParts, type Mouth } from "./mouth";
import { mouthOf, rest } from "./mouthPositions";

/** A film is drawn anew for each moment. Its recordings begin at their time. */
export type Film = {
  seconds: number;
  box: string;
  sounds: { at: number; address: string }[];
  frame(at: number): string;
  /** What is said to the picture, each line until the next one. */
  captions?: { at: number; text: string }[];
};

/** A position that the mouth moves to, and stays in. */
type Step = { mouth: Mouth; move: number; hold: number };

const times = 2;

/** A mouth that says a sound of the chart, slowly and twice. */
export function soundFilm(ipa: string): Film {
  const [first, last] = mouthOf(ipa);
  const heard = secondsHeard(ipa);
  const closed = phonemeSubtype(ipa) === "plosive" || phonemeSubtype(ipa) === "affricate";
  const silent = { voice: 0, air: 0, nose: 0, hiss: 0, puff: 0, sides: 0 };
  const before: Step[] = [
    { mouth: rest, move: 0, hold: 0.05 },
    { mouth: { ...first, ...silent }, move: 0.35, hold: 0.25 },
    // It is heard when the mouth opens; until then the air waits.
    ...(closed ? [{ mouth: { ...first, voice: 0, puff: 0 }, move: 0.1, hold: 0.25 }] : []),
  ];
  const saying = [
    ...before,
    ...(closed ? burst(ipa, first, heard) : said(ipa, first, last, heard)),
    { mouth: { ...rest, air: 0 }, move: 0.3, hold: 0.35 },
  ];
  const each = lengthOf(saying);
  return {
    seconds: each * times,
    box: mouthBox,
    sounds: Array.from({ length: times }, (_, time) => ({
      at: each * time + lengthOf(before),
      address: phonicsSound(ipa),
    })),
    frame: (at) => mouthParts(poseAt(saying, Math.min(at, each * times - 0.001) % each), (at * 1.6) % 1),
  };
}

const [schwa] = mouthOf("ə");

/** A diphthong moves on, w and j open at once, anything else is held. */
function said(ipa: string, first: Mouth, last: Mouth | undefined, heard: number): Step[] {
  if (last)
    return [
      { mouth: first, move: 0.05, hold: heard * 0.35 },
      { mouth: last, move: heard * 0.4, hold: heard * 0.2 },
    ];
  if (ipa !== "w" && ipa !== "j") return [{ mouth: first, move: 0.05, hold: heard - 0.05 }];
  return [
    { mouth: first, move: 0.05, hold: heard * 0.4 },
    { mouth: { ...schwa, air: 0.6 }, move: heard * 0.4, hold: heard * 0.1 },
  ];
}

/** The closed place opens and the air bursts out; no vowel follows. */
function burst(ipa: string, first: Mouth, heard: number): Step[] {
  const hissing: Record<string, string> = { tʃ: "ʃ", dʒ: "ʒ" };
  const open = hissing[ipa] ? mouthOf(hissing[ipa])[0] : { ...blend(first, schwa, 0.45), air: 1, puff: first.puff };
  return [{ mouth: { ...open, voice: first.voice }, move: 0.05, hold: heard + 0.1 }];
}

const lengthOf = (steps: Step[]) => steps.reduce((sum, { move, hold }) => sum + move + hold, 0);

function poseAt(steps: Step[], at: number): Mouth {
  let left = at;
  for (const [index, { mouth, move, hold }] of steps.entries()) {
    if (left < move) return blend(steps[index - 1]!.mouth, mouth, gently(left / move));
    left -= move;
    if (left < hold) return mouth;
    left -= hold;
  }
  return steps.at(-1)!.mouth;
}

/** Starts and ends softly. */
export const gently = (share: number) => share * share * (3 - 2 * share);

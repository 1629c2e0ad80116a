import { breathsIn, pauseAfter } from "@velmo/rules";
import type { Accent } from "./accent";
import { englishAddress } from "./speechUrl";

/** What is spoken in one breath: where it begins in the text, where it can be heard, and the rest behind it. */
export type SpokenPart = { at: number; text: string; address: string; restMs: number };

/** What is said in a second or two. A longer text begins to sound before its end has been made. */
const oneBreath = 90;

export const breathsOf = (text: string) => (text.length > oneBreath ? breathsIn(text) : [{ at: 0, text }]);

export function spokenParts(text: string, accent: Accent, speaker?: string): SpokenPart[] {
  const breaths = breathsOf(text);
  return breaths.map((breath, place) => ({
    ...breath,
    address: englishAddress(breath.text, accent, speaker),
    restMs: place < breaths.length - 1 ? pauseAfter(breath.text) * 1000 : 0,
  }));
}

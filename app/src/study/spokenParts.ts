import { breathsIn, pauseAfter } from "@velmo/rules";
import type { Accent } from "./accent";
import { createSpeechUrl } from "./speechUrl";

/** What is spoken in one breath: where it begins in the text, where it can be heard, and the rest behind it. */
export type SpokenPart = { at: number; text: string; address: string; restMs: number };

/** What is said in a second or two. A longer text begins to sound before its end has been made. */
const oneBreath = 90;

/** A word or phrase as the dictionary prints it; a sentence as it stands, where "May" isn't "may". */
export const englishAddress = (text: string, accent: Accent, speaker?: string) => {
  const type = accent === "uk" ? 1 : 2;
  const isSentence = /[.!?…]["”'’)]*$|\S+\s+\S+\s+\S+\s+\S/.test(text.trim());
  return `${isSentence ? `${createSpeechUrl(text, 3)}&type=${type}` : createSpeechUrl(text, type)}${speaker ? `&speaker=${speaker}` : ""}`;
};

export function spokenParts(text: string, accent: Accent, speaker?: string): SpokenPart[] {
  const breaths = text.length > oneBreath ? breathsIn(text) : [{ at: 0, text }];
  return breaths.map((breath, place) => ({
    ...breath,
    address: englishAddress(breath.text, accent, speaker),
    restMs: place < breaths.length - 1 ? pauseAfter(breath.text) * 1000 : 0,
  }));
}

import type { Phoneme } from "./phonemes.ts";

/** The transcription syllable by syllable as dictionaries print it: stress before the syllable, none on a single one. */
export function printSyllables(phonemes: Phoneme[], cuts: number[]): string[] {
  const starts = [0, ...cuts];
  const main = starts.findIndex((start, at) =>
    phonemes.slice(start, starts[at + 1]).some(({ stress }) => stress === 1),
  );
  return starts.map((start, at) => {
    const end = starts[at + 1] ?? phonemes.length;
    const stress = Math.max(
      ...phonemes.slice(start, end).map((phoneme) => (phoneme.stress === 1 ? 2 : phoneme.stress ? 1 : 0)),
      0,
    );
    // A second stress is printed only before the main one: ˌafterˈnoon, but ˈtelephone.
    const mark = starts.length === 1 || !stress ? "" : at === main ? "ˈ" : at < main ? "ˌ" : "";
    const sounds = phonemes.slice(start, end).map(({ sound }) => sound);
    return mark + sounds.join("");
  });
}

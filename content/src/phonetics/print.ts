import { isVowel, type Phoneme } from "./phonemes.ts";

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
    const sounds = phonemes
      .slice(start, end)
      .map(({ sound }, index) => (isSyllabic(phonemes, start + index) ? "" : sound));
    return mark + sounds.join("");
  });
}

/** The weak vowel that nobody speaks in "little" and "lesson": the consonant behind it is the syllable. */
function isSyllabic(phonemes: Phoneme[], at: number) {
  const [before, schwa, sonorant, after] = phonemes.slice(Math.max(at - 1, 0), at + 3).map(({ sound }) => sound);
  if (at === 0 || schwa !== "ə" || isVowel(before!) || (after && isVowel(after))) return false;
  if (sonorant === "l") return !/^[rwjl]$/.test(before!) && (!after || /^[zdmnlfsʃbkɡ]$/.test(after));
  if (sonorant !== "n") return false;
  // student, but confident; patient, but ancient; garden, but London; seven, but elephant
  const previous = phonemes[at - 2]?.sound === "r" && at > 2 ? phonemes[at - 3] : phonemes[at - 2];
  if (/^[ʃʒ]$/.test(before!) && !after) return true;
  if (!previous || !isVowel(previous.sound)) return false;
  return /^[tdszʃʒ]$/.test(before!) ? !after || previous.stress > 0 : /^[fv]$/.test(before!) && !after;
}

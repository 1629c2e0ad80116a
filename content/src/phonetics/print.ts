import { isVowel, onsetOf, type Phoneme } from "./phonemes.ts";

/** The transcription as dictionaries print it: stress before the syllable, no mark on a word of one syllable. */
export function printPhonemes(phonemes: Phoneme[]) {
  const vowels = phonemes.flatMap(({ sound }, at) => (isVowel(sound) ? [at] : []));
  const main = phonemes.findIndex(({ stress }) => stress === 1);
  const marks = new Map<number, string>();
  if (vowels.length > 1)
    for (const at of vowels) {
      const { stress } = phonemes[at]!;
      // A second stress is printed only before the main one: ˌafterˈnoon, but ˈtelephone.
      if (stress === 1 && at === main) marks.set(onsetOf(phonemes, at), "ˈ");
      else if (stress && at < main) marks.set(onsetOf(phonemes, at), "ˌ");
    }
  return phonemes.map(({ sound }, at) => (marks.get(at) ?? "") + (isSyllabic(phonemes, at) ? "" : sound)).join("");
}

/** The weak vowel that nobody speaks in "little" and "lesson": the consonant behind it is the syllable. */
function isSyllabic(phonemes: Phoneme[], at: number) {
  const [before, schwa, sonorant, after] = [phonemes[at - 1], phonemes[at], phonemes[at + 1], phonemes[at + 2]];
  if (schwa?.sound !== "ə" || !before || isVowel(before.sound) || (after && isVowel(after.sound))) return false;
  if (sonorant?.sound === "l") return !["r", "w", "j", "l"].includes(before.sound);
  const cluster = at > 1 && !isVowel(phonemes[at - 2]!.sound);
  return sonorant?.sound === "n" && ["t", "d", "s", "z", "ʃ", "ʒ", "f", "v"].includes(before.sound) && (!cluster || ["ʃ", "ʒ"].includes(before.sound));
}

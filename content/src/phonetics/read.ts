import { isVowel, type Phoneme } from "./phonemes.ts";

const signs = /ˈ|ˌ|tʃ|dʒ|[ae]ɪ|ɔɪ|aʊ|[əo]ʊ|[ɪeʊ]ə|[iɑɔuɜ]ː|[^ˈˌ]/gu;

/** A transcription as people write it, "ˈskedʒuːl"; weak vowels that are not printed must stand in it: "ˈlɪtəl". */
export function readTranscription(text: string): Phoneme[] {
  const phonemes: Phoneme[] = [];
  let stress: Phoneme["stress"] = 0;
  const single = !text.includes("ˈ");
  for (const [sign] of text.matchAll(signs)) {
    if (sign === "ˈ" || sign === "ˌ") stress = sign === "ˈ" ? 1 : 2;
    else if (isVowel(sign)) {
      phonemes.push({ sound: sign, stress: single ? 1 : stress });
      stress = 0;
    } else phonemes.push({ sound: sign, stress: 0 });
  }
  return phonemes;
}

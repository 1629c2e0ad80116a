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

/** Before which sounds a written transcription has a stress mark: they begin a syllable, as in "aʊtˈreɪdʒəs". */
export function markedSounds(text: string): number[] {
  return [...text.matchAll(/[ˈˌ]/g)].map(({ index }) => readTranscription(text.slice(0, index)).length);
}

const letterNames = Object.fromEntries(
  "A eɪ B biː C siː D diː E iː F ef G dʒiː H eɪtʃ I aɪ J dʒeɪ K keɪ L el M em N en O əʊ P piː Q kjuː R ɑː S es T tiː U juː V viː W ˈdʌbəljuː X eks Y waɪ Z zed"
    .match(/\S+ \S+/g)!
    .map((pair) => pair.split(" ")),
) as Record<string, string>;

/** BBC and DVD are said letter by letter, the last one loudest. */
export function spelledOut(word: string) {
  const letters = word.toUpperCase().replaceAll(".", "");
  if (!/^[A-Z]{2,4}$|^([a-z]\.)+$/.test(word) || /^(NASA|NATO|AIDS|COVID|SARS)$/.test(word)) return null;
  const names = [...letters].map((letter) => letterNames[letter]!.replace("ˈ", ""));
  const uk = names.map((name, at) => (at === names.length - 1 ? `ˈ${name}` : at ? name : `ˌ${name}`)).join("");
  return { uk, us: uk.replaceAll("ɑː", "ɑːr").replaceAll("əʊ", "oʊ").replaceAll("zed", "ziː") };
}

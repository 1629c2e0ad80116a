/** One sound of a word. `stress` stands on vowels: 1 main, 2 second, 0 none. */
export type Phoneme = { sound: string; stress: 0 | 1 | 2 };

const vowels = new Set("iː i ɪ e æ ɑː ɒ ɔː ʊ u uː ʌ ɜː ə eɪ aɪ ɔɪ aʊ əʊ oʊ ɪə eə ʊə aɪə aʊə".split(" "));
export const isVowel = (sound: string) => vowels.has(sound);

/** Consonants that may begin an English syllable together. */
const onsets = new Set(
  "pl pr pj bl br bj tr tj tw dr dj dw kl kr kj kw ɡl ɡr ɡw fl fr fj vj θr θw ʃr sp st sk sm sn sl sw sf mj nj hj lj spl spr spj str stj skr skw skj".split(" "),
);

/** Where the syllable of the vowel at `vowel` begins: as early as English allows. */
export function onsetOf(phonemes: Phoneme[], vowel: number) {
  let start = vowel;
  while (start > 0 && !isVowel(phonemes[start - 1]!.sound)) {
    const cluster = phonemes.slice(start - 1, vowel).map(({ sound }) => sound);
    if (cluster[0] === "ŋ" || (cluster.length > 1 && !onsets.has(cluster.join("")))) break;
    start--;
  }
  return start;
}

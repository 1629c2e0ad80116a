/** One sound of a word. `stress` stands on vowels: 1 main, 2 second, 0 none. */
export type Phoneme = { sound: string; stress: 0 | 1 | 2 };

const vowels = new Set("iː i ɪ e æ ɑː ɒ ɔː ʊ u uː ʌ ɜː ə eɪ aɪ ɔɪ aʊ əʊ oʊ ɪə eə ʊə aɪə aʊə".split(" "));
export const isVowel = (sound: string) => vowels.has(sound);

const clusters = new Set(
  (
    "pl pr pj bl br bj tr tj tw dr dj dw kl kr kj kw ɡl ɡr ɡw ɡj fl fr fj vj θr θw ʃr sp st sk sm sn sl sw sf zw mj nj hj " +
    "spl spr spj str stj skl skr skw skj"
  ).split(" "),
);

/** Whether these consonants may begin an English syllable. */
export const isOnset = (sounds: string[]) =>
  sounds.length === 1 ? !isVowel(sounds[0]!) && sounds[0] !== "ŋ" : clusters.has(sounds.join(""));

/** Where syllables begin when only the sounds are known: at a mark, else as early as English allows. */
export function soundCuts(phonemes: Phoneme[], marks: number[] = []) {
  const nuclei = phonemes.flatMap(({ sound }, at) => (isVowel(sound) ? [at] : []));
  return nuclei.slice(1).map((nucleus, at) => {
    const mark = marks.find((place) => place > nuclei[at]! && place <= nucleus);
    if (mark) return mark;
    let start = nucleus;
    while (isOnset(phonemes.slice(start - 1, nucleus).map(({ sound }) => sound))) start--;
    return start;
  });
}

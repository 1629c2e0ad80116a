/** Where the recordings of sounds, syllables and split words lie. */
export type Accent = "uk" | "us";

/** A letter group as it sounds in natural phonics. */
export const phonicsSound = (key: string) => `/resource/zuzozaz/zrpd/${encodeURIComponent(key)}.mp3`;
/** One phoneme; letters without a sound of their own get a rest. */
export const phonemeSound = (accent: Accent, key: string) => `/zuzozaz/phonetic/${accent}/${encodeURIComponent(key || "bspc")}.mp3`;
/** The word spoken syllable by syllable. */
export const splitRecording = (accent: Accent, wordId: number) => `/resource/zuzozaz/split/${accent}/${wordId}.mp3`;
export const syllableSound = (accent: Accent, key: string) => `/resource/zuzozaz/split/${accent}2/${encodeURIComponent(key)}.mp3`;

const filmed = "iː ɪ ɜː ə ɑː ʌ uː ʊ ɔː ɒ e æ eɪ aɪ ɔɪ ɪə eə ʊə aʊ əʊ p b t d k ɡ f v s z θ ð ʃ ʒ h r tʃ dʒ - - m n ŋ w j l".split(" ");
/** The film of a mouth making this sound, if there is one. */
export function phonemeVideo(ipa: string) {
  const number = filmed.indexOf(ipa) + 1;
  return number && ipa !== "-" ? `/resource/zuzozaz/video/bbc/${number}.mp4` : undefined;
}

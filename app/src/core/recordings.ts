/** Where the recordings of sounds, syllables and split words lie. */
export type Accent = "uk" | "us";

/** A letter group as it sounds in natural phonics. */
export const phonicsSound = (key: string) => `/resource/zuzozaz/zrpd/${encodeURIComponent(key)}.mp3`;
/** One phoneme; letters without a sound of their own get a rest. */
export const phonemeSound = (accent: Accent, key: string) =>
  `/zuzozaz/phonetic/${accent}/${encodeURIComponent(key || "bspc")}.mp3`;
/** The word spoken syllable by syllable. */
export const splitRecording = (accent: Accent, wordId: number) => `/resource/zuzozaz/split/${accent}/${wordId}.mp3`;
export const syllableSound = (accent: Accent, key: string) =>
  `/resource/zuzozaz/split/${accent}2/${encodeURIComponent(key)}.mp3`;

const filmed =
  "iː ɪ ɜː ə ɑː ʌ uː ʊ ɔː ɒ e æ eɪ aɪ ɔɪ ɪə eə ʊə aʊ əʊ p b t d k ɡ f v s z θ ð ʃ ʒ h r tʃ dʒ - - m n ŋ w j l".split(
    " ",
  );
const filmAddress = (number: number) => `/resource/zuzozaz/video/bbc/${number}.mp4`;
let hasFilms: Promise<boolean> | undefined;

/** The film of a mouth making this sound. Whether there are any is found out with the first one that is wanted. */
export async function phonemeFilm(ipa: string) {
  const number = ipa === "-" ? 0 : filmed.indexOf(ipa) + 1;
  if (!number) return undefined;
  hasFilms ??= canShow(filmAddress(number));
  return (await hasFilms) ? filmAddress(number) : undefined;
}

function canShow(film: string) {
  return new Promise<boolean>((resolve) => {
    const video = Object.assign(document.createElement("video"), { preload: "metadata", src: film });
    video.addEventListener("loadedmetadata", () => resolve(true));
    video.addEventListener("error", () => resolve(false));
  });
}

/** The sounds of British English as the chart groups them. */
const kinds = {
  short_vowel: "ɪ ʊ æ ɒ e ʌ ə",
  long_vowel: "iː uː ɑː ɔː ɜː",
  diphthong: "eɪ aɪ ɔɪ aʊ əʊ ɪə eə ʊə",
  plosive: "p t k b d ɡ",
  fricative: "f s ʃ θ h v z ʒ ð",
  affricate: "tʃ dʒ",
  nasal: "m n ŋ",
  approximant: "l j r w",
};
export type PhonemeSubtype = keyof typeof kinds;

const subtypes = new Map(
  (Object.keys(kinds) as PhonemeSubtype[]).flatMap((kind) => kinds[kind].split(" ").map((ipa) => [ipa, kind] as const)),
);

/** Which kind of sound this is; nothing for what isn't one of the 44. Both letters g are the same sound. */
export const phonemeSubtype = (ipa: string) => subtypes.get(ipa.replace("g", "ɡ"));

const seconds: Record<PhonemeSubtype, number> = {
  short_vowel: 0.4,
  long_vowel: 0.8,
  diphthong: 0.7,
  plosive: 0.12,
  fricative: 0.6,
  affricate: 0.2,
  nasal: 0.6,
  approximant: 0.6,
};
/** These can't be held, or turn into a vowel: a breath and two quick moves. */
const brief: Record<string, number> = { h: 0.4, w: 0.35, j: 0.35 };

/** How long a sound is heard by itself, as a teacher says it. The recording and the mouth that moves with it agree on it. */
export const secondsHeard = (ipa: string) => brief[ipa] ?? seconds[phonemeSubtype(ipa) ?? "short_vowel"];

/** The chart of the 44 sounds, each with its words. */
export type PhonemeAtlasEntry = {
  id: string;
  ipa: string;
  category: "vowel" | "consonant";
  subtype: PhonemeSubtype;
  color: string;
  /** Its cell in the chart of its category. */
  position: { row: number; col: number };
  tips: { airflow: string; vocal_cords: string; lips_and_teeth: string };
  graphemes: string[];
  /** Ids of the sounds to compare it with. */
  related: string[];
  groups: PhonemeAtlasGroup[];
  examples: PhonemeAtlasExample[];
  preview: string;
  graphemePreview: string;
};
export type PhonemeAtlasGroup = { id: string; label: string; wordIds: string[] };
export type PhonemeAtlasExample = {
  id: string;
  word: string;
  ipa: string;
  meaning: string;
  parts: { text: string; highlight: boolean }[];
  phonics: PhonicsSegment[];
};
/** Letters that are sounded out together. `v`: 0 a consonant, 1 a vowel, 2 both; `sound`: the key of the recording. */
export type PhonicsSegment = { v: 0 | 1 | 2; break: 0; sound: string; position: number[] };

import { isVowel, type Phoneme } from "./phonemes.ts";

/** The names that `spoken.tsv` has for the sounds; it tells a British "dance" (aa) from "cat" (a). */
const sounds: Record<string, string> = {
  i: "i",
  "i:": "iː",
  I: "ɪ",
  I2: "ɪ",
  E: "e",
  a: "æ",
  aa: "ɑː",
  "A:": "ɑː",
  "A@": "ɑː",
  "0": "ɒ",
  O: "ɒ",
  "O:": "ɔː",
  "O@": "ɔː",
  "o@": "ɔː",
  V: "ʌ",
  U: "ʊ",
  "u:": "uː",
  "3:": "ɜː",
  "@": "ə",
  "3": "ə",
  "a#": "ə",
  "@-": "ə",
  eI: "eɪ",
  aI: "aɪ",
  oU: "əʊ",
  OI: "ɔɪ",
  aU: "aʊ",
  "i@3": "ɪə",
  "e@": "eə",
  "U@": "ʊə",
  "A~": "ɒ",
  g: "ɡ",
  N: "ŋ",
  tS: "tʃ",
  dZ: "dʒ",
  S: "ʃ",
  Z: "ʒ",
  T: "θ",
  D: "ð",
  "r-": "r",
};
const pairs: Record<string, string[]> = {
  "@L": ["ə", "l"],
  "i@": ["i", "ə"],
  "aI@": ["aɪ", "ə"],
  "aU@": ["aʊ", "ə"],
  "n-": ["ə", "n"],
};

export const britishPhonemes = (spoken: string) => readSpoken(spoken, (name) => pairs[name] ?? [sounds[name] ?? name]);

const rhotic: Record<string, string[]> = {
  "A@": ["ɑː", "r"],
  "3": ["ə", "r"],
  "3:": ["ɜː", "r"],
  "O@": ["ɔː", "r"],
  "o@": ["ɔː", "r"],
  "i@3": ["ɪ", "r"],
  "e@": ["e", "r"],
  "U@": ["ʊ", "r"],
  "aI@": ["aɪ", "ə", "r"],
  "aU@": ["aʊ", "ə", "r"],
  oU: ["oʊ"],
  aa: ["æ"],
  "0": ["ɑː"],
  O2: ["ɔː"],
  "I#": ["ɪ"],
  "t#": ["t"],
  t2: ["t"],
};
/** The engine's American voice, for words that the pronouncing dictionary doesn't have. */
export function spokenAmerican(spoken: string) {
  const phonemes = readSpoken(spoken, (name) => rhotic[name] ?? pairs[name] ?? [sounds[name] ?? name]);
  return phonemes.filter(({ sound }, at) => sound !== "r" || phonemes[at - 1]?.sound !== "r");
}

function readSpoken(spoken: string, soundsOf: (name: string) => string[]): Phoneme[] {
  return spoken.split(/[_ ]+/).flatMap((part) => {
    const stress = part.includes("'") ? 1 : part.includes(",") ? 2 : 0;
    const name = part.replace(/[',%=;]/g, "");
    if (!name) return [];
    const found = name === "i@" && stress ? ["ɪə"] : soundsOf(name);
    return found.map((sound, at) => ({ sound, stress: at === 0 && isVowel(sound) ? stress : 0 }));
  });
}

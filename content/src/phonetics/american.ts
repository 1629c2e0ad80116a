import { dictionary } from "cmu-pronouncing-dictionary";
import type { Phoneme } from "./phonemes.ts";

const sounds: Record<string, string> = {
  AA: "ɑː",
  AE: "æ",
  AH: "ʌ",
  AO: "ɔː",
  AW: "aʊ",
  AY: "aɪ",
  EH: "e",
  ER: "ɜː",
  EY: "eɪ",
  IH: "ɪ",
  IY: "iː",
  OW: "oʊ",
  OY: "ɔɪ",
  UH: "ʊ",
  UW: "uː",
  B: "b",
  CH: "tʃ",
  D: "d",
  DH: "ð",
  F: "f",
  G: "ɡ",
  HH: "h",
  JH: "dʒ",
  K: "k",
  L: "l",
  M: "m",
  N: "n",
  NG: "ŋ",
  P: "p",
  R: "r",
  S: "s",
  SH: "ʃ",
  T: "t",
  TH: "θ",
  V: "v",
  W: "w",
  Y: "j",
  Z: "z",
  ZH: "ʒ",
};
const weak: Record<string, string> = { AH: "ə", ER: "ə", IY: "i" };

/** Every way the dictionary knows to say the word: "read" has two. */
export function americanVariants(word: string): Phoneme[][] {
  const variants: Phoneme[][] = [];
  for (
    let entry = dictionary[word.toLowerCase()];
    entry;
    entry = dictionary[`${word.toLowerCase()}(${variants.length + 1})`]
  )
    variants.push(entry.split(" ").flatMap(readCode));
  return variants;
}

function readCode(code: string): Phoneme[] {
  const [, name = code, digit] = /^([A-Z]+)([012])?$/.exec(code) ?? [];
  const stress = Number(digit ?? 0) as Phoneme["stress"];
  const sound = (digit === "0" && weak[name]) || sounds[name]!;
  return name === "ER"
    ? [
        { sound, stress },
        { sound: "r", stress: 0 },
      ]
    : [{ sound, stress }];
}

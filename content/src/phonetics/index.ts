import type { Phonics } from "../types.ts";
import { americanPhonemes } from "./american.ts";
import { britishPhonemes, openSpeechEngine } from "./british.ts";
import { isVowel, type Phoneme } from "./phonemes.ts";
import { printPhonemes } from "./print.ts";

export type Pronunciation = {
  uk: string;
  us: string;
  syllables: number;
  phonemes: { uk: string[]; us: string[] };
  split: { spelling: string; uk: string; us: string };
  phonics: Phonics[];
};

/** How words are said; a phrase is said word by word. */
export async function openPhonetics() {
  const say = await openSpeechEngine("en-gb");
  const pronounceWord = (word: string): Pronunciation => {
    const british = britishPhonemes(say(word));
    const american = americanPhonemes(word) ?? british;
    const [uk, us] = [printPhonemes(british), printPhonemes(american)];
    return {
      uk,
      us,
      syllables: british.filter(({ sound }) => isVowel(sound)).length,
      phonemes: { uk: soundsOf(british), us: soundsOf(american) },
      split: { spelling: word, uk, us },
      phonics: [],
    };
  };
  return (phrase: string): Pronunciation => {
    const words = phrase.split(" ").map(pronounceWord);
    if (words.length === 1) return words[0]!;
    const join = (pick: (word: Pronunciation) => string) => words.map(pick).join(" ");
    return {
      uk: join(({ uk }) => uk),
      us: join(({ us }) => us),
      syllables: words.reduce((sum, { syllables }) => sum + syllables, 0),
      phonemes: { uk: words.flatMap(({ phonemes }) => phonemes.uk), us: words.flatMap(({ phonemes }) => phonemes.us) },
      split: { spelling: join(({ split }) => split.spelling), uk: join(({ split }) => split.uk), us: join(({ split }) => split.us) },
      phonics: [],
    };
  };
}

const soundsOf = (phonemes: Phoneme[]) => phonemes.map(({ sound }) => sound);

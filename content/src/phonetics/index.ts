import type { Phonics } from "../types.ts";
import { asAmericanDictionary, asDictionary, nearestVariant, stressedByEnding, weakened } from "./accents.ts";
import { alignLetters, type Spelled } from "./align.ts";
import { americanVariants } from "./american.ts";
import { britishPhonemes, spokenAmerican } from "./speech.ts";
import { isVowel, soundCuts, type Phoneme } from "./phonemes.ts";
import { phraseOf } from "./phrases.ts";
import { printSyllables } from "./print.ts";
import { markedSounds, readTranscription, spelledOut } from "./read.ts";
import { findSeams } from "./seams.ts";
import { cutsIn, cutSyllables } from "./syllables.ts";

export type Pronunciation = {
  uk: string;
  us: string;
  syllables: number;
  endsStressed: boolean;
  phonemes: { uk: string[]; us: string[] };
  split: { spelling: string; uk: string; us: string };
  phonics: Phonics[];
};

const dot = "‧";

type InBothAccents = Map<string, { uk: string; us: string }>;
type Sources = { phonetics: InBothAccents; spoken: InBothAccents; stressedWords: Map<string, number> };

/**
 * How words are said; a phrase is said word by word. `corrected` holds transcriptions written by hand, `spoken` what
 * a speech engine says, where it was asked; `stressedWords` which word of a phrase is the loudest, where it isn't the last.
 */
export function openPhonetics(
  headwords: { has(word: string): boolean },
  { phonetics: corrected, spoken, stressedWords }: Sources,
) {
  const said = (word: string, accent: "uk" | "us") => {
    const sounds = spoken.get(word)?.[accent];
    if (!sounds)
      throw new Error(
        `Nobody has said "${word}" yet: run "npx tsx content/src/phonetics/listen.ts", or write it into content/phonetics.tsv.`,
      );
    return sounds;
  };
  const known = new Map<string, Phoneme[]>();
  const british = (word: string) => {
    const written = corrected.get(word) ?? spelledOut(word);
    const phonemes = known.get(word) ?? (written ? readTranscription(written.uk) : heardBritish(word));
    known.set(word, phonemes);
    return phonemes;
  };
  const heardBritish = (word: string) => {
    const phonemes = asDictionary(word, stressedByEnding(word, britishPhonemes(said(word, "uk"))));
    return weakened(phonemes, nearestVariant(americanVariants(word), phonemes));
  };
  const soundsAlone = (word: string) => (headwords.has(word) ? british(word).map(({ sound }) => sound) : null);
  /** "Anyone" and "sunglasses" keep the last sound of "any" and "sun", which the engine changes. */
  const compound = (word: string) => {
    const phonemes = british(word);
    if (corrected.has(word)) return phonemes;
    for (let letter = 3; letter <= word.length - 3; letter++) {
      const [first, second] = [soundsAlone(word.slice(0, letter)), soundsAlone(word.slice(letter))];
      if (!first || !second || first.length + second.length !== phonemes.length) continue;
      if (first.slice(0, -1).some((sound, at) => sound !== phonemes[at]!.sound)) continue;
      const changed = `${phonemes[first.length - 1]!.sound}${first.at(-1)}`;
      if (changed === "ɪi" || changed === "ŋn")
        return phonemes.with(first.length - 1, { sound: first.at(-1)!, stress: 0 });
    }
    return phonemes;
  };

  const cutWord = (word: string, parts: Spelled[], uk: Phoneme[], marks: number[]) => {
    const seams = findSeams(
      word,
      uk.map(({ sound }) => sound),
      soundsAlone,
    );
    const cuts = cutSyllables(word, parts, uk, seams);
    // outrageous: its transcription says otherwise
    const missed = marks.filter((mark) => !cuts.some(({ sound }) => sound === mark));
    const marked = missed.flatMap((sound) => parts.find(({ from, sounds }) => from === sound && sounds.length) ?? []);
    return marked.length
      ? cutSyllables(word, parts, uk, [
          ...marked.map(({ letters, from }) => ({ letter: letters[0]!, sound: from, isMarked: true })),
          ...seams,
        ])
      : cuts;
  };

  const pronounceWord = (word: string): Pronunciation => {
    const uk = compound(word);
    const written = corrected.get(word) ?? spelledOut(word);
    const american = () => nearestVariant(americanVariants(word), uk) ?? spokenAmerican(said(word, "us"));
    const us = written
      ? readTranscription(written.us)
      : asAmericanDictionary(word, stressedByEnding(word, american()), uk);
    const sounds = { uk: uk.map(({ sound }) => sound), us: us.map(({ sound }) => sound) };
    const parts = alignLetters(word, sounds.uk);
    const marks = written ? markedSounds(written.uk) : [];
    const cuts = parts && cutWord(word, parts, uk, marks);
    const ukCuts = cuts?.map(({ sound }) => sound) ?? soundCuts(uk, marks);
    const usCuts = cutsIn(us, uk, ukCuts);
    const printed = { uk: printSyllables(uk, ukCuts), us: printSyllables(us, usCuts ?? soundCuts(us)) };
    const whole = !cuts || !usCuts;
    // Dictionaries print "ɪkˈskjuːs", but whoever reads "ex‧cuse" piece by piece says both sounds of the x.
    const held = ukCuts.map((cut) => (parts ? soundsLeft(parts, cut) : 0));
    const withLetters = (phonemes: Phoneme[], soundsCut: number[]) =>
      printSyllables(
        phonemes,
        soundsCut.map((cut, at) => (phonemes[cut]?.sound === uk[ukCuts[at]!]?.sound ? cut + held[at]! : cut)),
      );
    return {
      uk: printed.uk.join(""),
      us: printed.us.join(""),
      syllables: ukCuts.length + 1,
      endsStressed: uk.findLast(({ sound }) => isVowel(sound))?.stress === 1,
      phonemes: sounds,
      split: whole
        ? { spelling: word, uk: printed.uk.join(""), us: printed.us.join("") }
        : {
            spelling: cutText(
              word,
              cuts.map(({ letter }) => letter),
            ),
            uk: withLetters(uk, ukCuts).join(dot),
            us: withLetters(us, usCuts).join(dot),
          },
      phonics: parts ? parts.map((part) => phonicsOf(word, part, parts, ukCuts)) : [],
    };
  };

  return (phrase: string): Pronunciation => {
    const spellings = phrase.split(" ").filter((word) => word !== "…"); // either … or
    if (spellings.length === 1) return pronounceWord(phrase);
    // The "Palace" of a name is a palace.
    const words = spellings.map((word) =>
      pronounceWord(headwords.has(word) || !headwords.has(word.toLowerCase()) ? word : word.toLowerCase()),
    );
    const written = corrected.get(phrase);
    const together = (accent: "uk" | "us") =>
      phraseOf(
        spellings,
        words.map((word) => word[accent]),
        accent,
        stressedWords.get(phrase),
      );
    const [uk, us] = [written?.uk ?? together("uk"), written?.us ?? together("us")];
    return {
      uk,
      us,
      syllables: words.reduce((sum, { syllables }) => sum + syllables, 0),
      endsStressed: words.at(-1)!.endsStressed,
      phonemes: { uk: words.flatMap(({ phonemes }) => phonemes.uk), us: words.flatMap(({ phonemes }) => phonemes.us) },
      split: { spelling: phrase, uk, us },
      phonics: [],
    };
  };
}

function cutText(text: string, cuts: number[]) {
  return [0, ...cuts].map((cut, at) => text.slice(cut, cuts[at])).join(dot);
}

/** How many more sounds the letter has in the middle of which a syllable begins. */
function soundsLeft(parts: Spelled[], cut: number) {
  const part = parts.find(({ from, sounds }) => from < cut && cut < from + sounds.length);
  return part ? part.from + part.sounds.length - cut : 0;
}

function phonicsOf(word: string, { letters, sounds, from }: Spelled, parts: Spelled[], cuts: number[]): Phonics {
  const split = letters.length === 2 && letters[1] === letters[0]! + 2;
  const spelling = letters.map((letter) => word[letter]!.toLowerCase()).join(split ? "-" : "");
  const end = from + sounds.length;
  const isLast = !parts.some((other) => other.sounds.length && other.from >= end);
  return {
    kind: kindOf(sounds),
    letters,
    sound: sounds.join(""),
    key: `${sounds.join("")}+${spelling}`,
    endsSyllable: !isLast && sounds.length > 0 && cuts.some((cut) => cut > from && cut <= end),
  };
}

/** "tion" and "le" are neither vowel nor consonant, and neither is a letter that nobody hears. */
function kindOf(sounds: string[]): Phonics["kind"] {
  if (sounds.length && !sounds.some(isVowel)) return "consonant";
  return sounds.length && sounds.every((sound) => isVowel(sound) || sound === "j") ? "vowel" : "other";
}

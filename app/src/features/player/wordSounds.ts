/*
 * Turns one word and the player's settings into the row of pieces that the reader plays: the
 * pronunciation, then the meanings, the jiyi text, the example sentence and its meaning, as far as
 * each is wanted. Each piece brings its sound, the rest before it and a callback that says which
 * sound of the word to light up.
 */
import type { ExampleSentence, PersonalExamples } from "@velmo/protocol";
import { meaningOf } from "@velmo/rules";
import type { Piece } from "../../platform/handsFree/supply";
import { recordingOf, type Accent } from "../../study/accent";
import { isSameExample } from "../../study/examples";
import { plainText } from "../../study/markup";
import type { Word } from "../../study/readWord";
import { phonemeSound, splitRecording } from "../../study/recordings";
import { englishAddress } from "../../study/speechUrl";
import { soundParts } from "../words";
import { PronunciationMode, type WordPlayerConfig } from "./playerConfig";
import { buildPronunciationSequence, letterAudiosOf } from "./pronunciation";

export type PlayedWord = Word & { personalExamples?: PersonalExamples };

/** The one that she prefers, or else the first. */
export function exampleOf({ sentences, personalExamples }: PlayedWord): ExampleSentence | undefined {
  const preferred = personalExamples?.preferred;
  // The list's own copy of the preferred example wins; if it isn't in the list, the preferred one
  // is used as it is. Without either the result is undefined, and the sentence pieces fall away.
  return preferred ? (sentences.find((one) => isSameExample(one, preferred)) ?? preferred) : sentences[0];
}

type Wishes = {
  config: WordPlayerConfig;
  accent: Accent;
  /** Short meanings. */
  short: boolean;
  /** The address of a Chinese text read aloud. */
  chinese: (text: string) => Promise<string>;
  /** Which of the word's sounds is heard; none while the whole word is, or something else. */
  lights: (sound?: number) => void;
};

/** What is said after what: the ear needs a moment. */
const betweenMs = 400;
const betweenSoundsMs = 120;

/** All that is heard of a word in one go. */
export function wordSounds(word: PlayedWord, { config, accent, short, chinese, lights }: Wishes): Piece[] {
  // A space is enough: "ice cream" gets no phonics even when it has some.
  const isPhrase = word.word.includes(" ");
  const timings = accent === "uk" ? word.ukAudioSplit : word.usAudioSplit;
  const said = buildPronunciationSequence({
    mode: config.pronunciationMode,
    wordAudio: recordingOf(word, accent) || englishAddress(word.word, accent),
    splitAudio: timings.length ? splitRecording(accent, word.id) : "",
    phonicsAvailable: word.phonics.length > 0 && !isPhrase,
    phonicsSegments: soundParts(word, accent).map(({ key }, index) => ({
      soundAudio: phonemeSound(accent, key),
      index,
    })),
    letterAudios: letterAudiosOf(word.word, accent),
  });
  const example = exampleOf(word);
  // Text that is empty once its markup is gone gives no piece, so no rest is left behind either.
  // The address is asked for only when the piece's sound is called.
  const spoken = (text = ""): Piece[] =>
    plainText(text) ? [{ sound: () => chinese(plainText(text)), restMs: betweenMs, begins: () => lights() }] : [];

  return [
    ...said.map(({ sound, kind, phonicsIndex }, place): Piece => ({
      sound,
      restMs: place === 0 ? 0 : kind === "word" ? betweenMs : betweenSoundsMs,
      // Two sounds and then the word rest 0, 120 and 400 ms. Outside phonics mode the light is
      // cleared, even if the piece has an index.
      begins: () => lights(config.pronunciationMode === PronunciationMode.PHONICS ? phonicsIndex : undefined),
    })),
    ...(config.playTrans ? meaningOf(word, short).flatMap(spoken) : []),
    ...(config.playJiyi ? spoken(word.jiyi) : []),
    ...(config.playSentence && example?.sentence
      ? [
          {
            sound: englishAddress(example.customId ? example.sentence : plainText(example.sentence), accent),
            restMs: betweenMs,
            begins: () => lights(),
          },
        ]
      : []),
    ...(config.playTrans2 ? spoken(example?.meaning) : []),
  ];
}

import type { SentenceRecord } from "@velmo/protocol";
import { printedWords } from "@velmo/rules";
import type { Passage, Piece } from "../../platform/handsFree/supply";
import type { Accent } from "../../study/accent";
import { plainText } from "../../study/markup";
import { phonemeSound } from "../../study/recordings";
import { englishAddress } from "../../study/speechUrl";
import { hasLetter } from "./sentenceWords";

const defaults = {
  playSentence: true,
  playCn: false,
  /** After the sentence its words, and then the sentence again. */
  playWord: false,
  /** 100 is "without end". */
  playTimes: 1,
  /** Per cent. */
  playSpeed: 100,
  /** Milliseconds after each sentence, and before each single word. */
  senIntervalTime: 2000,
  wordIntervalTime: 500,
  /** The unit over and over, or the next one after it: never both. */
  unitLoopPlay: false,
  unitPlay: false,
};
export type SentencePlayerConfig = typeof defaults;
export const sentencePlayerKey = "senPlayerConfig";

/** Something is always read: the English when there is nothing else. */
export function normalizeSentencePlayerConfig(given: Partial<SentencePlayerConfig> = {}): SentencePlayerConfig {
  const config = { ...defaults, ...given, playSentence: given.playSentence !== false, playCn: given.playCn === true };
  return { ...config, playSentence: config.playSentence || !config.playCn };
}

/** Heard when a sentence is over. */
export const SENTENCE_SEPARATOR_CLIP = phonemeSound("uk", "");
const betweenMs = 500;

/** What is heard of a sentence, a passage for each time that it is read, and one that ends it. */
export function sentencePassages(
  sentence: SentenceRecord,
  config: SentencePlayerConfig,
  { accent, chinese, begins }: { accent: Accent; chinese: (text: string) => Promise<string>; begins: () => void },
): Passage[] {
  const speech = (text: string) => englishAddress(text, accent);
  const text = plainText(sentence.enContent);
  const english: Piece[] = text ? [{ sound: sentence.url || speech(text), restMs: betweenMs }] : [];
  const words = printedWords(text)
    .map(({ word }) => word)
    .filter(hasLetter)
    .map((word): Piece => ({ sound: speech(word), restMs: config.wordIntervalTime }));
  const meaning = plainText(sentence.meaning);
  const once: Piece[] = [
    ...(config.playSentence ? [...english, ...(config.playWord ? [...words, ...english] : [])] : []),
    ...(config.playCn && meaning ? [{ sound: () => chinese(meaning), restMs: betweenMs }] : []),
  ];
  const times = Math.max(1, Math.trunc(config.playTimes) || 1);
  const passages: Passage[] = Array.from({ length: once.length ? times : 0 }, () => ({ pieces: once }));
  passages.push({ pieces: [{ restMs: config.senIntervalTime }, { sound: SENTENCE_SEPARATOR_CLIP }] });
  passages[0] = { ...passages[0]!, begins };
  return passages;
}

import type { Accent } from "./accent";
import { askSpeechUrl } from "../core/calls/speech";
import { PART_OF_SPEECH_NAMES } from "./grammarLabels";

/** What a dictionary abbreviates and a voice must say in full; each once, in this order. */
const spoken: readonly [written: string, said: string][] = [
  ["%", " percent"],
  [" sb.", " somebody"],
  [" sb ", " somebody "],
  [" sth ", " something "],
  [" no.", " number"],
  [" sth.", " something"],
  ["&", " and "],
  ["/", " or "],
  ["’", "'"],
];

export const inFull = (text: string) => spoken.reduce((so, [written, full]) => so.replace(written, full), text);

/** The address of a spoken text: 1 British, 2 American (a word or phrase), anything else the voice for sentences. */
export function createSpeechUrl(text: string, type = 1): string {
  const accent = type || 1;
  if (accent !== 1 && accent !== 2) return `/ability/sentenceVoice?sentence=${encodeURIComponent(text)}`;
  return `/pronounce/base?word=${encodeURIComponent(inFull(text.toLowerCase()))}&type=${accent}`;
}

export const isSentence = (text: string) => /[.!?…]["”'’)]*$|\S+\s+\S+\s+\S+\s+\S/.test(text.trim());

/** Where English can be heard: a word or phrase as the dictionary prints it, a sentence as it stands ("May" isn't "may"). */
export function englishAddress(text: string, accent: Accent, speaker?: string) {
  const type = accent === "uk" ? 1 : 2;
  const address = isSentence(text) ? `${createSpeechUrl(text, 3)}&type=${type}` : createSpeechUrl(text, type);
  return speaker ? `${address}&speaker=${speaker}` : address;
}

/** "n.书" is spoken as "名词,书". A full stop in running text ends a sentence, and "3.5元" stays a price. */
export function spokenMeaning(meaning: string) {
  const [, abbreviation = "", rest = ""] = /^([a-z]+\.)(.*)$/is.exec(meaning) ?? [];
  const kind = PART_OF_SPEECH_NAMES[abbreviation];
  if (kind) return `${kind},${rest}`;
  return /^\S/.test(rest) ? rest : meaning;
}

/** The address of a meaning read in Mandarin. */
export const getChineseSpeechUrl = (meaning: string): Promise<string> =>
  askSpeechUrl({
    audioType: "3",
    q: spokenMeaning(meaning),
    roleName: "Chinese (Mandarin)_Soft_Girl",
  });

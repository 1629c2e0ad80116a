import { apiClient } from "../core/apiClient";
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

/** The address of a spoken text: 1 British, 2 American (a word or phrase), anything else the voice for sentences. */
export function createSpeechUrl(text: string, type = 1): string {
  const accent = type || 1;
  if (accent !== 1 && accent !== 2) return `/ability/sentenceVoice?sentence=${encodeURIComponent(text)}`;
  const said = spoken.reduce((so, [written, full]) => so.replace(written, full), text.toLowerCase());
  return `/pronounce/base?word=${encodeURIComponent(said)}&type=${accent}`;
}

/** A meaning read in Mandarin: "n.书" is spoken as "名词,书". */
export function getChineseSpeechUrl(meaning: string): Promise<string> {
  const dot = meaning.indexOf(".");
  const kind = PART_OF_SPEECH_NAMES[meaning.slice(0, dot + 1)];
  const rest = meaning.slice(dot + 1);
  const q = dot <= 0 ? meaning : kind ? `${kind},${rest}` : rest;
  return apiClient.post("/kq/seed/sentence/audio/url", { audioType: "3", q, roleName: "Chinese (Mandarin)_Soft_Girl" });
}

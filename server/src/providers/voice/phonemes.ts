import type { Speech } from "./engine.ts";

/** Transcriptions as learners read them, in the speech engine's own names of the sounds. */
const names: Record<string, string> = {
  ...{
    iː: "i:",
    i: "i",
    ɪ: "I",
    e: "E",
    æ: "a",
    ɑː: "A:",
    ɑ: "A:",
    ɒ: "0",
    ɔː: "O:",
    ɔ: "O:",
    ʌ: "V",
    ʊ: "U",
    uː: "u:",
    u: "u:",
    ɜː: "3:",
    ə: "@",
  },
  ...{ eɪ: "eI", aɪ: "aI", ɔɪ: "OI", əʊ: "oU", oʊ: "oU", aʊ: "aU", ɪə: "i@3", eə: "e@", ʊə: "U@" },
  ...{ tʃ: "tS", dʒ: "dZ", ʃ: "S", ʒ: "Z", θ: "T", ð: "D", ŋ: "N", ɡ: "g", g: "g", j: "j", r: "r" },
};
for (const same of "pbtdkfvszhmnlw") names[same] = same;

const vowels = new Set("iː i ɪ e æ ɑː ɑ ɒ ɔː ɔ ʌ ʊ uː u ɜː ə eɪ aɪ ɔɪ əʊ oʊ aʊ ɪə eə ʊə".split(" "));
/** Sounds that can be held: they are heard by themselves, any other needs a short vowel behind it. */
const held = new Set("f v s z ʃ ʒ θ ð m n ŋ l".split(" "));

/** Cuts a transcription into its sounds, the longest name first; undefined when one is unknown. */
function soundsIn(transcription: string): string[] | undefined {
  const sounds: string[] = [];
  for (let rest = transcription.replace(/[ˈˌ‧./\s]/g, ""); rest;) {
    const sound = [rest.slice(0, 2), rest.slice(0, 1)].find((name) => name in names);
    if (!sound) return undefined;
    sounds.push(sound);
    rest = rest.slice(sound.length);
  }
  return sounds;
}

/** How the engine is asked to say one sound, a cluster or a syllable. */
export function phonemesOf(transcription: string): string | undefined {
  const sounds = soundsIn(transcription);
  if (!sounds?.length) return undefined;
  const first = sounds.findIndex((sound) => vowels.has(sound));
  if (first >= 0) return join([...sounds.slice(0, first), "'", ...sounds.slice(first)]);
  const last = sounds.at(-1)!;
  if (sounds.length === 1) return held.has(last) ? names[last]!.repeat(5) : join([last, "ə"]);
  // The "fl" of "beautiful" is a syllable: its vowel stands before the l.
  return /^[lmnr]$/.test(last) ? join([...sounds.slice(0, -1), "'", "ə", last]) : join([...sounds, "ə"]);
}

/** American vowels and the r behind them are one sound. */
const withR: Record<string, string> = { ɑː: "A@", ɔː: "O@", e: "e@", ɪ: "i@3", ʊ: "U@", ɜː: "3:", ə: "3" };

/** How the engine is asked to say a whole word, stressed as its transcription is; undefined for a phrase and for an unknown sign. */
export function wordPhonemes(transcription: string, accent: Speech["accent"]): string | undefined {
  if (/\s/.test(transcription)) return undefined;
  // mm, shh
  if (held.has(transcription)) return phonemesOf(transcription);
  const marked = /ˈ/.test(transcription) ? transcription : `ˈ${transcription}`;
  const said: string[] = [];
  for (const part of marked.split(/(?=[ˈˌ])/)) {
    const sounds = soundsIn(part);
    if (!sounds?.length) return undefined;
    const stressed = /^[ˈˌ]/.test(part) ? sounds.findIndex((sound) => vowels.has(sound)) : -1;
    for (let at = 0; at < sounds.length; at++) {
      const [before, sound, next, afterNext] = [sounds[at - 1], sounds[at]!, sounds[at + 1], sounds[at + 2]];
      if (at === stressed) said.push(part.startsWith("ˈ") ? "'" : ",");
      const isRColoured = accent === "us" && next === "r" && sound in withR && !vowels.has(afterNext!);
      // The l of "table" and the n of "garden" are syllables of their own.
      const isBetweenConsonants = before && !vowels.has(before) && !vowels.has(next!) && next !== "j";
      if (isBetweenConsonants && sound === "l" && before !== "r") said.push("@L");
      else if (isBetweenConsonants && sound === "n" && !/[lmr]/.test(before)) said.push("ə", sound);
      else said.push(isRColoured ? withR[sound]! : sound);
      if (isRColoured) at++;
    }
  }
  return join(said);
}

/** Without the mark between them, "t" and "S" would run together into another sound. */
const join = (sounds: string[]) =>
  sounds
    .map((sound) => names[sound] ?? sound)
    .join("|")
    .replace(/([',])\|/g, "$1");

/** Transcriptions as learners read them, in the speech engine's own names of the sounds. */
const names: Record<string, string> = {
  ...{ iː: "i:", i: "i", ɪ: "I", e: "E", æ: "a", ɑː: "A:", ɑ: "A:", ɒ: "0", ɔː: "O:", ɔ: "O:", ʌ: "V", ʊ: "U", uː: "u:", u: "u:", ɜː: "3:", ə: "@" },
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

/** Without the mark between them, "t" and "S" would run together into another sound. */
const join = (sounds: string[]) =>
  sounds
    .map((sound) => names[sound] ?? sound)
    .join("|")
    .replaceAll("'|", "'");

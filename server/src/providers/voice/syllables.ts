/**
 * A word spoken syllable by syllable, each in a slot of its own and the whole word at the end. The slots are fixed,
 * so a record can name the times before anybody has asked for the recording.
 */
export const slotSeconds = 0.7;
export const wordSlotSeconds = 1.4;

/** "ˈbjuː‧ti‧fl" to "bjuː", "ti", "fl": the sound of a syllable is the key of its recording. */
export const syllableSounds = (split: string) => split.replace(/[ˈˌ]/g, "").split("‧").filter(Boolean);

/** JSON list of {t, s, d}; "" for a phrase and for a word of one syllable, which are spoken in one go. */
export function syllableTimings(word: string, split: string) {
  const sounds = syllableSounds(split);
  if (sounds.length < 2 || word.includes(" ")) return "";
  const syllables = sounds.map((t, at) => ({ t, s: round(at * slotSeconds), d: slotSeconds }));
  return JSON.stringify([...syllables, { t: word, s: round(sounds.length * slotSeconds), d: wordSlotSeconds }]);
}

const round = (seconds: number) => Math.round(seconds * 100) / 100;

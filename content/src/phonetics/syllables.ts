import type { Spelled } from "./align.ts";
import { isOnset, isVowel, type Phoneme } from "./phonemes.ts";
import type { Seam } from "./seams.ts";

/** A cut between two syllables: before this letter, and before this sound. */
export type Cut = { letter: number; sound: number };

const checked = new Set(["æ", "e", "ɪ", "ɒ", "ʌ", "ʊ"]);

/**
 * Syllables as a dictionary cuts them: lem-on, wa-ter, hap-py, ta-ble. Where a word of its own begins
 * or an ending is added (black-board, teach-er), the seam wins over the sounds.
 */
export function cutSyllables(word: string, parts: Spelled[], phonemes: Phoneme[], seams: Seam[]): Cut[] {
  const vowels = parts.filter(({ sounds }) => sounds.some(isVowel));
  return vowels.slice(1).map((next, at) => {
    const before = vowels[at]!;
    const seam = seams.find(
      ({ letter, sound }) =>
        letter > before.letters.at(-1)! && letter <= next.letters[0]! && soundAt(parts, letter) === sound,
    );
    if (seam) return { letter: seam.letter, sound: seamSound(phonemes, seam) };
    return cutBetween(word, parts, phonemes, before, next);
  });
}

function cutBetween(word: string, parts: Spelled[], phonemes: Phoneme[], before: Spelled, next: Spelled): Cut {
  const spelling = (part: Spelled) => part.letters.map((letter) => word[letter]!.toLowerCase()).join("");
  const lastLetter = before.letters.at(-1)!;
  // The k of "bakery" is held by its split vowel and stays with it.
  const held = parts.filter(
    ({ letters, sounds }) => letters[0]! > before.letters[0]! && letters[0]! < lastLetter && sounds.length,
  );
  const first = Math.max(before.from + before.sounds.length, ...held.map(({ from, sounds }) => from + sounds.length));
  const [consonants, cluster] = [
    next.from - first,
    (from: number) => phonemes.slice(from, next.from).map(({ sound }) => sound),
  ];
  const lastVowel = phonemes[before.from + before.sounds.findLastIndex(isVowel)]!;
  const nextVowel = phonemes[next.from + next.sounds.findIndex(isVowel)]!;
  const short = lastVowel.stress > 0 && checked.has(lastVowel.sound) && held.length === 0;
  const isLe = spelling(next) === "le";

  let sound = next.from;
  if (isLe) sound = Math.max(first, next.from - 1);
  else if (isVowel(next.sounds[0]!) || next.sounds[0] === "j") {
    while (sound > first && isOnset(cluster(sound - 1))) sound--;
    if (nextVowel.stress !== 1 && consonants > 1 && sound === first) {
      const closesBefore =
        short || (phonemes[sound]!.sound === "s" && (lastVowel.stress > 0 || /^[əɪi]$/.test(nextVowel.sound)));
      if (closesBefore) sound++;
    }
  }

  const part = parts.find(({ from, sounds }) => from <= sound && sound < from + sounds.length);
  if (!part || part === next) return { letter: next.letters[0]! + (/^ss/.test(spelling(next)) ? 1 : 0), sound };
  const letters = spelling(part);
  const inside = { letter: part.letters[0]! + 1, sound };
  const behind = {
    letter: part.letters.at(-1)! + 1,
    sound: sound + (part.from === sound && nextVowel.stress !== 1 ? part.sounds.length : 0),
  };
  if (/^(.)\1|^(st|sc|pb|dj|cqu?)$/.test(letters) || (letters === "bt" && isLe)) return inside;
  if (letters === "qu") return { letter: part.letters[0]!, sound: part.from };
  if (part.from < sound) return behind;
  // "discuss" is written dis-cuss, but its s is heard with the c.
  if (/^(dis|mis|mos|sus|aus)[ptkcq]/i.test(word) && part.letters[0] === 2) return inside;
  const closes = consonants === part.sounds.length && short && !isLe && nextVowel.stress !== 1 && !/i$/.test(letters);
  return /^(ck|ng|dge|tch|x)$/.test(letters) || closes
    ? behind
    : { letter: withSilentVowel(word, parts, part.letters[0]!), sound };
}

/** A vowel that nobody hears goes with the next syllable: choc-olate, diff-erent. */
function withSilentVowel(word: string, parts: Spelled[], letter: number) {
  const isSilent = parts.some(
    ({ letters, sounds }) => letters[0] === letter - 1 && letters.length === 1 && sounds.length === 0,
  );
  return isSilent && /[aeiou]/.test(word[letter - 1]!) ? letter - 1 : letter;
}

/** "mistake" is written mis-take, but its s is heard with the t. */
function seamSound(phonemes: Phoneme[], { letter, sound, isMarked }: Seam) {
  const [before, after] = phonemes.slice(sound - 1, sound + 1);
  const vowel = phonemes.slice(sound).find((phoneme) => isVowel(phoneme.sound));
  const heardTogether =
    !isMarked && letter === 3 && before?.sound === "s" && /^[ptk]$/.test(after?.sound ?? "") && vowel?.stress === 1;
  return heardTogether ? sound - 1 : sound;
}

const soundAt = (parts: Spelled[], letter: number) => parts.find(({ letters }) => letters[0] === letter)?.from;

/** The same cuts in the other accent: as many consonants begin each syllable, and an r stays with its vowel. */
export function cutsIn(accent: Phoneme[], british: Phoneme[], cuts: number[]): number[] | null {
  const matched = matchVowels(accent, british, cuts);
  if (!matched) return null;
  return cuts.map((cut) => {
    const vowel = british.findIndex(({ sound }, at) => at >= cut && isVowel(sound));
    const [here, before] = [
      matched.get(vowel)!,
      accent.slice(0, matched.get(vowel)!).findLastIndex(({ sound }) => isVowel(sound)),
    ];
    let start = Math.max(here - (vowel - cut), before + 1);
    // British "sj" begins a syllable, the American "ns" in its place doesn't.
    while (here - start > 1 && !isOnset(accent.slice(start, here).map(({ sound }) => sound))) start++;
    // British "garage" closes its first syllable, the American one opens its stressed second: ɡə-ˈrɑːʒ.
    if (start === here && accent[here]!.stress && !british[vowel]!.stress && start - 1 > before) return start - 1;
    // The American "j" of "figure" and "t" of "laboratory" have no British sound whose place they could take.
    const isNew = start === here && start - 1 > before && accent[start - 1]!.sound !== british[cut - 1]!.sound;
    return isNew ? start - 1 : start;
  });
}

/** Which vowel of the other accent stands for which British one; null when the words differ in their syllables. */
function matchVowels(accent: Phoneme[], british: Phoneme[], cuts: number[]) {
  const [here, there] = [accent, british].map((phonemes) =>
    phonemes.flatMap(({ sound }, at) => (isVowel(sound) ? [at] : [])),
  );
  const matched = new Map<number, number>();
  let at = 0;
  for (const [index, vowel] of there!.entries()) {
    const follows = index > 0 && there![index - 1] === vowel - 1 && !cuts.includes(vowel);
    // "fire" is one syllable, though British English hears two vowels in it.
    if (follows && (here![at] === undefined || here![at] !== here![at - 1]! + 1)) continue;
    if (here![at] === undefined) return null;
    matched.set(vowel, here![at]!);
    // "idea" ends in one British vowel and in two American ones.
    at += /^[ɪeʊ]ə$/.test(british[vowel]!.sound) && here![at + 1] === here![at]! + 1 ? 2 : 1;
  }
  return at === here!.length ? matched : null;
}

import { distance } from "fastest-levenshtein";
import type { Option, TaughtWord } from "./types.ts";

export type OptionWord = {
  word: string;
  /** "n. 名字", the first line of its meanings. */
  meaning: string;
  /** Every Chinese meaning it has. */
  meanings: string[];
  sounds?: string[];
  /** Synonyms, relatives: words that a learner could defend as an answer. */
  near?: string[];
  /** How far on in the books the word is taught, from 0; a beginner isn't offered "hopefully" beside "hello". */
  stage?: number;
};

/** A word of the content or of a stored record as a possible option. */
export function optionWord(
  word: { word: string; mean: string[] } & Partial<Pick<TaughtWord, "short" | "synonyms" | "family" | "phonemes">>,
  stage = 0,
): OptionWord {
  const { mean, short = "", synonyms = [], family = [], phonemes } = word;
  const near = [...synonyms, ...family.map(([relative]) => relative)];
  return {
    word: word.word,
    meaning: mean[0] ?? "",
    meanings: [...mean, short],
    sounds: phonemes?.uk ?? [],
    near,
    stage,
  };
}

/** Wrong options from given words, best first: alike in sound or spelling, never sharing a meaning. */
export function optionsFrom(target: OptionWord, pool: OptionWord[], count = 7, chosen: OptionWord[] = []): Option[] {
  const ranked = pool
    .map((other) => ({ other, likeness: likeness(target, other) }))
    .sort((a, b) => b.likeness - a.likeness || (a.other.word < b.other.word ? -1 : 1));
  const options = [...chosen];
  for (const { other } of ranked) {
    if (options.length >= count) break;
    if (![target, ...options].some((option) => couldBothBeRight(option, other))) options.push(other);
  }
  return options.map(({ word, meaning }) => ({ word, meaning }));
}

/** Words that a learner could defend as one another's answer, though their Chinese differs a little. */
const interchangeable = `
  in into inside, over above, by beside near next to, can could may would, will would shall, should must, someone somebody anyone anybody, what which,
  although while, only just, maybe perhaps probably, absolutely actually certainly exactly really, cool cold, calm quiet, ancient old, strange unusual, clean tidy,
  smart wise, fine good nice wonderful, excited delighted happy, available free, home house flat, coat jacket, desk table, toilet bathroom,
  boat ship ferry, doctor surgeon, group team, cash money, bill receipt, bargain discount sale, message text, ability skill talent,
  effect influence consequence result, say speak talk tell, look see, hear listen, enjoy fancy like love, beat win, fail lose, argue fight,
  build construct create make produce, frenzy fury rage, impose implement, persevere persist, among amid,
  none nothing, epidemic pandemic`.split(",");

export function couldBothBeRight(a: OptionWord, b: OptionWord) {
  const [one, two] = [a.word.toLowerCase(), b.word.toLowerCase()];
  const fits = (word: string) => (group: string) => ` ${group} `.includes(` ${word} `);
  if (
    one === two ||
    a.near?.includes(b.word) ||
    b.near?.includes(a.word) ||
    interchangeable.filter(fits(one)).some(fits(two))
  )
    return true;
  return sharesMeaning(a, b);
}

function sharesMeaning(a: OptionWord, b: OptionWord) {
  const [ours, theirs] = [coresOf(a), coresOf(b)];
  for (const meaning of ours) if (theirs.has(meaning)) return true;
  if (!/^(v|adj)\./.test(a.meaning) || a.meaning[0] !== b.meaning[0]) return false;
  // "准许进入" says "准许" too; "不同意" is the contrary of "同意".
  const says = (long: string, short: string) => short.length > 1 && long.includes(short) && !/[不没无非]/.test(long);
  return [...ours].some((one) => [...theirs].some((two) => says(one, two) || says(two, one)));
}

/** Each word is compared with thousands. */
function remembered<Part>(make: (word: OptionWord) => Part) {
  const known = new WeakMap<OptionWord, Part>();
  return (word: OptionWord) => {
    const found = known.get(word) ?? make(word);
    known.set(word, found);
    return found;
  };
}
const coresOf = remembered((word) => new Set(word.meanings.flatMap(cores)));
const lookOf = remembered(({ word, meaning, sounds = [] }) => ({
  letters: word.toLowerCase(),
  /** One sign for each sound, though some are written with two. */
  sounds: sounds.map(signOf).join(""),
  part: meaning.split(" ")[0],
  first: word[0],
  isPhrase: word.includes(" "),
}));
const signs = new Map<string, string>();
function signOf(sound: string) {
  const sign = signs.get(sound) ?? String.fromCharCode(0x100 + signs.size);
  signs.set(sound, sign);
  return sign;
}

/** "（用手）推动" and "推" are one meaning to a learner who has to choose. */
function cores(meaning: string) {
  const plain = meaning
    .replace(/^[a-z]+\.\s*/, "")
    .replace(/（.*?）|\(.*?\)|[“”…\s]/g, "")
    .split(/[；，、;,]/);
  return plain.map((text) => text.replace(/(的|地|了|着|子|儿)$/, "") || text).filter(Boolean);
}

function likeness(a: OptionWord, b: OptionWord) {
  const [one, two] = [lookOf(a), lookOf(b)];
  const spelling = alike(one.letters, two.letters);
  const sound = one.sounds && two.sounds ? alike(one.sounds, two.sounds) : spelling;
  const samePart = one.part === two.part;
  const begins = one.first === two.first;
  // Among phrases a single word gives itself away.
  const samePhrase = one.isPhrase === two.isPhrase;
  return (
    (samePhrase ? 0 : -0.6) +
    spelling +
    sound +
    (samePart ? 0.35 : 0) +
    (begins ? 0.15 : 0) -
    Math.abs((a.stage ?? 0) - (b.stage ?? 0)) * 0.2
  );
}

/** 1 for the same row of signs, 0 for nothing in common. */
const alike = (a: string, b: string) => 1 - distance(a, b) / Math.max(a.length, b.length);

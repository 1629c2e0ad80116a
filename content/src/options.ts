import type { Option } from "./types.ts";

export type OptionWord = {
  word: string;
  /** "n. 名字", the first line of its meanings. */
  meaning: string;
  /** Every Chinese meaning it has. */
  meanings: string[];
  sounds?: string[];
  /** Synonyms, relatives: words that a learner could defend as an answer. */
  near?: string[];
};

/** Wrong options from given words, best first: alike in sound or spelling, never sharing a meaning. */
export function optionsFrom(target: OptionWord, pool: OptionWord[], count = 7): Option[] {
  const ranked = pool
    .filter((other) => !couldBothBeRight(target, other))
    .map((other) => ({ other, likeness: likeness(target, other) }))
    .sort((a, b) => b.likeness - a.likeness || (a.other.word < b.other.word ? -1 : 1));
  const chosen: OptionWord[] = [];
  for (const { other } of ranked) {
    if (chosen.length === count) break;
    if (!chosen.some((option) => option.word === other.word || sharesMeaning(option, other))) chosen.push(other);
  }
  return chosen.map(({ word, meaning }) => ({ word, meaning }));
}

export function couldBothBeRight(a: OptionWord, b: OptionWord) {
  const [one, two] = [a.word.toLowerCase(), b.word.toLowerCase()];
  return one === two || !!a.near?.includes(b.word) || !!b.near?.includes(a.word) || sharesMeaning(a, b);
}

function sharesMeaning(a: OptionWord, b: OptionWord) {
  const theirs = coresOf(b);
  for (const meaning of coresOf(a)) if (theirs.has(meaning)) return true;
  return false;
}

const known = new WeakMap<OptionWord, Set<string>>();
function coresOf(word: OptionWord) {
  const found = known.get(word) ?? new Set(word.meanings.flatMap(cores));
  known.set(word, found);
  return found;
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
  const spelling = alike([...a.word.toLowerCase()], [...b.word.toLowerCase()]);
  const sound = a.sounds && b.sounds ? alike(a.sounds, b.sounds) : spelling;
  const samePart = a.meaning.split(" ")[0] === b.meaning.split(" ")[0];
  const begins = a.word[0] === b.word[0];
  return spelling + sound + (samePart ? 0.35 : 0) + (begins ? 0.15 : 0);
}

/** 1 for the same row of signs, 0 for nothing in common. */
function alike(a: string[], b: string[]) {
  let above = Array.from({ length: b.length + 1 }, (_, at) => at);
  for (let i = 1; i <= a.length; i++) {
    const row = [i];
    for (let j = 1; j <= b.length; j++) row[j] = Math.min(above[j]! + 1, row[j - 1]! + 1, above[j - 1]! + (a[i - 1] === b[j - 1] ? 0 : 1));
    above = row;
  }
  return 1 - above[b.length]! / Math.max(a.length, b.length);
}

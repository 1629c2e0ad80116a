import type { CompareOption } from "@velmo/protocol";
import { pickChoiceOptions, shuffleWith } from "@velmo/rules";
import { parseJsonList } from "../../../core/json";
import { wordOf, type BattleCard } from "./battle";

/** 1 the meaning, 2 the word, 3 its letters. */
export type QuestionMode = 1 | 2 | 3;
type Option = { answer: string; right: boolean };
export type BattleQuestion = { card: BattleCard; mode: QuestionMode; word: string; meaning: string; options: Option[] };

export const meaningOfCard = ({ trans, wordExplain }: BattleCard) =>
  trans || String(parseJsonList(wordExplain)[0] ?? "");

/** What is asked of a card. `chosen` 4 is each time another kind. */
export function questionOf(
  card: BattleCard,
  chosen: number,
  deck: readonly BattleCard[],
  count: number,
  random: () => number = Math.random,
): BattleQuestion {
  const word = wordOf(card);
  const meaning = meaningOfCard(card);
  const drawn = (chosen === 4 ? 1 + Math.floor(3 * random()) : chosen) as QuestionMode;
  // What has no letters can't be spelled.
  const mode = drawn === 3 && !/[a-z]/i.test(word) ? 2 : drawn;
  if (mode === 3) return { card, mode, word, meaning, options: [] };
  const textOf = ({ word: spelling, trans }: { word: string; trans: string }) => (mode === 1 ? trans : spelling);
  const compare = parseJsonList(card.compare) as CompareOption[];
  const right = textOf(compare.find((option) => option.right) ?? { word, trans: meaning });
  const prepared = compare.filter((option) => !option.right).map(textOf);
  const others = prepared.length
    ? prepared
    : shuffleWith(deck, random)
        .slice(0, 12)
        .map((other) => textOf({ word: wordOf(other), trans: meaningOfCard(other) }));
  const options = [right, ...others.filter((text) => text && text !== right)].map((answer, at) => ({
    answer,
    right: at === 0,
  }));
  // Her first card has nothing to be taken for.
  if (options.length < 2 && /[a-z]/i.test(word)) return { card, mode: 3, word, meaning, options: [] };
  return { card, mode, word, meaning, options: pickChoiceOptions(options, count, (option) => option.right, random) };
}

/** The letters of a spelled word; `typed` is "" where one is missing, and signs are given. */
export type Slot = { letter: string; typed: string; given: boolean };
export const slotsOf = (word: string): Slot[] =>
  [...word].map((letter) => {
    const given = !/[a-z]/i.test(letter);
    return { letter, typed: given ? letter : "", given };
  });
const isCapital = (letter: string) => letter !== letter.toLowerCase();
/** The next letter, as large as it has to be. */
export function typeLetter(slots: Slot[], letter: string) {
  const next = slots.find(({ typed }) => !typed);
  if (next) next.typed = isCapital(next.letter) ? letter.toUpperCase() : letter;
}
export function deleteLetter(slots: Slot[]) {
  const last = slots.findLast(({ typed, given }) => typed && !given);
  if (last) last.typed = "";
}
export const isRightLetter = ({ letter, typed }: Slot) => typed.toLowerCase() === letter.toLowerCase();

/** The keys that a word needs besides the vowels. */
export const consonantsOf = (word: string) => [...new Set(word.toLowerCase().match(/[b-df-hj-np-tv-z]/g))];

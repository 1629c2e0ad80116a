import { couldBothBeRight, optionsFrom, type OptionWord } from "@velmo/content";
import { shuffleWith } from "@velmo/rules";
import { randomBytes, randomInt } from "node:crypto";

/** A word of the book, as the content compares words, with the meaning that stands on its card. */
export type Candidate = { option: OptionWord; text: string };
export type Choice = { id: string; text: string };
export type Question = { word: string; meaning: string; wordId: string; choiceId: string; others: Choice[] };

export const stageWords = 4;
const wrongChoices = 3;
/** As many as it takes to find some that tempt. */
const enough = 15;

const newId = () => randomBytes(6).toString("hex");
const unforeseen = () => randomInt(2 ** 47) / 2 ** 47;

/**
 * The race's words in their order: by chance, and in stages in which no two could be taken for one another. Fewer than
 * wished when the rest would be ambiguous.
 */
export function inStages(candidates: Candidate[], most: number) {
  const left = shuffleWith(candidates, unforeseen);
  const order: Candidate[] = [];
  while (order.length < most && left.length) {
    const stage = order.slice(order.length - (order.length % stageWords));
    const next = left.findIndex(({ option }) => !stage.some((one) => couldBothBeRight(one.option, option)));
    if (next < 0) break;
    order.push(...left.splice(next, 1));
  }
  return order;
}

/** The same words with ids that only this race knows. A monster also offers wrong meanings, which are never right too. */
export function asQuestions(order: Candidate[], all: Candidate[], withChoices: boolean): Question[] {
  const texts = new Map(all.map(({ option, text }) => [option.word, text]));
  return order.map(({ option, text }, place) => {
    const start = all.length > enough ? (place * 7) % (all.length - enough) : 0;
    const pool = withChoices ? all.slice(start, start + enough).map((one) => one.option) : [];
    const wrong = optionsFrom(option, pool, wrongChoices).map((one) => ({ id: newId(), text: texts.get(one.word)! }));
    return { word: option.word, meaning: text, wordId: newId(), choiceId: newId(), others: wrong };
  });
}

/** What a player sees of her question. Sorted by ids that mean nothing, so no place gives the answer away. */
export function shownQuestion(game: "match" | "monster", stage: Question[]) {
  const byId = (one: { id: string }, other: { id: string }) => (one.id < other.id ? -1 : 1);
  if (game === "match")
    return {
      board: stage.map(({ wordId, word }) => ({ id: wordId, word })).sort(byId),
      options: stage.map(({ choiceId, meaning }) => ({ id: choiceId, text: meaning })).sort(byId),
    };
  const [{ word, choiceId, meaning, others }] = stage as [Question];
  return { word, options: [{ id: choiceId, text: meaning }, ...others].sort(byId) };
}

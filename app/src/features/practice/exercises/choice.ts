import type { CompareOption } from "@velmo/protocol";
import { pickChoiceOptions } from "@velmo/rules";
import type { PracticeAttempt } from "./exercise";

/** An option as the learner sees it: `showTitle` before the tap, word and meaning after it. */
export type ChoiceOption = {
  id: number;
  word: string;
  desc: string;
  showTitle: string;
  isRightAnswer: boolean;
  isChecked: boolean;
};
export type Choice = { options: ChoiceOption[]; answered: boolean };

type Rules = {
  count: number;
  /** What the options show. Only meanings can be replaced by "都不对". */
  asks: "meaning" | "word";
  random?: () => number;
};

export const noneCorrect = "都不对";
/** Stands for the word of a wrong option that "都不对" has taken the place of. */
export const noWord = "~";

/**
 * The options of one question. In half of the questions with four meanings the last one reads "都不对":
 * it is the answer when it took the right meaning's place, and wrong otherwise.
 */
export function buildChoiceOptions(
  compare: readonly CompareOption[],
  { count, asks, random = Math.random }: Rules,
): ChoiceOption[] {
  const right = compare.find((option) => option.right);
  // Two options that read alike would both be right, or give each other away.
  const distinct = [right, ...compare.filter((option) => !option.right)].filter(
    (option, at, all): option is CompareOption =>
      option !== undefined &&
      all.findIndex((other) => other?.word === option.word || other?.trans === option.trans) === at,
  );
  const options = pickChoiceOptions(
    distinct.map(({ id, word, trans, right: isRightAnswer }) => ({
      id: id ?? 0,
      word,
      desc: trans,
      showTitle: trans,
      isRightAnswer,
      isChecked: false,
    })),
    count,
    (option) => option.isRightAnswer,
    random,
  );
  const last = options[3];
  if (asks === "meaning" && last && random() >= 0.5) {
    options[3] = last.isRightAnswer
      ? { ...last, showTitle: noneCorrect }
      : { ...last, id: 0, word: noWord, showTitle: noneCorrect };
  }
  return options;
}

export type ChoiceTap = {
  choice: Choice;
  right: boolean;
  /** The first tap on this option. */
  attempt?: PracticeAttempt;
  /** A further tap on it asks what the word means. */
  lookUp?: string;
  /** The question's first answer; all others score nothing. */
  score?: number;
};

export function tapOption(choice: Choice, index: number, scores: { right: number; wrong: number }): ChoiceTap {
  const option = choice.options[index]!;
  const right = option.isRightAnswer;
  return {
    choice: {
      answered: true,
      options: choice.options.map((other) => (other === option ? { ...other, isChecked: true } : other)),
    },
    right,
    ...(option.isChecked
      ? option.word !== noWord && { lookUp: option.word }
      : {
          attempt: {
            correct: right,
            answer: option.word,
            expected: choice.options.find((other) => other.isRightAnswer)?.word ?? "",
          },
        }),
    ...(!choice.answered && { score: right ? scores.right : scores.wrong }),
  };
}

/** What a list of words shows. The numbers stand in addresses. */
export const wordFilters = {
  all: 0,
  notLearned: 1,
  /** Marked 很熟. */
  known: 2,
  learned: 3,
  notKnown: 4,
  wrong: 5,
  unfamiliar: 6,
  halfFamiliar: 7,
  ratherFamiliar: 8,
} as const;
export type WordFilterType = (typeof wordFilters)[keyof typeof wordFilters];

type Studied = { studyType?: number; repetition?: number; studyFlag?: number };
const isKnown = (word: Studied) => word.studyType === 2;

const passes: Record<WordFilterType, (word: Studied) => boolean> = {
  0: () => true,
  1: (word) => !word.repetition && !isKnown(word),
  2: isKnown,
  3: (word) => Boolean(word.repetition) && !isKnown(word),
  4: (word) => !isKnown(word),
  5: (word) => word.studyFlag === -1 && !isKnown(word),
  6: (word) => word.studyType === 1,
  7: (word) => word.studyType === 3,
  8: (word) => word.studyType === 4,
};

/** Whether a word belongs to what the filter shows; an unknown filter shows everything. */
export const passesFilter = (word: Studied, filter: number) => (passes[filter as WordFilterType] ?? passes[0])(word);

import type { PracticeStage } from "./exercises/exercise";
import type { StagedPractice } from "./practices";

/** The learner's own plan for "学练一体". `curSetting` says which switches she sees. */
export const firstStudyConfig = {
  study: true,
  record: true,
  pick: true,
  split: true,
  spell: true,
  word: true,
  sentence: true,
  curSetting: 3,
};
export type StudyConfig = typeof firstStudyConfig;
type Switch = Exclude<keyof StudyConfig, "curSetting">;

/** In the order in which a word runs through them. */
export const stageSwitches: readonly { field: Switch; stage: PracticeStage; settings: readonly number[] }[] = [
  { field: "study", stage: "学习", settings: [1, 3] },
  { field: "record", stage: "发音", settings: [1, 3] },
  { field: "pick", stage: "选义", settings: [1, 3] },
  { field: "split", stage: "拆分", settings: [2, 3] },
  { field: "spell", stage: "自拼", settings: [2, 3] },
  { field: "word", stage: "默写", settings: [1, 2, 3] },
  { field: "sentence", stage: "句默", settings: [3] },
];
const allStages = stageSwitches.map(({ stage }) => stage);

const onlyStage: Record<Exclude<StagedPractice, "learnAndPractise">, PracticeStage> = {
  spellingTest: "默写",
  meaningByEarTest: "选义",
  meaningTest: "选义",
  sentenceTest: "句默",
};

/** Without a practice of that name a word runs through all stages. */
export function planStages(practice: StagedPractice | undefined, config: StudyConfig): PracticeStage[] {
  if (!practice) return allStages;
  if (practice !== "learnAndPractise") return [onlyStage[practice]];
  const chosen = stageSwitches.filter(({ field }) => config[field]).map(({ stage }) => stage);
  return chosen.length ? chosen : allStages;
}

/** The first answer to each stage of a word: right or wrong. */
export type FirstAnswers = Partial<Record<PracticeStage, boolean>>;

/** What judges a word. Reading aloud and whole sentences help, but not everybody can speak where she learns. */
export function countedStages(plan: readonly PracticeStage[]) {
  const exercises = plan.filter((stage) => stage !== "学习");
  const judging = exercises.filter((stage) => stage !== "发音" && stage !== "句默");
  return judging.length ? judging : exercises;
}

/**
 * All that she answered right 3, some 2, none 1. What she left out is no mistake, but a word of which she has done less
 * than half isn't known yet either: nothing, and it comes another time.
 */
export function starOf(answers: FirstAnswers, counted: readonly PracticeStage[]) {
  const given = counted.flatMap((stage) => answers[stage] ?? []);
  if (given.every(Boolean)) return given.length && given.length >= counted.length / 2 ? 3 : undefined;
  return given.some(Boolean) ? 2 : 1;
}

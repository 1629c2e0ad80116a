import type { PracticeStage } from "./exercises/exercise";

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

/** What the practice type in the address asks for. */
export const ownPlan = 10;
const onlyStage: Partial<Record<number, PracticeStage>> = { 1: "默写", 2: "选义", 3: "选义", 4: "句默" };

export function planStages(type: number, config: StudyConfig): PracticeStage[] {
  const only = onlyStage[type];
  if (only) return [only];
  const chosen = stageSwitches.filter(({ field }) => type !== ownPlan || config[field]).map(({ stage }) => stage);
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

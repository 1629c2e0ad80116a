export {
  canPractise,
  memorisePractices,
  practices,
  sentencePracticeModes,
  singlePractices,
  startPractice,
  unitPractices,
  type Practice,
} from "./practices";
export { default as PreferenceRows } from "./PreferenceRows.vue";
export { default as VKeyBoard } from "./exercises/VKeyBoard.vue";
export { default as VKeyBoardSimple } from "./exercises/VKeyBoardSimple.vue";

/* For a page that asks something else than words of a list. */
export { default as DictationDesk } from "./exercises/DictationDesk.vue";
export { default as SentenceWords } from "./exercises/SentenceWords.vue";
export { default as LetterSlots } from "./exercises/LetterSlots.vue";
export { letterGroup, type LetterSlotCheck } from "./exercises/letters";
export { useLetters } from "./exercises/useLetters";
export { default as WordsPracticeBottom } from "./exercises/WordsPracticeBottom.vue";
export { forgetRun, keepRun, keptRun } from "./run/keptRun";
export { useWordTestRecorder } from "./useWordTestRecorder";

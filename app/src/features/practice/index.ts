export {
  canPractise,
  memorisePractices,
  practices,
  singlePractices,
  startPractice,
  unitPractices,
  type Practice,
} from "./practices";
export { default as PreferenceRows } from "./PreferenceRows.vue";
export { default as VKeyBoard } from "./exercises/VKeyBoard.vue";
export { default as VKeyBoardSimple } from "./exercises/VKeyBoardSimple.vue";

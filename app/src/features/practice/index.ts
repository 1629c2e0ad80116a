export {
  canPractise,
  memorisePractices,
  singlePractices,
  startPractice,
  unitPractices,
  wordPlayer,
  type PracticeLaunch,
} from "./launches";
export { default as PreferenceRows } from "./PreferenceRows.vue";

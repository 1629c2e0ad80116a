export { canPractise, memorisePractices, singlePractices, startPractice, unitPractices, wordPlayer, type PracticeLaunch } from "./launches";
export { canPractise, startPractice, unitPractices, type PracticeLaunch } from "./launches";
export { usePracticeSwitches } from "./practiceSwitches";

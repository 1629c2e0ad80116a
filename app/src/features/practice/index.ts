export { canPractise, memorisePractices, singlePractices, startPractice, unitPractices, wordPlayer, type PracticeLaunch } from "./launches";
export { usePracticeSwitches } from "./practiceSwitches";

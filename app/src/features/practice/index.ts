export { canPractise, startPractice, unitPractices, type PracticeLaunch } from "./launches";

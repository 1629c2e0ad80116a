import { computed } from "vue";
import { studyDay } from "./days";
import { keptListOfLearner } from "./kept";

/** The last study day that Zolu has heard of from her, and the last one that she has studied on. */
const days = keptListOfLearner<string>("zolu-days", ["", ""]);

/** She has studied, and hasn't been with him since: coins lie there, and he may have grown. */
export const hasPetNews = computed(() => days.value[1]! > days.value[0]!);
export function studiedToday() {
  const today = studyDay();
  if (days.value[1] !== today) days.value = [days.value[0]!, today];
}
export const visitedPet = () => void (days.value = [days.value[1]!, days.value[1]!]);

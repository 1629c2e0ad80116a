import type { CheckInDay, CheckInWord } from "@velmo/protocol";
import { links } from "../core/links";
import { navigateTo } from "../platform/pages/stack";
import { handOverWords } from "./handedWords";

/** Monday first. */
export const weekdays = [
  { name: "MON", face: "🎃" },
  { name: "TUE", face: "🌈" },
  { name: "WED", face: "😆" },
  { name: "THU", face: "🍭" },
  { name: "FRI", face: "🍔" },
  { name: "SAT", face: "🚀" },
  { name: "SUN", face: "🎉" },
] as const;

/** What was done on a day: new words, a review, both, or nothing. */
export function markOf({ studyFlag, reviewFlag, reviewWords }: CheckInDay) {
  if (studyFlag && reviewFlag) return "☀️";
  if (studyFlag) return "🌟";
  return reviewFlag || reviewWords.length ? "✨" : "";
}

export const studyLabel = (day?: CheckInDay) =>
  `${day?.studyFlag || day?.studyWords.length ? "🌟 " : ""}新学 ${day?.studyWords.length ?? 0}`;
export const reviewLabel = (day?: CheckInDay) =>
  `${day?.reviewFlag || day?.reviewWords.length ? "✨ " : ""}复习 ${day?.reviewWords.length ?? 0}`;

/** A wrong word opens the wrong ones, any other opens them all. */
export function openAnswered(words: readonly CheckInWord[], { flag }: CheckInWord) {
  const ids = words.filter((word) => flag !== -1 || word.flag === -1).map(({ id }) => id);
  return navigateTo(links.givenWords(handOverWords(ids)));
}

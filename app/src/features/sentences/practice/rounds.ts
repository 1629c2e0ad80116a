import { getSentenceUnitList, getSystemSentenceUnitList, listSavedSentences } from "../../../core/calls/sentences";
import type { SentencePracticeQuery } from "../../../core/links";
import { showToast } from "../../../platform/dialogs";
import { fetchAllFavoriteSentences, fetchFavoriteSentences } from "../../../study/favoriteSentences";
import { sentencePracticeModes } from "../../practice";
import { questionsOfSaved, questionsOfUnit, type SentencePracticeMode, type SentenceQuestion } from "./question";
import type { SentenceRoundPlan } from "./useSentencePractice";

/** Those that she has kept from films, articles and stories, or from one film. */
export async function keptSentences(videoId = "") {
  const { questions, skipped } = await fetchAllFavoriteSentences((page, size) =>
    fetchFavoriteSentences(page, size, { videoId }),
  );
  return { questions: questions.map((favorite): SentenceQuestion => ({ ...favorite, favorite })), skipped };
}
async function ofFilms(videoId?: string) {
  const { questions, skipped } = await keptSentences(videoId);
  if (skipped) showToast(`已跳过${skipped}条不兼容句子`);
  return questions;
}

/** The sentences of a unit, as they were printed or as she has them, or those that she has kept one by one. */
async function ofBook({ from = "", bookId = "", unitId = "", tagId = "0", userNo }: SentencePracticeQuery) {
  const isPrinted = from === "0" || from === "10";
  if (isPrinted) return questionsOfUnit(await getSystemSentenceUnitList({ bookId, unitId }));
  if (bookId === "0") return questionsOfSaved(await listSavedSentences({}));
  return questionsOfUnit(await getSentenceUnitList({ bookId, unitId: from === "7" ? unitId : tagId, userNo }), userNo);
}

/** What an address asks for. */
export const roundOf = (query: SentencePracticeQuery): SentenceRoundPlan => ({
  mode: (Object.keys(sentencePracticeModes) as SentencePracticeMode[]).find(
    (mode) => sentencePracticeModes[mode] === Number(query.pageIndex),
  ),
  begin: Math.trunc(Number(query.index)) || 0,
  list: [query.bookId, query.unitId ?? query.tagId].join(":"),
  ask: () => (query.source === "youtubeFavorites" ? ofFilms(query.videoId) : ofBook(query)),
});

/*
 * Pages through the kept sentences and changes them on the server first, in the list afterwards.
 * Letting one go and saving a reading both end by telling the app through an event, and the same
 * event, when it comes from another page, takes a sentence out of this list.
 */
import type { ListKind } from "@velmo/protocol";
import { onScopeDispose, reactive, ref } from "vue";
import { appEvents } from "../../core/appEvents";
import { noteMistake } from "../../core/mistakes";
import { usePages } from "../../core/usePages";
import { showToast } from "../../platform/dialogs";
import {
  buildFavoriteIdentity,
  buildFavoritePracticeSave,
  changeKeptSentence,
  fetchFavoriteSentences,
  normalizeFavoriteSentence,
  type FavoriteEvaluation,
  type FavoriteSentence,
} from "../../study/favoriteSentences";

/** The sentences that a learner keeps, of all kinds or of one film. */
export function useKeptSentences(videoId = "") {
  const kind = ref<ListKind>("ALL");
  const sentences = reactive(
    usePages(
      ({ pageNum, pageSize }) =>
        fetchFavoriteSentences(pageNum, pageSize, { videoId, includeChapter: true, contentType: kind.value }),
      buildFavoriteIdentity,
    ),
  );

  function tell(sentence: FavoriteSentence, favoriteFlag: 0 | 1) {
    const { contentType, articleUid, bodyVersion, sentenceUid, videoId: film, sentenceMd5, sentenceIndex } = sentence;
    // Just what identifies the sentence travels with the event; scores and recordings stay here.
    const change = { contentType, articleUid, bodyVersion, sentenceUid, videoId: film, sentenceMd5, sentenceIndex };
    appEvents.emit("youtube-sentence-favorite-changed", { ...change, favoriteFlag });
  }
  // `on` gives back the function that ends the listening, so it stops with the scope. A flag of 1
  // changes nothing here: a newly kept sentence appears when the list is fetched again.
  onScopeDispose(
    appEvents.on("youtube-sentence-favorite-changed", (change) => {
      if (change.favoriteFlag === 0) sentences.remove(normalizeFavoriteSentence(change));
    }),
  );

  /** On their way out; each stays until the server has let it go. */
  const leaving = reactive(new Set<string>());
  async function letGo(sentence: FavoriteSentence) {
    const identity = buildFavoriteIdentity(sentence);
    // A second tap while the request runs would send it twice.
    if (leaving.has(identity)) return;
    leaving.add(identity);
    try {
      await changeKeptSentence(sentence, { favoriteFlag: 0 });
      sentences.remove(sentence);
      tell(sentence, 0);
      showToast("已取消收藏", "success");
    } catch (error) {
      noteMistake(error);
      showToast("取消失败，收藏已保留");
    } finally {
      // Also after a failure, so that she can try again.
      leaving.delete(identity);
    }
  }

  /** `isWatched`: she is still at it. Afterwards the list shows the score when she comes back to it. */
  async function saveReading(sentence: FavoriteSentence, reading: FavoriteEvaluation, isWatched: () => boolean) {
    const save = buildFavoritePracticeSave(reading);
    showToast("正在保存结果…");
    try {
      await changeKeptSentence(sentence, save);
    } catch (error) {
      noteMistake(error);
      return showToast("评测结果保存失败，请重试");
    }
    // The reading is stored by now; if she has gone on, the list, the event and the message are
    // skipped.
    if (!isWatched()) return;
    sentence.practiceCount++;
    sentence.latestScore = save.score;
    // With a best of 82, a new 75 becomes the latest score and the best stays 82.
    sentence.bestScore = Math.max(sentence.bestScore, save.score);
    sentence.scoreInfo = reading.scoreInfo ?? [];
    sentence.scoreDetail = reading.scoreDetail ?? [];
    sentence.latestStUrl = save.stUrl ?? "";
    sentence.latestOssUrl = save.ossUrl ?? "";
    tell(sentence, 1);
    showToast("评测结果已保存", "success");
  }

  return {
    kind,
    sentences,
    choose(chosen: ListKind) {
      // Set before the restart, because the fetch reads `kind` when it asks for a page.
      kind.value = chosen;
      return sentences.restart();
    },
    isLeaving: (sentence: FavoriteSentence) => leaving.has(buildFavoriteIdentity(sentence)),
    letGo,
    saveReading,
  };
}

import { onScopeDispose, type Ref } from "vue";
import { onHide, onShow } from "../../../platform/pages/hooks";
import { readAloudState } from "../../../study/readAloud";
import { linesInSight } from "./linesInSight";
import { createReadingClock, reportChapter, takeHeard } from "./progress";
import type { Chapter } from "./useChapter";

const reportSeconds = 10;

/** Tells the server where she is in a chapter, and how long she has read and heard it. */
export function useChapterTime(chapter: () => Chapter["chapter"]["value"], area: Readonly<Ref<HTMLElement | null>>) {
  const clock = createReadingClock();
  const waiting = { READ: 0, LISTEN: 0 };
  let isVisible = true;
  let told = "";
  const isRead = (key: string) => readAloudState.value.status === "playing" && readAloudState.value.key === key;

  /** `heardAt`: the line of the voice, which counts while it reads or the page is away. */
  function tell(heardAt = "", isLeaving = false) {
    const piece = chapter();
    if (!piece) return;
    const { accountId, book } = piece;
    const { bookId, versionId, articleId } = book;
    const key = `${articleId}:${versionId}`;
    waiting.READ += clock.take();
    waiting.LISTEN += takeHeard(key);
    // Once the page has been left, only the voice knows where she is.
    if (!isVisible && !waiting.LISTEN) return;
    const isListening = isRead(key);
    const seen = isVisible ? linesInSight(area.value) : undefined;
    const sentenceId = isListening || !seen ? heardAt || readAloudState.value.sentenceUid : seen.first;
    const isDue = Math.max(waiting.READ, waiting.LISTEN) >= reportSeconds;
    if (!sentenceId || !(isDue || isLeaving || (!isVisible && !isListening))) return;
    const furthestSentenceId = isListening ? sentenceId : (seen?.last ?? sentenceId);
    const place = `${sentenceId} ${furthestSentenceId}`;
    for (const progressKind of ["READ", "LISTEN"] as const) {
      const activeSeconds = Math.min(60, waiting[progressKind]);
      const isNews = progressKind === "READ" && place !== told && !waiting.LISTEN;
      if (!activeSeconds && !isNews) continue;
      waiting[progressKind] -= activeSeconds;
      const where = { bookId, versionId, articleId, sentenceId, furthestSentenceId };
      reportChapter({ ...where, progressKind, activeSeconds, expectedUserNo: accountId });
    }
    told = place;
  }

  function count() {
    const piece = chapter();
    clock.tick(isVisible && !!piece && !isRead(`${piece.book.articleId}:${piece.book.versionId}`));
  }
  function second() {
    count();
    tell();
  }
  const ticking = setInterval(second, 1000);
  function leave() {
    if (!isVisible) return;
    count();
    tell("", true);
    isVisible = false;
  }
  onShow(() => {
    clock.tick(false);
    isVisible = true;
  });
  onHide(leave);
  onScopeDispose(() => {
    clearInterval(ticking);
    leave();
  });
  return { touched: clock.touched, tell };
}

import { onScopeDispose, type Ref } from "vue";
import { onHide, onInput, onShow } from "../../../platform/pages/hooks";
import { readAloudState } from "../../../study/readAloud";
import { linesInSight } from "../core/linesInSight";
import { createReadingClock, reportChapter, takeHeard } from "./progress";
import type { Chapter } from "./useChapter";

const reportSeconds = 10;

/**
 * Tells the server where she is in a chapter, how long she has read it, and how long she has heard its recording.
 * `tapped` is the line that she has chosen.
 */
export function useChapterTime(
  chapter: () => Chapter["chapter"]["value"],
  area: Readonly<Ref<HTMLElement | null>>,
  tapped: () => string,
) {
  const clock = createReadingClock();
  const waiting = { READ: 0, LISTEN: 0 };
  let isVisible = true;
  let wasRead = false;
  let [told, toldAt] = ["", Date.now()];

  /** What she saw last: when the page hears that it has been left, its lines are gone, so each touch may be the last. */
  let last: (NonNullable<ReturnType<typeof linesInSight>> & { key: string }) | undefined;
  const keyOf = ({ book }: { book: { articleId: string; versionId: string } }) => `${book.articleId}:${book.versionId}`;
  function look() {
    const piece = chapter();
    const lines = piece && linesInSight(area.value, tapped());
    if (lines) last = { ...lines, key: keyOf(piece) };
  }
  onInput(look);

  /** `heardAt`: the line of the voice, which counts while it reads. */
  function tell(heardAt = "", isLeaving = false) {
    const piece = chapter();
    if (!piece) return;
    const { accountId, book } = piece;
    const { bookId, versionId, articleId } = book;
    const key = keyOf(piece);
    const voice = readAloudState.value;
    const isRead = voice.status === "playing" && voice.key === key;
    const hasStopped = wasRead && !isRead;
    wasRead = isRead;
    // Once the page has been left, only the voice knows where she is.
    if (!isVisible && !isRead && !hasStopped) return;

    const { seconds = 0, ...recording } = takeHeard(key) ?? {};
    waiting.READ += clock.take();
    waiting.LISTEN += seconds;
    look();
    const seen = isVisible && last?.key === key ? last : undefined;
    const said = isRead || !seen ? heardAt || voice.sentenceUid : "";
    const sentenceId = said || seen?.at;
    const isDue =
      Math.max(waiting.READ, waiting.LISTEN) >= reportSeconds ||
      (isRead && Date.now() - toldAt >= reportSeconds * 1000) ||
      (hasStopped && !isVisible);
    if (!sentenceId || !(isDue || isLeaving)) return;
    const furthestSentenceId = said || seen!.last;
    const place = `${sentenceId} ${furthestSentenceId}`;
    const where = { bookId, versionId, articleId, sentenceId, furthestSentenceId, expectedUserNo: accountId };
    for (const progressKind of ["READ", "LISTEN"] as const) {
      const activeSeconds = Math.min(60, waiting[progressKind]);
      const isNews = progressKind === "READ" && place !== told && !waiting.LISTEN;
      if (!activeSeconds && !isNews) continue;
      waiting[progressKind] -= activeSeconds;
      reportChapter({ ...where, progressKind, activeSeconds, ...(progressKind === "LISTEN" && recording) });
    }
    [told, toldAt] = [place, Date.now()];
  }

  const count = () => clock.tick(isVisible && !!chapter());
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
    clock.begin();
    isVisible = true;
  });
  onHide(leave);
  onScopeDispose(() => {
    clearInterval(ticking);
    leave();
  });
  return { touched: clock.touched, tell };
}

/*
 * Counts the time since the last report and sends it, with the line and the percent, through the
 * text's own `saveProgress`. A change of percent, the hiding of the page and the end of the scope
 * set it off. All of them share `since`, the start of the time not yet told. Touches go another
 * way: they open an analytics task, whose id later reports carry along.
 */
import { onScopeDispose, watch, type Ref } from "vue";
import { completeAnalyticsTask, openAnalyticsTask, reportLearningProgress, taskIdOf } from "../../../core/analytics";
import { interactionSpans } from "../../../core/interactionSpans";
import { onHide, onShow } from "../../../platform/pages/hooks";
import type { ReaderText } from "./readerText";

const mostSeconds = 60;
const betweenMs = 3000;

/** Tells the server how far and how long a text is read. What it didn't hear is told the next time. */
export function useReadingTime(
  text: Readonly<Ref<ReaderText | undefined>>,
  { percent, sentenceUid }: { percent: Readonly<Ref<number>>; sentenceUid: () => string },
) {
  let since = Date.now();
  let toldAt = 0;
  let isVisible = true;

  let task: ReturnType<typeof openAnalyticsTask> | undefined;
  const spans = interactionSpans(
    (start, end) => task && reportLearningProgress(task, start, end, "reader_interaction", percent.value),
  );
  /** She touches the text. */
  function touched() {
    const about = text.value?.analytics;
    if (!about || !isVisible) return;
    task ??= openAnalyticsTask(about.feature, about.contentId, {
      learningMode: "reading",
      contentVersion: about.contentVersion,
    });
    spans.input(Date.now());
  }

  /** Tells it through `save`; the failure is the caller's to show. */
  async function report(completed: boolean, save: ReaderText["saveProgress"]) {
    // Both are taken before the first await: a second report then starts from the new `since` and
    // counts no second twice, and a change of text can't put another task in place of this one.
    const [began, mine] = [since, task];
    toldAt = since = Date.now();
    // After 95 seconds 60 are told; a clock that was set back gives 0.
    const seconds = Math.min(mostSeconds, Math.max(0, Math.floor((since - began) / 1000)));
    const analyticsTaskId = await taskIdOf(mine);
    try {
      const reply = await save({
        sentenceUid: sentenceUid(),
        percent: completed ? 100 : percent.value,
        seconds,
        completed,
        ...(analyticsTaskId && { analyticsTaskId }),
      });
      if (reply?.analyticsTaskCompleted && mine) completeAnalyticsTask(mine);
    } catch (error) {
      // The untold seconds are given back: if 20 were refused after a wait of 5, `since` moves to
      // 20 seconds ago.
      since = Math.min(since, Date.now() - seconds * 1000);
      throw error;
    }
  }
  async function tell(completed = false) {
    const of = text.value;
    if (!of?.paragraphs.length) return;
    await report(completed, of.saveProgress).catch((error: unknown) =>
      console.warn("save reading progress failed", error),
    );
  }
  /** A picture of a thousand scroll events a minute is of no use to anybody. */
  function moved() {
    if (percent.value === 100) void tell(true);
    else if (Date.now() - toldAt > betweenMs) void tell();
  }
  watch(percent, moved);

  function leave() {
    // Hiding and then disposing tells it once.
    if (!isVisible) return;
    isVisible = false;
    spans.reset();
    void tell();
  }
  onShow(() => {
    isVisible = true;
    since = Date.now();
  });
  onHide(leave);
  onScopeDispose(leave);
  watch(
    () => text.value?.key,
    () => {
      spans.reset();
      task = undefined;
      since = Date.now();
    },
  );
  return { touched, tell, report };
}

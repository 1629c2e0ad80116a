import { computed } from "vue";
import { openOver } from "../../platform/pages/over";
import RecordingSheet from "./RecordingSheet.vue";
import type { SentenceEvalScore } from "../../study/score";
import type { SentenceEvalTarget } from "./target";

type Listeners = {
  /** Stands above it, with a cross beside it. */
  title?: string;
  onResult?: (score: SentenceEvalScore) => unknown;
  /** A word of the sentence was tapped: `onWordClick: openWord`. */
  onWordClick?: (word: string) => unknown;
  onPrevious?: () => unknown;
  onNext?: () => unknown;
  /** She is back on the page; her heart for the sentence may have changed. */
  onClosed?: () => void;
  /** For a page that plays its original itself (`audioDescriptor`). */
  onPlayOriginalAudio?: (descriptor: unknown) => unknown;
  onStopOriginalAudio?: () => unknown;
};

/**
 * Lets a learner read something aloud and see how it went, over any page:
 *
 *     openRecording({ sentence: "Wash your face." }, { onWordClick: openWord });
 *     openRecording({ isWord: true, word: "rainbow", uk: "ˈreɪnbəʊ" });
 *
 * What changes while it is open, as with "下一个", is handed over as a function. Answers with how to close it.
 */
export function openRecording(
  target: SentenceEvalTarget | (() => SentenceEvalTarget),
  { onResult, onClosed, ...listeners }: Listeners = {},
) {
  const data = computed(() => (typeof target === "function" ? target() : target));
  return openOver(RecordingSheet, () => ({ data: data.value, onOnResult: onResult, ...listeners }), onClosed);
}

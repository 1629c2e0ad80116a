import type { FeatureCode } from "@velmo/protocol";
import {
  openAnalyticsTask,
  reportLearningProgress,
  type AnalyticsTaskHandle,
  type LearningEvidence,
} from "./analytics";
import { playbackSpans } from "./playbackSpans";
import { accountNumber } from "./session";

/** Where listening counts as study. */
type ListenedFeature = Extract<
  FeatureCode,
  | "GRADED_READING"
  | "CURRENT_ARTICLE"
  | "THEME_STORY"
  | "VIDEO_STUDY"
  | "LISTENING_PRACTICE"
  | "PHONETIC_STUDY"
  | "LETTER_STUDY"
  | "SENTENCE_STUDY"
  | "PORTABLE_LISTENING"
>;

/**
 * How long a learner listens to one thing. Tell it of each step of the recording. The first one begins the task;
 * another content, or another learner, begins a new one.
 */
export function createPlaybackSampler(feature: ListenedFeature, evidence: LearningEvidence = "media_playback") {
  let task: AnalyticsTaskHandle | undefined;
  let tracked = "";
  let sentence = "";
  const spans = playbackSpans((start, end) => task && reportLearningProgress(task, start, end, evidence));

  function sample(
    contentId: string | number,
    currentTime: number,
    rate = 1,
    playing = true,
    sentenceUid: string | number = "media",
  ) {
    const now = `${accountNumber()} ${contentId}`;
    if (now !== tracked) pause();
    tracked = now;
    if (!playing || contentId === "") return spans.reset();
    task ??= openAnalyticsTask(feature, contentId, { learningMode: "listening" });
    if (String(sentenceUid) !== sentence) spans.reset();
    sentence = String(sentenceUid);
    spans.sample(currentTime, Date.now(), rate);
  }
  /** The next step takes the task up again. */
  function pause() {
    spans.reset();
    task = undefined;
  }
  return { sample, pause };
}

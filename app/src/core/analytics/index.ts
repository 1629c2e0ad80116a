import type { EventFields, EventName, FeatureCode } from "@velmo/protocol";

/**
 * What learners do, for the reports and for the people who run the app. Nothing waits for it and nothing fails with
 * it; its code comes after the first page stands.
 */
const pipeline = () => (loading ??= import("./pipeline"));
let loading: Promise<typeof import("./pipeline")> | undefined;

/** Times every page from now on. */
export function startAnalytics() {
  const start = () => void pipeline().catch(() => (loading = undefined));
  if (document.readyState === "complete") setTimeout(start, 500);
  else addEventListener("load", () => setTimeout(start, 500));
}

const later = (run: (on: typeof import("./pipeline")) => void) => void pipeline().then(run, () => {});

export function trackEvent(eventName: EventName, featureCode: FeatureCode, fields?: EventFields) {
  const eventTime = Date.now();
  later((on) => on.recordNow(eventName, featureCode, fields, undefined, eventTime));
}

/** A piece of study that has been begun. Hand it back to complete it. */
export type AnalyticsTaskHandle = Promise<import("./pipeline").OpenTask | undefined>;
type TaskOptions = { learningMode?: string; forceNew?: boolean; contentVersion?: string };

/** Begins a task, or resumes the one that was left open with the same content. */
export function openAnalyticsTask(feature: FeatureCode, contentId: string | number, options: TaskOptions = {}): AnalyticsTaskHandle {
  const { learningMode = "new", forceNew = false, contentVersion = "" } = options;
  return pipeline().then(
    (on) => on.openTask(feature, String(contentId), learningMode, forceNew, contentVersion),
    () => undefined,
  );
}

/** Counts once, however often it is called. */
export function completeAnalyticsTask(task: AnalyticsTaskHandle) {
  later(async (on) => on.completeTask(await task));
}

/** By what we know that she was at it. */
export type LearningEvidence = "playback" | "media_playback" | "reader_interaction" | "task_interaction";

/** A stretch of time, in milliseconds since 1970, that a learner spent on a task. */
export function reportLearningProgress(task: AnalyticsTaskHandle, segmentStart: number, segmentEnd: number, evidence: LearningEvidence, progress?: number) {
  later(async (on) => on.reportProgress(await task, segmentStart, segmentEnd, evidence, progress));
}

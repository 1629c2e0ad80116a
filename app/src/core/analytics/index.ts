import type { EventFields, EventName, FeatureCode } from "@velmo/protocol";
import { whenOnline } from "../../platform/network";
import { noteMistake } from "../mistakes";
import { accountNumber } from "../session";

/**
 * What learners do, for the reports and for the people who run the app. Nothing waits for it and nothing fails with
 * it; its code comes after the first page stands.
 */
const pipeline = () => (loading ??= whenOnline().then(() => import("./pipeline")));
let loading: Promise<typeof import("./pipeline")> | undefined;

/** Times every page from now on. */
export function startAnalytics() {
  const start = () => void pipeline().catch(noteMistake);
  if (document.readyState === "complete") setTimeout(start, 500);
  else addEventListener("load", () => setTimeout(start, 500));
}

/** Once the code is there. A task that was begun before that ends when somebody else has signed in meanwhile. */
function later<Result>(run: (on: typeof import("./pipeline")) => Result) {
  const learner = accountNumber();
  return pipeline().then(
    (on) => (learner && learner !== accountNumber() ? undefined : run(on)),
    () => undefined,
  );
}

export function trackEvent(eventName: EventName, featureCode: FeatureCode, fields?: EventFields) {
  const [learner, eventTime] = [accountNumber(), Date.now()];
  void pipeline()
    .then((on) => on.emitAnalyticsEvent(eventName, featureCode, fields, undefined, eventTime, learner || undefined))
    .catch(noteMistake);
}

/** A piece of study that has been begun. Hand it back to complete it. */
export type AnalyticsTaskHandle = Promise<import("./pipeline").OpenTask | undefined>;
type TaskOptions = { learningMode?: string; forceNew?: boolean; contentVersion?: string };

/** Begins a task, or resumes the one that was left open with the same content. */
export function openAnalyticsTask(
  feature: FeatureCode,
  contentId: string | number,
  options: TaskOptions = {},
): AnalyticsTaskHandle {
  const { learningMode = "new", forceNew = false, contentVersion = "" } = options;
  return later((on) => on.openTask(feature, String(contentId), learningMode, forceNew, contentVersion));
}

const patienceMs = 300;

/** Its id, where the server wants to know it. Without a network there may be none yet, and nobody waits for that. */
export const taskIdOf = (task: AnalyticsTaskHandle | undefined): Promise<string | undefined> =>
  Promise.race([
    task?.then((open) => open?.id),
    new Promise<undefined>((resolve) => setTimeout(resolve, patienceMs, undefined)),
  ]);

/** Counts once, however often it is called. */
export function completeAnalyticsTask(task: AnalyticsTaskHandle) {
  void later(async (on) => on.completeTask(await task));
}

/** By what we know that she was at it. */
export type LearningEvidence = "playback" | "media_playback" | "reader_interaction" | "task_interaction";

/** A stretch of time, in milliseconds since 1970, that a learner spent on a task. */
export function reportLearningProgress(
  task: AnalyticsTaskHandle,
  segmentStart: number,
  segmentEnd: number,
  evidence: LearningEvidence,
  progress?: number,
) {
  void later(async (on) => on.reportProgress(await task, segmentStart, segmentEnd, evidence, progress));
}

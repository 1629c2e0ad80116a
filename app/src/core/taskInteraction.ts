import type { FeatureCode } from "@velmo/protocol";
import {
  completeAnalyticsTask,
  openAnalyticsTask,
  reportLearningProgress,
  taskIdOf,
  type AnalyticsTaskHandle,
} from "./analytics";
import { interactionSpans } from "./interactionSpans";
import { accountNumber } from "./session";

/**
 * How long a learner works on one thing: a sentence, a game. Tell it of each tap and answer. The first one begins
 * the task; whoever signs in meanwhile begins her own.
 */
export function createTaskInteractionTracker(feature: FeatureCode, contentId: string, learningMode: string) {
  let task: AnalyticsTaskHandle | undefined;
  let learner = "";
  const spans = interactionSpans((start, end) => task && reportLearningProgress(task, start, end, "task_interaction"));

  function input() {
    if (task && learner !== accountNumber()) {
      task = undefined;
      spans.reset();
    }
    learner = accountNumber();
    task ??= openAnalyticsTask(feature, contentId, { learningMode, forceNew: true });
    spans.input(Date.now());
  }
  /** The time until the next tap isn't counted. */
  const pause = () => spans.reset();
  /** The next tap begins a new task. */
  function restart() {
    pause();
    task = undefined;
  }
  function finish() {
    pause();
    if (task) completeAnalyticsTask(task);
    task = undefined;
  }
  /** For the server, with what came of the work. */
  const id = () => taskIdOf(task);
  return { input, pause, restart, finish, id };
}

import type { Body, FeatureCode } from "@velmo/protocol";
import { newRequestId } from "@velmo/rules";
import { watch } from "vue";
import { readStored, removeStored, storedKeys, writeStored } from "../platform/storage";
import { completeAnalyticsTask, openAnalyticsTask, trackEvent, type AnalyticsTaskHandle } from "./analytics";
import { apiClient } from "./apiClient";
import { ApiError } from "./ApiError";
import { useAppSettingStore } from "./appSetting";
import { learnerKey } from "./kept";
import { accessToken, accountNumber, hasToken } from "./session";
import { reportFailure } from "./showMessageToast";

type ScoreSubmission = Body<"/kq/wordreview/commit">;
/** One answered word. `star` is null when it was skipped. */
export type WordCommit = Omit<
  ScoreSubmission,
  "analyticsRequestId" | "answeredAt" | "analyticsTaskId" | "analyticsFeatureCode"
> & {
  analyticsFeatureCode?: FeatureCode;
};

/** Where an answered word is a learning task of its own in the reports. The answer never waits for that. */
const taskFeatures: readonly (string | undefined)[] = [
  "WORD_STUDY",
  "UNIT_STUDY",
  "INTEGRATED_PRACTICE",
  "REVIEW",
] satisfies FeatureCode[];
const tasks = new Map<string, AnalyticsTaskHandle>();

/**
 * Answers on their way, by storage key. Each lies under a key of its own, so that two open tabs can't overwrite each
 * other's; the copy in memory is for a browser that stores nothing.
 */
const waiting = new Map<string, ScoreSubmission>();
const shelf = () => `${learnerKey("answers")}:`;

function mine(): [string, ScoreSubmission][] {
  for (const key of storedKeys(shelf())) {
    const answer = readStored<ScoreSubmission>(key);
    if (answer && !waiting.has(key)) waiting.set(key, answer);
  }
  return [...waiting].filter(([key]) => key.startsWith(shelf())).sort(([a], [b]) => (a < b ? -1 : 1));
}

// Answers leave in the order in which they were given.
let newest = 0;

/** Keeps the answer until the server has it. The learner goes on at once. */
export function commitWordReview(answer: WordCommit) {
  const analyticsRequestId = newRequestId("answer");
  newest = Math.max(Date.now(), newest + 1);
  const key = `${shelf()}${newest}-${analyticsRequestId}`;
  // Frozen here: whatever she changes meanwhile, the server hears of this answer as it was given.
  const commit: ScoreSubmission = {
    curBook: useAppSettingStore().curBook,
    ...answer,
    answeredAt: Date.now(),
    analyticsRequestId,
  };
  waiting.set(key, commit);
  writeStored(key, commit);
  const feature = answer.analyticsFeatureCode;
  if (feature && taskFeatures.includes(feature))
    tasks.set(key, openAnalyticsTask(feature, answer.wordId, { learningMode: "word_commit" }));
  void sendAnswers();
}

let sending: Promise<void> | undefined;
let retry: ReturnType<typeof setTimeout> | undefined;
let retryMs = 0;

/** Done when the server has every answer, or can't be reached now. Await it before you ask for today's plan. */
export function sendAnswers(): Promise<void> {
  return (sending ??= processAll());
}

/** How many of this learner's answers the server hasn't got yet. */
export const unsentAnswers = () => mine().length;

async function processAll() {
  clearTimeout(retry);
  await Promise.resolve(); // so that `sending` is set before it is taken back below
  const postponed = new Set<string>();
  for (;;) {
    const next = hasToken() ? mine().find(([key]) => !postponed.has(key)) : undefined;
    if (!next) break;
    const [key, commit] = next;
    try {
      const reply = await apiClient.post("/kq/wordreview/commit", commit);
      const task = tasks.get(key);
      if (task && reply.analyticsWordAccepted) completeAnalyticsTask(task);
    } catch (error) {
      if (!isFinal(error)) {
        postponed.add(key);
        // A server that stumbles over one answer may still take the others.
        if (error instanceof ApiError && error.code === 5000) continue;
        if (!(error instanceof ApiError)) console.error(error);
        break;
      }
      reportFailure(error);
      const feature = commit.analyticsFeatureCode as FeatureCode | undefined;
      if (feature && tasks.has(key))
        trackEvent("operation_failed", feature, { contentId: String(commit.wordId), errorCode: "WORD_COMMIT_FAILED" });
    }
    tasks.delete(key);
    waiting.delete(key);
    removeStored(key);
  }
  retryMs = postponed.size > 0 ? Math.min(60_000, Math.max(2_000, retryMs * 2)) : 0;
  if (postponed.size > 0) retry = setTimeout(() => void sendAnswers(), retryMs);
  sending = undefined;
}

/** No answer (-1), an HTTP failure, a server error (5000) and a missing login (9666) pass; a refusal stays one. */
const isFinal = (error: unknown) =>
  error instanceof ApiError && error.code >= 600 && error.code !== 5000 && !error.isNeedLogin;

/** What a former visit left unsent goes out now, and whenever there is a network or a login again. */
export function startScoreSubmitQueue() {
  addEventListener("online", () => void sendAnswers());
  watch([accountNumber, accessToken], () => void sendAnswers(), { immediate: true });
}

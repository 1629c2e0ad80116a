import type { Body, FeatureCode } from "@velmo/protocol";
import { newRequestId } from "@velmo/rules";
import { completeAnalyticsTask, openAnalyticsTask, trackEvent, type AnalyticsTaskHandle } from "./analytics";
import { apiClient } from "./apiClient";
import { useAppSettingStore } from "./appSetting";
import { studyDay } from "./days";
import { accountNumber } from "./session";
import { createSubmitQueue } from "./submitQueue";

type ScoreSubmission = Body<"/kq/wordreview/commit">;
/** One answered word. `star` is null when it was skipped. */
export type WordCommit = Omit<
  ScoreSubmission,
  "analyticsRequestId" | "answeredAt" | "analyticsTaskId" | "analyticsFeatureCode"
> & {
  analyticsFeatureCode?: FeatureCode;
  /** She hadn't learned it before. Only the phone needs to know, while the answer waits. */
  isNew?: boolean;
};

/** Where an answered word is a learning task of its own in the reports. The answer never waits for that. */
const taskFeatures: readonly (string | undefined)[] = [
  "WORD_STUDY",
  "UNIT_STUDY",
  "INTEGRATED_PRACTICE",
  "REVIEW",
] satisfies FeatureCode[];
const tasks = new Map<string, AnalyticsTaskHandle>();

/** In a tunnel a phone may have a network through which nothing comes, and her next list waits for this. */
const timeoutMs = 8000;
const queue = createSubmitQueue<ScoreSubmission & Pick<WordCommit, "isNew">>("answers", {
  async send(answer, key) {
    const { isNew: _, ...commit } = answer;
    const reply = await apiClient.post("/kq/wordreview/commit", commit, { timeoutMs });
    const task = tasks.get(key);
    if (task && reply.analyticsWordAccepted) completeAnalyticsTask(task);
    tasks.delete(key);
  },
  refused(commit, key) {
    const feature = commit.analyticsFeatureCode as FeatureCode | undefined;
    if (feature && tasks.delete(key))
      trackEvent("operation_failed", feature, { contentId: String(commit.wordId), errorCode: "WORD_COMMIT_FAILED" });
  },
});

const answered = { by: "", words: new Set<number>() };
/** Answered today by whoever is signed in, since the app was opened, whether the server has heard of it or not. */
export function answeredWords() {
  const by = `${accountNumber()} ${studyDay()}`;
  if (answered.by !== by) Object.assign(answered, { by, words: new Set(unsentWords().all) });
  return answered.words;
}

/** Keeps the answer until the server has it. The learner goes on at once. */
export function commitWordReview(answer: WordCommit) {
  const analyticsRequestId = newRequestId("answer");
  // Frozen here: whatever she changes meanwhile, the server hears of this answer as it was given.
  const commit = {
    curBook: useAppSettingStore().curBook,
    ...answer,
    answeredAt: Date.now(),
    analyticsRequestId,
  };
  const key = queue.add(commit, analyticsRequestId);
  answeredWords().add(Number(answer.wordId));
  const feature = answer.analyticsFeatureCode;
  if (feature && taskFeatures.includes(feature))
    tasks.set(key, openAnalyticsTask(feature, answer.wordId, { learningMode: "word_commit" }));
  void sendAnswers();
}

type CardAnswer = Body<"/kq/seed/card/commit">;
const cardQueue = createSubmitQueue<CardAnswer>("cardAnswers", {
  send: async (answer) => void (await apiClient.post("/kq/seed/card/commit", answer, { timeoutMs })),
});

/** A spelled picture card counts as an answered word, and is kept like one. */
export function commitCard(answer: Pick<CardAnswer, "id" | "score">) {
  const requestId = newRequestId("card");
  cardQueue.add({ ...answer, requestId, answeredAt: Date.now() }, requestId);
  answeredWords().add(Number(answer.id));
  void sendAnswers();
}

const queues = [queue, cardQueue];
/** Done when the server has every answer, or can't be reached now. Await it before you ask for today's plan. */
export const sendAnswers = async () => void (await Promise.all(queues.map(({ sendAll }) => sendAll())));
/** How many of this learner's answers the server hasn't got yet. */
export const unsentAnswers = () => queue.unsent().length + cardQueue.unsent().length;
const isOfToday = ({ answeredAt = 0 }: { answeredAt?: number }) => studyDay(answeredAt) === studyDay();
/** The words that she has answered today and the server hasn't heard of, each once. */
export function unsentWords() {
  const answers = queue.unsent().filter((answer) => answer.star && isOfToday(answer));
  const idsOf = (some: typeof answers) => [...new Set(some.map(({ wordId }) => Number(wordId)))];
  const cards = cardQueue
    .unsent()
    .filter(isOfToday)
    .map(({ id }) => Number(id));
  return { all: [...new Set([...idsOf(answers), ...cards])], learned: idsOf(answers.filter(({ isNew }) => isNew)) };
}
export const startScoreSubmitQueue = () => queues.forEach(({ start }) => start());

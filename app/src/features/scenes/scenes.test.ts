/*
 * Checks how words are picked for a story, how a learner's events are delivered and how recall
 * options are laid out. The server calls are mocked, so a test sets the reply it needs and then
 * reads what was passed to the call. The events test depends on its own order: a failed delivery
 * comes first, and the successful one after it must send the same events.
 */
import type { SceneBinding, SceneCandidate, SceneQuestion } from "@velmo/protocol";
import { createPinia, setActivePinia } from "pinia";
import { beforeEach, expect, test, vi } from "vitest";
import { ApiError } from "../../core/ApiError";
import { testBrowser } from "../../core/testBrowser";
import { buildRecallOptions } from "./recallOptions";

testBrowser(() => null);
vi.mock("../../core/calls/scenes");
/**
 * Static imports are hoisted above testBrowser, so modules that must load after it are imported
 * here with await.
 */
const calls = await import("../../core/calls/scenes");
const { saveToken } = await import("../../core/session");
const { deliverEvidence, openEvidence } = await import("./evidence");
const { recommendScene, toSceneCandidates } = await import("./recommend");
beforeEach(() => vi.clearAllMocks());

const word = (wordId: number): SceneCandidate => ({ wordId, intendedSenseKey: "legacy-primary" });

test("a word counts by its number and its sense; one without a number is none", () => {
  // The number "0" is dropped, a bare id serves as the word number with the default sense, and the
  // spaces around light-2 are trimmed.
  const words = [{ wordId: "0" }, { id: 15 }, { wordId: 15, senseKey: " light-2 " }];
  expect(toSceneCandidates(words)).toMatchObject([word(15), { wordId: 15, intendedSenseKey: "light-2" }]);
});

test("ten words go into a story, and the rest waits for the next one behind those that didn't fit", async () => {
  const reply = { matchStatus: "MATCHED" as const, sceneId: 7, sceneVersionId: 7, candidateCount: 9 };
  vi.mocked(calls.askForScene).mockResolvedValue({ ...reply, coveredWords: [], uncoveredWords: [word(3)] });
  // Fourteen entries hold twelve distinct numbers: 1 to 10 are asked for, 11 and 12 wait, and the
  // uncovered 3 goes ahead of them.
  const candidates = [1, 2, 3, 4, 5, 6, 1, 2, 7, 8, 9, 10, 11, 12].map(word);
  const { context } = await recommendScene({ bookId: "1", sourceType: "STUDY", candidates });
  expect(vi.mocked(calls.askForScene).mock.calls[0]![0]!.candidates.map(({ wordId }) => wordId)).toEqual([
    1, 2, 3, 4, 5, 6, 7, 8, 9, 10,
  ]);
  expect(context!.remainingCandidates.map(({ wordId }) => wordId)).toEqual([3, 11, 12]);
  await expect(recommendScene({ bookId: "1", sourceType: "STUDY", candidates: [] })).rejects.toThrow("没有可用于");
});

test("what she did in a tunnel arrives in its order, each once, twenty at a time, and under the names it had", async () => {
  setActivePinia(createPinia());
  saveToken({ accessToken: "a", refreshToken: "r" }, "ann");
  const post = vi.mocked(calls.postSceneEvents).mockRejectedValue(new ApiError(-1));
  const { note } = openEvidence(5, 7, 12);
  for (let step = 1; step <= 45; step++)
    note(`step-${step}`, { eventType: "STEP_COMPLETED", evidenceType: "EXPOSURE", durationMillis: 1 });
  await expect(deliverEvidence()).rejects.toThrow("网络不稳定，学习记录已保存在本机，将自动重试");
  const [first] = post.mock.calls[0]![1]!.events;

  // The cursor given to openEvidence is 12, so the 45 events run from 13 to 57, which is the
  // cursor confirmed here.
  post.mockReset().mockResolvedValue({ confirmedCursor: 57 });
  await deliverEvidence();
  const sent = post.mock.calls.map(([, body]) => body!.events);
  expect(sent.map(({ length }) => length)).toEqual([20, 20, 5]);
  expect(sent.flat().map(({ eventSequence }) => eventSequence)).toEqual(Array.from({ length: 45 }, (_, at) => 13 + at));
  expect(sent[0]![0]).toEqual(first);
  await deliverEvidence();
  expect(post).toHaveBeenCalledTimes(3);
});

test.each([
  ["the asked word is always there, at another place each time", 6, ["cup", "Dog", "ant", "bee"]],
  ["and at the first one", 4, ["ant", "bee", "cup", "Dog"]],
])("%s", (_, id, options) => {
  const bindings = ["bee", "cup", "Dog", "dog", "egg", "ant"].map(
    (lexicalChunk, at) => ({ id: at, lexicalChunk, acceptedAnswersJson: "" }) as SceneBinding,
  );
  // Binding 5 is "ant", and its expected index is the id modulo four: 6 gives 2, 4 gives 0. Dog
  // and dog take only one place between them.
  expect(buildRecallOptions({ id, bindingId: 5 } as SceneQuestion, bindings)).toEqual(options);
});

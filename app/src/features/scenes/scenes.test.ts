import type { SceneBinding, SceneCandidate, SceneQuestion } from "@velmo/protocol";
import { beforeEach, expect, test, vi } from "vitest";
import { testBrowser } from "../../core/testBrowser";
import { buildRecallOptions } from "./recallOptions";

testBrowser(() => null);
vi.mock("../../core/calls/scenes");
const calls = await import("../../core/calls/scenes");
const { recommendScene, toSceneCandidates } = await import("./recommend");
beforeEach(() => vi.clearAllMocks());

const word = (wordId: number): SceneCandidate => ({ wordId, intendedSenseKey: "legacy-primary" });

test("a word counts by its number and its sense; one without a number is none", () => {
  const words = [{ wordId: "0" }, { id: 15 }, { wordId: 15, senseKey: " light-2 " }];
  expect(toSceneCandidates(words)).toMatchObject([word(15), { wordId: 15, intendedSenseKey: "light-2" }]);
});

test("ten words go into a story, and the rest waits for the next one behind those that didn't fit", async () => {
  const reply = { matchStatus: "MATCHED" as const, sceneId: 7, sceneVersionId: 7, candidateCount: 9 };
  vi.mocked(calls.askForScene).mockResolvedValue({ ...reply, coveredWords: [], uncoveredWords: [word(3)] });
  const candidates = [1, 2, 3, 4, 5, 6, 1, 2, 7, 8, 9, 10, 11, 12].map(word);
  const { context } = await recommendScene({ bookId: "1", sourceType: "STUDY", candidates });
  expect(vi.mocked(calls.askForScene).mock.calls[0]![0]!.candidates.map(({ wordId }) => wordId)).toEqual([
    1, 2, 3, 4, 5, 6, 7, 8, 9, 10,
  ]);
  expect(context!.remainingCandidates.map(({ wordId }) => wordId)).toEqual([3, 11, 12]);
  await expect(recommendScene({ bookId: "1", sourceType: "STUDY", candidates: [] })).rejects.toThrow("没有可用于");
});

test.each([
  ["the asked word is always there, at another place each time", 6, ["cup", "Dog", "ant", "bee"]],
  ["and at the first one", 4, ["ant", "bee", "cup", "Dog"]],
])("%s", (_, id, options) => {
  const bindings = ["bee", "cup", "Dog", "dog", "egg", "ant"].map(
    (lexicalChunk, at) => ({ id: at, lexicalChunk, acceptedAnswersJson: "" }) as SceneBinding,
  );
  expect(buildRecallOptions({ id, bindingId: 5 } as SceneQuestion, bindings)).toEqual(options);
});

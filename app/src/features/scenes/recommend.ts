/*
 * Gets from a list of words to a story page. Listed words become candidates, `recommendScene` asks
 * the server for a story of at most ten of them, and `openSceneStudy` stores the resulting context
 * before it opens the page, which can fetch it with `readSceneStart`. When nothing matches there
 * is no context, and `describeSceneNoMatch` puts the reason into words.
 */
import type { SceneCandidate, SceneExperiment, SceneRecommendation } from "@velmo/protocol";
import { askForScene } from "../../core/calls/scenes";
import { learnerKey } from "../../core/kept";
import { links } from "../../core/links";
import { Hitch } from "../../platform/hitch";
import { navigateTo, redirectTo } from "../../platform/pages/stack";
import { readStored, writeStored } from "../../platform/storage";

/** Whether the word lists offer a story of their words. */
export const SCENE_STUDY_ENTRY_ENABLED = false as boolean;

export const mostSceneWords = 10;

type Wish = {
  bookId: string;
  sourceType: "STUDY" | "REVIEW";
  candidates: SceneCandidate[];
  learnerStage?: string;
  difficulty?: number;
};
/** What the page needs to begin a story, and the words that are left for the next one. */
export type SceneStartContext = Required<Wish> &
  SceneExperiment & {
    sceneId: number;
    sceneVersionId: number;
    coveredWords: SceneCandidate[];
    uncoveredWords: SceneCandidate[];
    remainingCandidates: SceneCandidate[];
  };

type ListedWord = {
  id?: unknown;
  wordId?: unknown;
  intendedSenseKey?: unknown;
  senseKey?: unknown;
} & Pick<SceneCandidate, "dueFlag" | "reviewLevel">;

export function toSceneCandidates(words: readonly ListedWord[]): SceneCandidate[] {
  // `wordId` falls back to `id`, and `intendedSenseKey` to `senseKey`, only when undefined. An
  // entry with just the id "12" becomes word 12 with the sense "legacy-primary"; ids that are not
  // positive finite numbers are left out.
  return words.flatMap(({ id, wordId = id, senseKey, intendedSenseKey = senseKey, dueFlag, reviewLevel }) => {
    const number = Number(wordId);
    const sense = typeof intendedSenseKey === "string" ? intendedSenseKey.trim() : "";
    if (!Number.isFinite(number) || number <= 0) return [];
    return [{ wordId: number, intendedSenseKey: sense || "legacy-primary", dueFlag, reviewLevel }];
  });
}

/**
 * One word in two senses makes two candidates.
 */
const isSame = (one: SceneCandidate, other: SceneCandidate) =>
  one.wordId === other.wordId && one.intendedSenseKey === other.intendedSenseKey;
export const dedupeSceneCandidates = (candidates: readonly SceneCandidate[]) =>
  candidates.filter((one, at) => candidates.findIndex((other) => isSame(one, other)) === at);

/** A story of the first ten words, if there is one. */
export async function recommendScene({ learnerStage = "JUNIOR_HIGH", difficulty = 2, ...wish }: Wish) {
  const all = dedupeSceneCandidates(wish.candidates);
  const candidates = all.slice(0, mostSceneWords);
  // Checked here so that the server is never asked for a story of no words.
  if (!candidates.length) throw new Hitch("没有可用于场景学习的单词");
  // The default in the parameters covers only a missing difficulty; `|| 2` turns 0 into 2 as well.
  const asked = { ...wish, candidates, learnerStage, difficulty: difficulty || 2 };
  const clientContractVersion = "web-velmo-audio-mental-story-v1";
  const recommendation = await askForScene({ ...asked, clientContractVersion });
  const { sceneId, sceneVersionId, matchStatus, coveredWords, uncoveredWords } = recommendation;
  // Without both ids there is nothing to open, so callers have to expect a result with no
  // `context`.
  if (!sceneId || !sceneVersionId || matchStatus === "NO_MATCH") return { recommendation };
  const { experimentKey, experimentCohort, anonymousAssignmentId } = recommendation;
  // The words left over are those the story doesn't cover and those beyond the tenth. Of 13
  // different candidates with 4 uncovered, 4 + 3 = 7 remain, if the uncovered ones are among the
  // ten sent.
  const context: SceneStartContext = {
    ...asked,
    sceneId,
    sceneVersionId,
    coveredWords,
    uncoveredWords,
    experimentKey,
    experimentCohort,
    anonymousAssignmentId,
    remainingCandidates: dedupeSceneCandidates([...uncoveredWords, ...all.slice(mostSceneWords)]),
  };
  return { recommendation, context };
}

export function describeSceneNoMatch({ noMatchReason, candidateCount }: Partial<SceneRecommendation>) {
  const reasons: Partial<Record<string, string>> = {
    DYNAMIC_COMPOSITION_FAILED: "场景编排失败，请稍后重试",
    SCENE_SERVICE_UNAVAILABLE: "场景服务暂时不可用，请稍后重试",
    MENTAL_STORY_CLIENT_INCOMPATIBLE: "当前 App 版本不支持新版场景学习，请更新后重试",
    INSUFFICIENT_DYNAMIC_CANDIDATES: `当前只有 ${candidateCount ?? 0} 个可用单词，暂时无法编排场景`,
    INSUFFICIENT_EXACT_SENSE_COVERAGE: "这些单词的义项信息还不完整，暂时无法编排场景",
    FEATURE_DISABLED: "场景学习暂未开启",
    EXPERIMENT_CONTROL: "当前账号暂未开放场景学习",
  };
  // A reason that is missing or not listed gets the general message.
  return reasons[noMatchReason ?? ""] ?? "这些单词暂时无法编排场景";
}

/**
 * A function, so that the key is worked out anew at each read and write.
 */
const startKey = () => learnerKey("sceneVocabulary.pendingStart.v1");
export const readSceneStart = () => readStored<SceneStartContext>(startKey());

export async function openSceneStudy(context: SceneStartContext, { replace = false } = {}) {
  // Written before the navigation, so that the context is there when the new page looks for it.
  writeStored(startKey(), context);
  const address = links.scene({ sceneId: context.sceneId, versionId: context.sceneVersionId });
  await (replace ? redirectTo(address) : navigateTo(address));
}

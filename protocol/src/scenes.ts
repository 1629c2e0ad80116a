import { Type } from "typebox";
import { reply, text, type Call } from "./call.ts";

export type SceneStage = "PREVIEW" | "EXPLORING" | "CHECKPOINT" | "RECONSTRUCTING" | "TRANSFERRING" | "COMPLETED";

export type SceneStep = {
  id: number;
  /** The same as the `beatKey` of its beat and the `frameKey` of its frame. */
  stepKey: string;
  title: string;
  narrationEn: string;
  narrationCn: string;
  imageUrl?: string;
  /** What a question shows of the step. */
  fallbackDescription: string;
};
/** A word at its step. */
export type SceneBinding = {
  id: number;
  stepId: number;
  wordId: number;
  lexicalChunk: string;
  senseKey: string;
  senseText: string;
  exampleEn: string;
  exampleCn: string;
  /** JSON list; the first is the main one. */
  acceptedAnswersJson: string;
};
export type SceneQuestionType = "RECALL" | "RECONSTRUCTION" | "TRANSFER";
export type SceneQuestion = {
  id: number;
  stepId: number;
  bindingId: number;
  questionType: SceneQuestionType;
  questionOrder: number;
  promptEn: string;
  promptCn: string;
  /** JSON list of `PromptLadderStep`, from the weakest hint to the answer itself. */
  promptLadderJson: string;
  /** JSON of an `AnswerContract`. */
  answerContractJson: string;
};
export type PromptLadderStep = {
  level: "EVENT" | "SCENE" | "SEMANTIC" | "FORM" | "RECOGNITION" | "REVEAL";
  text: string;
};
export type AnswerContract = { answer: string; acceptedAnswers: string[]; validOrders?: string[][] };

/** The choice that unlocks what comes next. */
export type SceneInteraction = {
  promptCn: string;
  options: string[];
  acceptedAnswers: string[];
  consequenceCn: string;
};
export type MissionBeat = {
  beatKey: string;
  order: number;
  chapter: number;
  location: string;
  cause: string;
  interaction?: SceneInteraction;
};
export type SceneMission = {
  schemaVersion: "mission-story-v4";
  experienceMode: "AUDIO_MENTAL_STORY" | "GUIDED_BEGINNER" | "MISSION";
  compositionMode: "SEMANTIC_SCENE" | "MISSION_ROUTE" | "MEMORY_PALACE";
  titleCn: string;
  goalCn: string;
  goalEn: string;
  stakesCn: string;
  stakesEn: string;
  chapterCount: number;
  beats: MissionBeat[];
  assignments: { wordId: number; beatKey: string; headword: string; role: string }[];
};

/** One picture of a story that is heard with closed eyes. */
export type MentalStoryFrame = {
  frameKey: string;
  order: number;
  title: string;
  location: string;
  /** Where in the picture the word sits. */
  spatialAnchor: string;
  visualizationCueCn: string;
  transitionCn: string;
  narrationCn: string;
  narrationEn: string;
  targetActionCn: string;
  targetWordIds: number[];
  imageUrl?: string;
};
export type MentalStory = {
  experienceVersion: "audio-mental-story-v1";
  frames: MentalStoryFrame[];
  /** Keys of the frames as they are heard. */
  continuousPlaybackOrder: string[];
};

export type ScenePreview = {
  /** `summary` is the story's title. */
  version: { id: number; summary: string };
  steps: SceneStep[];
  bindings: SceneBinding[];
  questions: SceneQuestion[];
  mission?: SceneMission;
  mentalStory?: MentalStory;
};

/** Handed back when the scene is begun. */
export type SceneExperiment = { experimentKey?: string; experimentCohort?: string; anonymousAssignmentId?: string };
export type SceneRecommendation = SceneExperiment & {
  /** "NO_MATCH" when there is no story for these words; then there are no ids either. */
  matchStatus: "MATCHED" | "NO_MATCH";
  noMatchReason?:
    "INSUFFICIENT_DYNAMIC_CANDIDATES" | "INSUFFICIENT_EXACT_SENSE_COVERAGE" | "DYNAMIC_COMPOSITION_FAILED";
  sceneId?: number;
  sceneVersionId?: number;
  candidateCount: number;
  coveredWords: SceneCandidate[];
  uncoveredWords: SceneCandidate[];
};

/** One for life: whatever a phone has kept for another is of no use. */
export type SceneSession = { id: number; sessionKey: string; stage: SceneStage };
export type SceneResume = {
  /** The highest `eventSequence` that the server has. */
  confirmedCursor: number;
  confirmedStage: SceneStage;
  currentStepId?: number;
  /** "RECALL:5", "RECONSTRUCTION:6", "TRANSFER:7" */
  satisfiedRequirementKeys: string[];
  /** Such a key, or "READY_TO_COMPLETE"; only once the questions have begun. */
  firstUnfinishedRequirement?: string;
  /** 1 when it may be completed. */
  pendingCompletion: 0 | 1;
};
export type SceneCompletion = {
  summary: Record<
    "unpromptedRecallWordIds" | "promptedRecallWordIds" | "transferWordIds" | "reviewNeededWordIds",
    number[]
  >;
};

export type HighlightPair = { en: string; zh: string };
/** English with its Chinese, and the words of the scene that stand out in both. */
type SceneText = { en: string; zh: string; highlights: string[]; highlightPairs: HighlightPair[] };
export type PhotoSceneObject = {
  word: string;
  trans: string;
  us: string;
  uk: string;
  /** Where it is, in fractions of the photo. */
  x: number;
  y: number;
  width: number;
  height: number;
  /** "food", "place", "other" */
  colorKey: string;
};
export type PhotoSceneBlock = "objects" | "passage" | "dialogue";
/** What a photo is worth in English. */
export type PhotoScene = {
  schemaVersion: 3 | 1;
  /** "legacy": it knows one word, and perhaps what was said of the photo. */
  recordType: "scene" | "legacy";
  /** Until it is saved. */
  draftId?: string;
  savedId?: number;
  imageWidth: number;
  imageHeight: number;
  sceneTitle: string;
  /** "PARTIAL" when a block is missing; then it can be asked for again. "ERROR" when there is nothing. */
  status: "COMPLETE" | "PARTIAL" | "ERROR";
  objects: PhotoSceneObject[];
  passage: SceneText | null;
  dialogues: (SceneText & { speaker: string })[];
  retryableBlocks: PhotoSceneBlock[];
};
/** What was kept of a photo when it got one word alone. */
export type LegacyPhotoDetail = Partial<Record<"word" | "trans" | "us" | "uk" | "desc" | "descTrans", string>>;
export type PhotoSceneHistoryItem = {
  id: number;
  /** A small picture of the photo, in itself. The whole one comes with a call of its own, to its owner alone. */
  pic: string;
  /** 3 for scenes; everything below is one word. */
  schemaVersion?: number | string;
  /** The record, or its JSON. */
  detail: PhotoScene | LegacyPhotoDetail | string;
};
export type PhotoSceneHistoryGroup = { dateTag: string; images: PhotoSceneHistoryItem[] };

const most = 10;
const mostEvents = 20;
const oneOf = <Name extends string>(...names: Name[]) =>
  Type.Unsafe<Name>(Type.Union(names.map((name) => Type.Literal(name))));
const number = Type.Integer({ minimum: 1, maximum: 2_147_483_647 });
const Candidate = Type.Object({
  wordId: number,
  intendedSenseKey: text(100),
  dueFlag: Type.Optional(Type.Union([Type.Number(), Type.Boolean(), text(20), Type.Null()])),
  reviewLevel: Type.Optional(Type.Union([Type.Number(), text(20), Type.Null()])),
});
/** A word that a story may be made of. */
export type SceneCandidate = Type.Static<typeof Candidate>;
const candidates = Type.Array(Candidate, { maxItems: most });
const ofBook = { bookId: text(80), sourceType: oneOf("STUDY", "REVIEW") };
const completion = Type.Object({ completionKey: text(100) });

/** Something that a learner did in a scene, and what it shows of her. */
const Event = Type.Object({
  sceneVersionId: number,
  stepId: Type.Optional(number),
  /** For answers. */
  questionId: Type.Optional(number),
  wordId: Type.Optional(number),
  eventType: oneOf(
    "STEP_COMPLETED",
    "ANSWER_SUBMITTED",
    "MENTAL_STORY_WATCHTHROUGH",
    "MENTAL_FRAME_REPLAY",
    "MEDIA_AUDIO_FALLBACK",
  ),
  evidenceType: oneOf("EXPOSURE", "UNPROMPTED_RECALL", "PROMPTED_RECALL", "REVEAL", "RECONSTRUCTION", "TRANSFER"),
  /** "NONE", or the level of the hint that she had. */
  promptLevel: Type.Optional(text(20)),
  revealedFlag: Type.Optional(Type.Union([Type.Literal(0), Type.Literal(1)])),
  durationMillis: Type.Integer({ minimum: 0, maximum: 2_147_483_647 }),
  /** JSON of {answer}, or of {submittedOrder, attemptNo}. */
  answerPayloadJson: Type.Optional(text(4000)),
  /** Stays the same however often it is sent. */
  clientEventId: Type.String({ minLength: 1, maxLength: 100 }),
  eventSequence: number,
  eventTime: text(40),
});
export type SceneEvent = Type.Static<typeof Event>;

const draft = { draftId: Type.String({ minLength: 1, maxLength: 40 }) };

/** `:id` stands for the scene's version, or for the session. */
export const scenesCalls = {
  /** Makes a story of some words. */
  "/kq/scene-vocabulary/recommend": {
    who: "learner",
    body: Type.Object({
      ...ofBook,
      learnerStage: text(40),
      difficulty: Type.Integer({ minimum: 0, maximum: 10 }),
      clientContractVersion: text(100),
      candidates: Type.Array(Candidate, { minItems: 1, maxItems: most }),
    }),
    reply: reply<SceneRecommendation>(),
  },
  "/kq/scene-vocabulary/preview/:id": {
    method: "GET",
    who: "learner",
    body: Type.Object({}),
    reply: reply<ScenePreview>(),
  },
  /** Begins a scene, or finds the session that has begun. */
  "/kq/scene-vocabulary/session/start": {
    who: "learner",
    body: Type.Object({
      ...ofBook,
      sceneId: number,
      sceneVersionId: number,
      candidates,
      coveredWords: candidates,
      uncoveredWords: candidates,
      experimentKey: Type.Optional(text(100)),
      experimentCohort: Type.Optional(text(100)),
      anonymousAssignmentId: Type.Optional(text(100)),
    }),
    reply: reply<SceneSession>(),
  },
  "/kq/scene-vocabulary/session/:id/resume": {
    method: "GET",
    who: "learner",
    body: Type.Object({}),
    reply: reply<SceneResume>(),
  },
  "/kq/scene-vocabulary/session/:id/events": {
    who: "learner",
    body: Type.Object({ events: Type.Array(Event, { minItems: 1, maxItems: mostEvents }) }),
    reply: reply<{ confirmedCursor: number }>(),
  },
  /** Answers with the stage that holds now: a phone that lags behind is told where she is. */
  "/kq/scene-vocabulary/session/:id/transition": {
    who: "learner",
    body: Type.Object({
      nextStage: oneOf("PREVIEW", "EXPLORING", "CHECKPOINT", "RECONSTRUCTING", "TRANSFERRING", "COMPLETED"),
      currentStepId: Type.Optional(number),
      cursor: Type.Integer({ minimum: 0 }),
    }),
    reply: reply<{ stage: SceneStage }>(),
  },
  "/kq/scene-vocabulary/session/:id/complete": { who: "learner", body: completion, reply: reply<SceneCompletion>() },
  "/kq/scene-vocabulary/session/:id/retry": { who: "learner", body: completion, reply: reply<SceneCompletion>() },

  "/kq/seed/image/word/list/v2": {
    who: "learner",
    body: Type.Object({}),
    reply: reply<{ images: PhotoSceneHistoryGroup[] }>(),
  },
  /** The photo as base64, with or without "data:" in front. */
  "/kq/seed/image/word/scene/analyze": {
    who: "learner",
    body: Type.Object({ image: Type.String({ minLength: 1, maxLength: 7_900_000 }) }),
    reply: reply<PhotoScene>(),
    mostBytes: 8_000_000,
  },
  /** Makes one part anew. */
  "/kq/seed/image/word/scene/retry": {
    who: "learner",
    body: Type.Object({ ...draft, retryBlock: oneOf("objects", "passage", "dialogue") }),
    reply: reply<PhotoScene>(),
  },
  "/kq/seed/image/word/scene/save": { who: "learner", body: Type.Object(draft), reply: reply<{ id: number }>() },
  "/kq/seed/image/word/scene/discard": { who: "learner", body: Type.Object(draft), reply: reply<null>() },
  /** The whole photo of a saved scene, as a "data:" address. */
  "/kq/seed/image/word/photo": {
    who: "learner",
    body: Type.Object({ id: number }),
    reply: reply<{ pic: string }>(),
  },
  "/kq/seed/image/word/remove": { who: "learner", body: Type.Object({ id: number }), reply: reply<null>() },
} as const satisfies Record<string, Call>;

import { Type } from "typebox";
import { reply, RequestId, text, type Call } from "./call.ts";
import { sentenceChange, type ReadingLine } from "./reading.ts";

/**
 * How a story is played. Pages that don't know a kind say so; `gameplaySupported` and `upgradeMessage` let the server
 * say it of one that has changed.
 */
export type ThemeKind = { gameplayType: string; gameplaySupported?: boolean; upgradeMessage?: string };

export type ThemeCaseCard = {
  caseUid: string;
  coverUrl: string;
  titleZh: string;
  titleEn: string;
  episodeCount: number;
};
export type ThemeSeries = ThemeKind & {
  titleZh: string;
  titleEn: string;
  summaryZh: string;
  summaryEn: string;
  bannerUrl: string;
  squareCoverUrl: string;
  favoriteFlag: number;
  cases: ThemeCaseCard[];
};

export type ThemeEpisodeCard = {
  episodeUid: string;
  episodeNo: number;
  /** Of the sealed ending they say no more than that it is the ending. */
  titleZh: string;
  titleEn: string;
  coverUrl: string;
  progressPercent: number;
};
export type ThemeCase = ThemeKind & {
  titleZh: string;
  titleEn: string;
  summaryZh: string;
  summaryEn: string;
  coverUrl: string;
  favoriteFlag: number;
  episodes: ThemeEpisodeCard[];
};

export type ThemeLevel = "EASY" | "FIT" | "CHALLENGE";
/** One episode at one level. A sentence's id ends in "-a" and a number, which is the same at all levels. */
export type ThemeEpisode = {
  theme: ThemeKind & { caseUid: string; titleZh: string };
  episodeUid: string;
  levelCode: ThemeLevel;
  article: { titleEn: string; titleZh: string; cover: string; bodyVersion: string };
  paragraphs: { paragraphUid: string; imageUrl: string; imageText: string; sentences: ReadingLine[] }[];
  /** Where she stopped, at whatever level. */
  progress: { lastSentenceUid: string; progressPercent: number };
};

export type ThemeOption = { id: string; label: string };
/** A place in the story; it is found at every level. */
export type ThemePlace = { episodeUid: string; sentenceAnchor: string };
export type ThemeTaskType =
  "SINGLE_CHOICE" | "ORDERING" | "MATCHING" | "MULTI_SELECT" | "EVIDENCE_SELECT" | "OBSERVATION";

/** Something to find out. A locked one keeps its question to itself. */
export type ThemeChallenge = {
  id: string;
  episodeUid: string;
  taskType: ThemeTaskType;
  goal: string;
  prompt: string;
  promptEn: string;
  options: ThemeOption[];
  /** Of a matching task: each belongs to one of the options. */
  leftOptions?: ThemeOption[];
  completed: boolean;
  locked: boolean;
  /** What she has found out; "" before. */
  feedback: string;
  hintCount: number;
  hintTotal: number;
  hintsShown: string[];
  /** Who has tried in vain is offered the answer as a last hint. */
  offersAnswer: boolean;
  evidenceAnchors: ThemePlace[];
};
export type ThemeRecord = ThemePlace & { id: string; title: string; description: string };
export type ThemeRewards = { stars: number; bestStars: number; badges: ThemeOption[] };

/** One question of the last page; `key` names its answer. */
export type ThemeField = {
  key: string;
  label: string;
  type: ThemeTaskType;
  /** `note` tells more about it, `coverUrl` shows it. */
  options: (ThemeOption & { note?: string; coverUrl?: string })[];
};

/** How far she has come with a case, or with one episode of it. */
export type ThemeGameplay = ThemeKind & {
  /** Changes with the questions. */
  version: string;
  /** All tasks are solved: the last question is open. */
  ready: boolean;
  endingUnlocked: boolean;
  completedCount: number;
  totalCount: number;
  challenges: ThemeChallenge[];
  clues: ThemeRecord[];
  rewards: ThemeRewards;
  /** Of the last question; none before it is open. */
  culprits: (ThemeOption & { coverUrl: string })[];
  motives: ThemeOption[];
  /** The last page of a story that is no detective case; none before it is open. */
  finalTask?: { titleZh: string; fields: ThemeField[] };
};
export type ThemeVerdict = { correct: boolean; message: string; gameplay: ThemeGameplay };

export type ThemeReport = ThemeKind & {
  correct: boolean;
  revealed: boolean;
  caseTitle: string;
  message: string;
  rewards: ThemeRewards;
  cluesFound: number;
  hintsUsed: number;
  score: number;
  /** Only for who has solved the case or asked for the explanation. */
  solution?: {
    /** Of a detective case: who, why and how. */
    culprit?: string;
    motive?: string;
    method?: string;
    /** Of all other stories: what is right, by what was asked. */
    answers?: Record<string, string | string[]>;
    /** Who or what it was. */
    pictureUrl: string;
    explanation: string;
    clues: ThemeRecord[];
  };
};

const uid = Type.String({ minLength: 1, maxLength: 100 });
const flag = Type.Integer({ minimum: 0, maximum: 1 });
const levelCode = Type.Union([Type.Literal("EASY"), Type.Literal("FIT"), Type.Literal("CHALLENGE")]);
const analyticsTaskId = Type.Optional(text(100));
const answersJson = text(5000);

/** The last question, or with `reveal` the wish for its explanation. */
const finalAnswer = {
  who: "learner",
  body: Type.Object({
    caseUid: uid,
    reveal: Type.Boolean(),
    /** JSON object: {culpritUid, motiveUid, evidenceUids}, of other stories the answers by the keys of their fields. */
    answersJson,
    gameplayVersion: text(100),
    analyticsTaskId,
    requestUid: RequestId,
  }),
  reply: reply<{ attemptUid: string }>(),
} as const;
const finalReport = {
  who: "learner",
  body: Type.Object({ caseUid: uid, attemptUid: text(100) }),
  reply: reply<ThemeReport>(),
} as const;

export const storiesCalls = {
  "/kq/seed/theme-story/series/detail": {
    who: "learner",
    body: Type.Object({ seriesUid: uid }),
    reply: reply<ThemeSeries>(),
  },
  "/kq/seed/theme-story/case/detail": {
    who: "learner",
    body: Type.Object({ caseUid: uid }),
    reply: reply<ThemeCase>(),
  },
  /** Without a level it comes at the middle one. */
  "/kq/seed/theme-story/episode/learning": {
    who: "learner",
    body: Type.Object({ episodeUid: uid, levelCode: Type.Optional(levelCode) }),
    reply: reply<ThemeEpisode>(),
  },
  "/kq/seed/theme-story/gameplay": {
    who: "learner",
    body: Type.Object({ caseUid: uid, episodeUid: Type.Optional(text(100)) }),
    reply: reply<ThemeGameplay>(),
  },
  /** An answer, or a wish for a hint. */
  "/kq/seed/theme-story/interaction/submit": {
    who: "learner",
    body: Type.Object({
      caseUid: uid,
      episodeUid: uid,
      interactionUid: uid,
      gameplayVersion: text(100),
      /** Of a single choice. */
      optionId: Type.Optional(text(100)),
      /** Of all others: JSON object with the list or map as `value`. */
      answersJson: Type.Optional(answersJson),
      hintRequested: Type.Boolean(),
      analyticsTaskId,
      requestUid: RequestId,
    }),
    reply: reply<ThemeVerdict>(),
  },
  /** Of a detective case. */
  "/kq/seed/theme-story/deduction/submit": finalAnswer,
  "/kq/seed/theme-story/deduction/report": finalReport,
  /** Of all other stories. */
  "/kq/seed/theme-story/final-task/submit": finalAnswer,
  "/kq/seed/theme-story/report": finalReport,
  "/kq/seed/theme-story/favorite/update": {
    who: "learner",
    body: Type.Object({
      targetType: Type.Union([Type.Literal("SERIES"), Type.Literal("CASE")]),
      targetUid: uid,
      favoriteFlag: flag,
    }),
    reply: reply<{ favoriteFlag: number }>(),
  },
  /** The percentage never falls, the last sentence is the newest. */
  "/kq/seed/theme-story/progress/update": {
    who: "learner",
    body: Type.Object({
      episodeUid: uid,
      levelCode,
      sentenceUid: text(100),
      progressPercent: Type.Integer({ minimum: 0, maximum: 100 }),
      activeSeconds: Type.Integer({ minimum: 0, maximum: 60 }),
      completedFlag: flag,
      analyticsTaskId,
    }),
    reply: reply<{ analyticsTaskCompleted: boolean }>(),
  },
  "/kq/seed/theme-story/sentence/relation/update": {
    who: "learner",
    body: Type.Object({ episodeUid: uid, levelCode, sentenceUid: uid, ...sentenceChange }),
    reply: reply<{ favoriteFlag: number }>(),
  },
} as const satisfies Record<string, Call>;

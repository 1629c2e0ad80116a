import { Type } from "typebox";
import { Page, reply, RequestId, text, type Call } from "./call.ts";
import type { Line } from "./records.ts";

/** An article in a list. How hard it is stands as a range around our own estimate; nobody has measured it officially. */
export type ArticleCard = {
  contentType: "READING";
  articleUid: string;
  /** Rises when the text is changed. */
  bodyVersion: number;
  categoryUid: string;
  titleEn: string;
  titleZh: string;
  summaryEn: string;
  summaryZh: string;
  coverUrl: string;
  updateTime: string;
  lexileOfficial: false;
  lexileMin: number;
  lexileMax: number;
  estimatedReadSeconds: number;
  wordCount: number;
  analyticsFeatureCode: "CURRENT_ARTICLE";
  progressPercent: number;
  favoriteFlag: number;
};

/** Where something stands in a line, in UTF-16 units, `end` exclusive. */
export type TextSpan = { start: number; end: number; text: string };
/** A fixed phrase, a key word or a name of a line, with what it means there. `id` is its dictionary word, 0 without one. */
export type ExplainedText = { id: number; lemma: string; meaningZh: string; spans: TextSpan[] };

/** A line of a text that is read: of an article, a chapter or a story. */
export type ReadingLine = Line & {
  /** Stays the same as long as the sentence does. */
  sentenceUid: string;
  fixedPhrases: ExplainedText[];
  keyWords: ExplainedText[];
  names: ExplainedText[];
  /** Who says what stands between its speech marks, by the names of the server's cast. */
  quoted?: string;
  favoriteFlag: number;
  /** JSON text of her last reading aloud, or "". */
  scoreInfo: string;
};

export type ArticleDetail = {
  article: ArticleCard;
  paragraphs: { paragraphUid: string; sentences: ReadingLine[] }[];
  /** The same story, easier or harder. */
  otherVersions: ArticleCard[];
  /** Where she stopped. */
  progress: { lastSentenceUid: string };
};

export type ReadingQuestion = {
  questionUid: string;
  stemEn: string;
  stemZh: string;
  options: string[];
  analyticsFeatureCode: "CURRENT_ARTICLE";
};
export type ReadingVerdict = { correct: boolean; correctAnswer: string; explanationZh: string };

export type ClozeExercise = {
  available: boolean;
  exerciseUid: string;
  exerciseVersion: number;
  definitionHash: string;
  analyticsFeatureCode: "CURRENT_ARTICLE";
  segments: ({ text: string; blankId?: undefined } | { blankId: string; text?: undefined })[];
  options: { id: string; text: string }[];
};
export type JudgedBlank = { blankId: string; correct: boolean; answer: string; explanationZh: string };
export type ClozeResult = { correctCount: number; blankCount: number; blanks: JudgedBlank[]; originalText: string };

export type ReadingReport = {
  /** She has read it, or answered something about it. */
  isBegun: boolean;
  accuracyPercent: number;
  activeSeconds: number;
  maxScrollPercent: number;
  correctCount: number;
  questionCount: number;
  favoriteSentenceCount: number;
  /** None while she has not done it. */
  cloze?: { accuracyPercent: number; blanks: JudgedBlank[] };
  article: ArticleCard;
  analyticsFeatureCode: "CURRENT_ARTICLE";
};

/** What a reader is offered: texts within her range, below it, or a little above it. */
export type ReadingRange = {
  official: false;
  recommendedLexileMin: number;
  recommendedLexileMax: number;
};

const articleUid = Type.String({ minLength: 1, maxLength: 100 });
/** Pages keep it in their address. A text is always sent as it is now, so an old one does no harm. */
const bodyVersion = Type.Optional(Type.Integer({ minimum: 0, maximum: 1_000_000 }));
const flag = Type.Integer({ minimum: 0, maximum: 1 });
const analyticsTaskId = Type.Optional(text(100));
const article = { articleUid, bodyVersion };
const rangeEnd = Type.Integer({ minimum: 0, maximum: 2000 });

/** What a learner did with a sentence: she keeps it or lets it go, or she has read it aloud. */
export const sentenceChange = {
  favoriteFlag: Type.Optional(flag),
  actionType: Type.Optional(Type.Literal("practice")),
  score: Type.Optional(Type.Integer({ minimum: 0, maximum: 100 })),
  scoreInfo: Type.Optional(text(200_000)),
  ossUrl: Type.Optional(text(1000)),
  stUrl: Type.Optional(text(1000)),
  analyticsTaskId,
};

export const readingCalls = {
  "/kq/seed/reading/article/list": {
    who: "learner",
    body: Type.Object({
      ...Page,
      categoryUid: text(100),
      difficultyMode: Type.Optional(
        Type.Union([Type.Literal("EASY"), Type.Literal("FIT"), Type.Literal("CHALLENGE"), Type.Literal("ALL")]),
      ),
    }),
    reply: reply<{ list: ArticleCard[]; pageNum: number; pageSize: number; pages: number; total: number }>(),
  },
  "/kq/seed/reading/article/detail": { who: "learner", body: Type.Object(article), reply: reply<ArticleDetail>() },
  "/kq/seed/reading/favorite/update": {
    who: "learner",
    body: Type.Object({ targetType: Type.Literal("ARTICLE"), targetUid: articleUid, favoriteFlag: flag }),
    reply: reply<{ favoriteFlag: number }>(),
  },
  /** Percent and completion never fall, seconds are added, the last sentence is the newest. */
  "/kq/seed/reading/progress/update": {
    who: "learner",
    body: Type.Object({
      ...article,
      sentenceUid: text(100),
      maxScrollPercent: Type.Integer({ minimum: 0, maximum: 100 }),
      activeSeconds: Type.Integer({ minimum: 0, maximum: 60 }),
      completedFlag: flag,
      analyticsTaskId,
    }),
    reply: reply<{ analyticsTaskCompleted: boolean }>(),
  },
  "/kq/seed/reading/sentence/relation/update": {
    who: "learner",
    body: Type.Object({ ...article, sentenceUid: text(100), ...sentenceChange }),
    reply: reply<{ favoriteFlag: number }>(),
  },
  "/kq/seed/reading/question/list": { who: "learner", body: Type.Object(article), reply: reply<ReadingQuestion[]>() },
  /** The newest answer to a question counts, so a repeat counts once. */
  "/kq/seed/reading/question/submit": {
    who: "learner",
    body: Type.Object({ ...article, questionUid: text(100), userAnswer: text(500), analyticsTaskId }),
    reply: reply<ReadingVerdict>(),
  },
  "/kq/seed/reading/cloze/detail": { who: "learner", body: Type.Object(article), reply: reply<ClozeExercise>() },
  "/kq/seed/reading/cloze/submit": {
    who: "learner",
    body: Type.Object({
      ...article,
      exerciseUid: text(100),
      exerciseVersion: Type.Integer(),
      definitionHash: text(100),
      requestUid: RequestId,
      /** JSON object: the option's id by the blank's. */
      userAnswer: text(5000),
      analyticsTaskId,
    }),
    reply: reply<ClozeResult>(),
  },
  "/kq/seed/reading/report": { who: "learner", body: Type.Object(article), reply: reply<ReadingReport>() },
  /** Reads the range, or saves another one and answers with it. */
  "/kq/seed/reading/lexile/profile": {
    who: "anybody",
    body: Type.Object({
      actionType: Type.Optional(Type.Literal("SAVE_RANGE")),
      lexileMin: Type.Optional(rangeEnd),
      lexileMax: Type.Optional(rangeEnd),
    }),
    reply: reply<ReadingRange>(),
  },
} as const satisfies Record<string, Call>;

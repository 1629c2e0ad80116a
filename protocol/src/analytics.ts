import { Type, type Static } from "typebox";
import { Nothing, reply, text, type Call } from "./call.ts";

/** What a page or a task is for, in the words of the usage report. */
export const featureCodes = [
  "APP_NAVIGATION",
  "ONBOARDING",
  "ACCOUNT_SETTINGS",
  "VIDEO_STUDY",
  "SENTENCE_STUDY",
  "WORD_STUDY",
  "PHONETIC_STUDY",
  "INTEGRATED_PRACTICE",
  "WORD_GAME",
  "MY_SENTENCE_BOOK",
  "MY_WORD_BOOK",
  "LETTER_STUDY",
  "SOCRATIC_STUDY",
  "UNIT_STUDY",
  "REVIEW",
  "PORTABLE_LISTENING",
  "SCENE_ENGLISH",
  "SHADOWING",
  "LISTENING_PRACTICE",
  "MEDIA_SEARCH",
  "FAVORITES",
  "GRADED_READING",
  "THEME_STORY",
  "STUDY_GROUP",
  "WORD_SEARCH",
  "CURRENT_ARTICLE",
] as const;
export type FeatureCode = (typeof featureCodes)[number];

export const eventNames = [
  "task_start",
  "task_resume",
  "task_complete",
  "learning_progress",
  "module_usage",
  "operation_failed",
  "favorite_changed",
  "feature_ready",
  "feature_click",
  "plan_saved",
  "result_view",
] as const;
export type EventName = (typeof eventNames)[number];

const Moment = Type.Integer({ minimum: 0 });

/** What an event may say beside its name and feature. */
export const eventFields = {
  taskId: Type.Optional(text(100)),
  parentTaskId: Type.Optional(text(100)),
  contentId: Type.Optional(text(200)),
  contentVersion: Type.Optional(text(100)),
  learningMode: Type.Optional(text(40)),
  result: Type.Optional(text(100)),
  errorCode: Type.Optional(text(100)),
  segmentStart: Type.Optional(Moment),
  segmentEnd: Type.Optional(Moment),
  sequence: Type.Optional(Type.Integer({ minimum: 0 })),
  evidence: Type.Optional(text(40)),
  progress: Type.Optional(Type.Number()),
  context: Type.Optional(text(500)),
  /** From the address of the page on which a task began: the book that is practised, the study group that led there. */
  practiceBookId: Type.Optional(text(100)),
  analyticsGroupId: Type.Optional(text(100)),
};
const EventFields = Type.Object(eventFields);
export type EventFields = Static<typeof EventFields>;

export type AnalyticsEvent = EventFields & {
  eventId: string;
  schemaVersion: 1;
  eventName: EventName;
  featureCode: FeatureCode;
  /** Milliseconds since 1970. */
  eventTime: number;
  appId: string;
  build: string;
  platform: string;
  /** Whose it is; absent for a visitor's. */
  userNo?: string;
};

/** An event that gets one of these is refused for good. "ACCEPTED" settles it too; after anything else it is sent again. */
export const refusals = [
  "EVENT_SIZE",
  "UNKNOWN_FIELD",
  "INVALID_NUMBER",
  "INVALID_FIELD",
  "SCHEMA_VERSION",
  "APP_MISMATCH",
  "UNKNOWN_FEATURE",
  "UNKNOWN_EVENT",
  "MISSING_FIELD",
  "EVENT_ID",
  "TASK_REQUIRED",
  "EVENT_TIME",
  "SEGMENT_RANGE",
  "SEGMENT_REQUIRED",
  "SEGMENT_ID",
  "NEGATIVE_NUMBER",
  "PROGRESS_RANGE",
  "EVENT_CONFLICT",
] as const;
export type EventStatus = "ACCEPTED" | "OTHER_OWNER" | (typeof refusals)[number];

/** Each event is judged by itself, so that a damaged one holds up no other; here it only needs the id by which it is answered. */
const Batch = Type.Object({
  events: Type.Array(Type.Object({ eventId: Type.String({ minLength: 1, maxLength: 100 }) }), { maxItems: 50 }),
});
export type BatchAnswer = { results: { eventId: string; status: EventStatus }[] };

/** How long a feature was in front, and how long the learner was at it. */
export type FeatureUsage = { featureCode: FeatureCode; frontMillis: number; usedMillis: number };

export const analyticsCalls = {
  /** A mistake of the app's own, for whoever runs the server: neither what a learner wrote nor who she is. */
  "/kq/analytics/mistake": {
    who: "anybody",
    body: Type.Object({
      message: text(300),
      /** Where in the code, the innermost first. */
      at: text(1000),
      page: text(200),
      build: text(40),
    }),
    reply: reply<null>(),
  },
  "/kq/analytics/batch": { who: "learner", body: Batch, reply: reply<BatchAnswer>() },
  /** A visitor's; her window's token stands in the header X-Analytics-Token. */
  "/kq/analytics/anonymous/batch": { who: "visitor", body: Batch, reply: reply<BatchAnswer>() },
  "/kq/analytics/anonymous/session": {
    who: "visitor",
    body: Nothing,
    reply: reply<{ anonymousId: string; token: string; ttlMillis: number }>(),
  },
  "/kq/analytics/identity/me": { who: "learner", body: Nothing, reply: reply<{ userNo: string }>() },
  /** Gives the window of X-Analytics-Token to the learner who has signed in. */
  "/kq/analytics/identity/link": { who: "learner", body: Type.Object({ userNo: text(40) }), reply: reply<null>() },
  /** A day, yyyy-mm-dd. `userNo` as for the month of check-ins. */
  "/kq/analytics/usage": {
    who: "learner",
    body: Type.Object({
      day: Type.String({ pattern: "^[0-9]{4}-[0-9]{2}-[0-9]{2}$" }),
      userNo: Type.Optional(text(40)),
    }),
    reply: reply<{ list: FeatureUsage[] }>(),
  },
} as const satisfies Record<string, Call>;

import { Type } from "typebox";
import { BookId, DateTag, Id, Ids, Nothing, Page, RequestId, reply, text, type Call } from "./call.ts";
import type { BookIndex, WordFamiliarity, WordRow } from "./records.ts";

/** `flag`: 1 answered right that day, -1 wrong; the last answer counts. */
export type CheckInWord = { id: number; word: string; flag: 1 | -1 };

/** `dateTag` is the date as eight digits. */
export type CheckInDay = {
  /** Monday is 0 in a week; in a month it counts the days from 0. */
  dayIdx: number;
  /** Monday is 1. */
  weekIdx: number;
  dateTag: string;
  /** The day to open on. */
  current: boolean;
  studyFlag: boolean;
  reviewFlag: boolean;
  studyWords: CheckInWord[];
  reviewWords: CheckInWord[];
};
/** `preWeek` and `nextWeek` are the tags to ask for. */
export type CheckInWeek = { list: CheckInDay[]; preWeek: string; nextWeek: string };
export type CheckInMonth = {
  list: CheckInDay[];
  /** Days and words of this month, then of all time. */
  monthDakaCount: number;
  monthWordIds: number[];
  allDakaCount: number;
  allWordIdsCount: number;
  preMonth: string;
  nextMonth: string;
};

/** A day of the review plan. Days with a `dateTag` lie behind the learner and carry their words. */
export type PlanDay = {
  current: boolean;
  dateTag: string;
  /** What stands over the day, such as "3月2日". */
  day: string;
  study: number;
  studied: number;
  review: number;
  reviewed: number;
  studyList: number[];
  reviewList: number[];
};
export type ReviewCalendar = {
  list: PlanDay[];
  studiedDays: number;
  needStudyDays: number;
  studiedWordIds: number[];
  unstudyWordIds: number[];
  /** No more reviews, or marked as 很熟; `shuxiWordIds` are the marked ones among them. */
  finishWordIds: number[];
  shuxiWordIds: number[];
};

export type UnitProgress = {
  unitId: number;
  unitName: string;
  studied: number;
  wrong: number;
  master: number;
  total: number;
};
export type UnitWordGroup = {
  unitName: string;
  words: { wordId: number; studyType: WordFamiliarity; repetition: number; studyFlag: number }[];
  /** The day, when some of the unit's words are in today's plan; else "". */
  dateTag: string;
  /** Chosen from the start. */
  current: boolean;
};

const listBody = { ...Page, bookId: Type.Optional(BookId), curBook: Type.Optional(Type.Boolean()) };

export const studyCalls = {
  /**
   * One answered word. Star 1: wrong; 2: right only after an error or with help; 3: right; 4: after some thought;
   * 5: right and spelt. The request id belongs to the answer: a repeat carries it again and counts once.
   */
  "/kq/wordreview/commit": {
    who: "learner",
    body: Type.Object({
      wordId: Id,
      star: Type.Optional(Type.Union([Type.Integer({ minimum: 1, maximum: 5 }), Type.Null()])),
      skip: Type.Optional(Type.Boolean()),
      bookId: Type.Optional(Type.Union([BookId, Type.Null()])),
      /** In milliseconds. */
      duration: Type.Optional(Type.Union([Type.Number({ minimum: 0, maximum: 86_400_000 }), Type.Null()])),
      curBook: Type.Optional(Type.Boolean()),
      /**
       * When the learner answered, in milliseconds by her phone's clock. With the header `timestamp`, the same clock when
       * the call left, it tells how long the answer waited for a network, and so to which day it belongs.
       */
      answeredAt: Type.Optional(Type.Number({ minimum: 0 })),
      analyticsFeatureCode: Type.Optional(text(60)),
      analyticsTaskId: Type.Optional(text(100)),
      analyticsRequestId: Type.Optional(RequestId),
    }),
    reply: reply<{ analyticsWordAccepted: boolean }>(),
  },
  /**
   * Today's plan in the main book. With `curBook` false, words of other books count too. With `goesOn`, a finished day says
   * what could follow it. A visitor has an empty one.
   */
  "/kq/seed/word/book/index": {
    who: "anybody",
    body: Type.Object({ curBook: Type.Optional(Type.Boolean()), goesOn: Type.Optional(Type.Boolean()) }),
    reply: reply<BookIndex>(),
  },
  "/kq/wordreview/settings": {
    who: "learner",
    body: Nothing,
    reply: reply<{ dayCount: number; reviewCount: number; minutes: number }>(),
  },
  /** What isn't named stays. `reviewCount` 0: all that are due; `studyModel` 0 the spaced model, 1 Ebbinghaus's days. */
  "/kq/wordreview/savesettings": {
    who: "learner",
    body: Type.Object({
      dayCount: Type.Optional(Type.Integer({ minimum: 1, maximum: 500 })),
      reviewCount: Type.Optional(Type.Integer({ minimum: 0, maximum: 1000 })),
      studyModel: Type.Optional(Type.Union([Type.Literal(0), Type.Literal(1)])),
      /** As long as a day may take. */
      minutes: Type.Optional(Type.Integer({ minimum: 5, maximum: 240 })),
      bookId: Type.Optional(BookId),
    }),
    reply: reply<null>(),
  },
  /** The learner starts the book anew; the book itself stays. */
  "/kq/seed/word/user/book/delete": {
    who: "learner",
    body: Type.Object({ bookId: BookId }),
    reply: reply<null>(),
  },
  "/kq/wordreview/user/daka/list": {
    who: "learner",
    body: Type.Object({ dateTag: Type.Optional(DateTag) }),
    reply: reply<CheckInWeek>(),
  },
  /** `userNo` "a" or "b": the learner's own sub-account; "": herself. */
  "/kq/wordreview/user/daka/list/month": {
    who: "learner",
    body: Type.Object({ dateTag: Type.Optional(DateTag), userNo: Type.Optional(text(40)) }),
    reply: reply<CheckInMonth>(),
  },
  "/kq/seed/word/user/review/abhs/list": {
    who: "learner",
    body: Type.Object({ bookId: Type.Optional(BookId), curBook: Type.Optional(Type.Boolean()) }),
    reply: reply<ReviewCalendar>(),
  },
  "/kq/seed/word/book/units/list": {
    who: "learner",
    body: Type.Object({ bookId: BookId }),
    reply: reply<{ units: UnitProgress[] }>(),
  },
  /** With `curBook` false, today's lists hold words of other books, too. */
  "/kq/seed/word/book/units/detail/v3": {
    who: "learner",
    body: Type.Object({ bookId: BookId, curBook: Type.Optional(Type.Boolean()) }),
    reply: reply<{
      todayStudy: number[];
      todayReview: number[];
      todayWrong: number[];
      /** Which of today's words have had their turn. */
      todayDone: number[];
      list: UnitWordGroup[];
    }>(),
  },
  /** A unit's words in the order to learn them; without a unit, what is left of today's new words. */
  "/kq/wordreview/study": {
    who: "learner",
    body: Type.Object({ bookId: Type.Optional(BookId), unitName: Type.Optional(text(200)) }),
    reply: reply<{ list: WordRow[] }>(),
  },
  /** What the learner's study says about the words, in the order asked. */
  "/kq/wordreview/user/word/list/ids": {
    who: "learner",
    body: Type.Object({ wordIds: Ids }),
    reply: reply<{ list: WordRow[] }>(),
  },
  "/kq/wordreview/user/word/list/ids/v2": {
    who: "learner",
    body: Type.Object({ wordIds: Ids }),
    reply: reply<{ list: WordRow[] }>(),
  },
  /** Learned words; or favourites (`collect` 1), marked ones (`familiarityMarked`), wrong ones (`studyFlag` -1). */
  "/kq/seed/word/user/word/bookwords/list/v2": {
    who: "learner",
    body: Type.Object({
      ...listBody,
      collect: Type.Optional(Type.Literal(1)),
      familiarityMarked: Type.Optional(Type.Boolean()),
      studyFlag: Type.Optional(Type.Literal(-1)),
    }),
    reply: reply<{ list: WordRow[] }>(),
  },
  /** Every word that will be reviewed, the next ones first. */
  "/kq/seed/word/user/review/list/v2": {
    who: "learner",
    body: Type.Object(listBody),
    reply: reply<{ list: WordRow[] }>(),
  },
  /** Today's new words and today's reviews: those done and those to do. */
  "/kq/seed/word/user/study/today/list/v2": {
    who: "learner",
    body: Type.Object(listBody),
    reply: reply<{ list: WordRow[] }>(),
  },
  "/kq/seed/word/user/review/today/list/v2": {
    who: "learner",
    /** `further`: when today's are done and more are due, the next ones. */
    body: Type.Object({ ...listBody, further: Type.Optional(Type.Boolean()) }),
    reply: reply<{ list: WordRow[] }>(),
  },
} as const satisfies Record<string, Call>;

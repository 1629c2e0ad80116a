import { Type } from "typebox";
import { Page, reply, text, type Call } from "./call.ts";
import type { ArticleCard, ReadingRange } from "./reading.ts";

/** What can be kept, looked for and gone on with. */
export const contentKinds = [
  "COLUMN",
  "VIDEO",
  "READING",
  "THEME_SERIES",
  "THEME_CASE",
  "THEME_EPISODE",
  "CHAPTER_BOOK",
  "CHAPTER_PASSAGE",
] as const;
export type ContentKind = (typeof contentKinds)[number];

/** Where a sentence can come from. */
export type SentenceKind = "VIDEO" | "READING" | "CHAPTER_SENTENCE" | "THEME_EPISODE";

/** What a learner did with a thing of the catalogue; all 0 for a visitor. */
export type ContentMarks = { progressPercent: number; favoriteFlag: 0 | 1 };

/** What lists of many kinds show of a card besides its title, and what leads to its page. Each kind has its own. */
export type ContentFields = {
  /** Of a film or a sound programme. */
  videoId?: string;
  channelId?: string;
  channelTitle?: string;
  mediaType?: "video" | "audio";
  durationSecond?: number;
  titleCn?: string;
  /** Of an article. */
  articleUid?: string;
  summaryZh?: string;
  summaryEn?: string;
  lexileOfficial?: boolean;
  lexileLabel?: string;
  lexileMin?: number;
  lexileMax?: number;
  estimatedReadSeconds?: number;
  /** Of a theme story. */
  seriesUid?: string;
  caseUid?: string;
  episodeUid?: string;
  levelCode?: string;
  summary?: string;
  /** Of a graded book. */
  libraryLevelCode?: string;
  seriesId?: string;
  bookId?: string;
  versionId?: string;
  articleId?: string;
  passageId?: string;
  /** Where the learner stopped. */
  lastSentenceUid?: string;
  lastSentenceId?: string;
  [field: string]: unknown;
};

/** An entry of a list that holds many kinds: its card, and what the learner did with it. */
export type ContentItem = ContentFields &
  ContentMarks & {
    contentType: ContentKind;
    contentId: string;
    title: string;
    titleEn: string;
    coverUrl: string;
    /** When it was published or changed; "" if nobody knows. */
    updateTime: string;
  };

export type ContentPage = {
  list: ContentItem[];
  pageNum: number;
  pageSize: number;
  pages: number;
  total: number;
  /** With `cursorMode`: hand it back for the next page. */
  nextCursor?: string | null;
  hasMore?: boolean;
};

/** Which kinds a list of many is asked for. */
export type ListKind = "ALL" | "VIDEO" | "READING" | "THEME" | "CHAPTER";
const kindOfList = Type.Optional(
  Type.Union([
    Type.Literal("ALL"),
    Type.Literal("VIDEO"),
    Type.Literal("READING"),
    Type.Literal("THEME"),
    Type.Literal("CHAPTER"),
  ]),
);
const pageOfMany = {
  contentType: kindOfList,
  pageNum: Page.pageNum,
  pageSize: Type.Optional(Type.Integer({ minimum: 1, maximum: 1000 })),
  cursorMode: Type.Optional(Type.Boolean()),
  mixedCursor: Type.Optional(Type.Union([Type.Null(), text(300)])),
};

/** A sentence that a learner has kept, with what leads back to it and how she reads it aloud. */
export type FavouriteRecord = SentenceMarks & {
  contentType: SentenceKind;
  relationId: number;
  sentence: string;
  sentenceCn: string;
  programTitle: string;
  coverUrl: string;
  /** Its tokens, for practice. */
  detailJson: unknown;
  /** When she kept it. */
  updateTime: string;
} & { [field: string]: unknown };
export type SentenceMarks = {
  favoriteFlag: 0 | 1;
  practiceCount: number;
  bestScore: number;
  latestScore: number;
  /** JSON text of {scoreInfo, scoreDetail, audioUrl}, or "". */
  scoreInfo: string;
  latestOssUrl: string;
  latestStUrl: string;
  lastPracticeTime: string;
};
export type FavouritePage = {
  list: FavouriteRecord[];
  total: number;
  pageNum: number;
  pageSize: number;
  pages: number;
};

/** What the media tab offers to read. */
export type ReadingHome = {
  categories: {
    categoryUid: string;
    categoryName: string;
    categoryNameEn: string;
    articleCount: number;
    coverUrl: string;
  }[];
  /** Of what is going on in the world. */
  currentAffairs: ArticleCard[];
  recommended: ArticleCard[];
  continueReading: ArticleCard[];
  lexileProfile: ReadingRange;
};

/** What the media tab offers beside its films. */
export type MediaHome = {
  reading: ReadingHome;
  /** What there is to read, by the kinds of the lists. */
  modes: { type: "READING" | "THEME" | "CHAPTER"; available: boolean }[];
  /** What she has begun and not finished, the newest first. */
  continueLearning: ContentItem[];
  themeSeries: ContentItem[];
};

export const libraryCalls = {
  "/kq/seed/media/home": { who: "anybody", body: Type.Object({}), reply: reply<MediaHome>() },
  /** Over all that can be seen, heard or read: English and Chinese, also with slips of spelling. The best hits first. */
  "/kq/seed/media/search": {
    who: "anybody",
    body: Type.Object({ keyword: text(100), ...pageOfMany }),
    reply: reply<ContentPage>(),
  },
  /** What the learner studied, the newest first. */
  "/kq/seed/media/recent/list": { who: "learner", body: Type.Object(pageOfMany), reply: reply<ContentPage>() },
  /** What she marked as a favourite, the newest first. */
  "/kq/seed/media/favorite/list": { who: "learner", body: Type.Object(pageOfMany), reply: reply<ContentPage>() },
  /** The sentences that she keeps, the newest first; of one film with `videoId`. */
  "/kq/seed/youtube/sentence/favorite/list": {
    who: "learner",
    body: Type.Object({
      ...Page,
      videoId: Type.Optional(text(100)),
      /** Without them those of films alone are meant. */
      includeReading: Type.Optional(Type.Boolean()),
      includeChapter: Type.Optional(Type.Boolean()),
      contentType: kindOfList,
    }),
    reply: reply<FavouritePage>(),
  },
} as const satisfies Record<string, Call>;

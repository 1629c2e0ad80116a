import { Type } from "typebox";
import { Page, reply, text, type Call } from "./call.ts";
import type { ExplainedText } from "./reading.ts";
import type { SentenceToken } from "./records.ts";

/** A graded book on its shelf. How hard it is stands as a range around our own estimate. */
export type ChapterBookSummary = {
  bookId: string;
  versionId: string;
  libraryLevelCode: string;
  seriesId: string;
  title: string;
  titleZh: string;
  summary: string;
  summaryZh: string;
  coverUrl: string;
  articleCount: number;
  wordCount: number;
  difficultyMin: number;
  difficultyMax: number;
  /** It tells what has really happened. */
  trueStory: boolean;
  progressPercent: number;
  favoriteFlag: number;
};

/** A chapter, and how far the learner is in it. */
export type ChapterEntry = {
  articleId: string;
  title: string;
  titleZh: string;
  chapterTitle: string;
  wordCount: number;
  sentenceCount: number;
  passageId: string;
  progressPercent: number;
  /** "" where she has never been; the year comes first, so it sorts as text. */
  progressUpdatedAt: string;
  lastSentenceId: string;
  maxSentenceNo: number;
  /** Where she goes on. */
  resumePassageId: string;
};

export type ChapterBookDetail = {
  book: ChapterBookSummary;
  articles: ChapterEntry[];
  directory: { sentenceCount: number; maxSentenceNo: number }[];
};

/** What a learner reads, as far as it is known. Sentences keep their ids when a book is corrected. */
export type ChapterLocation = {
  bookId?: string;
  versionId?: string;
  articleId?: string;
  passageId?: string;
  sentenceId?: string;
};

/** How a paragraph is typeset; the map leads from each code point of its plain text to its place in `displayText`. */
export type ParagraphPresentation = {
  schemaVersion: number;
  kind: string;
  whiteSpace: string;
  displayText: string;
  runs: { text: string; style: object }[];
  blockStyle: object;
  normalizedCodepointToDisplayUtf16: number[];
};
export type ChapterParagraph = {
  paragraphId: string;
  kind: "text" | "heading" | "image";
  /** On which page of the chapter it stands, from 1. */
  page: number;
  /** Of a picture: what it shows. */
  text: string;
  imageUrl?: string;
  presentation?: ParagraphPresentation;
};
export type ChapterSentence = {
  sentenceId: string;
  paragraphId: string;
  text: string;
  translation: string;
  tokens: SentenceToken[];
  names: ExplainedText[];
  /** Its place in the paragraph's text, in code points, the end exclusive. */
  startChar: number;
  endChar: number;
  /** What is printed in italics, in UTF-16 units of the text. */
  italics?: { start: number; end: number }[];
  /** Who says what it quotes, by the name of a voice. */
  quoted?: string;
  favoriteFlag: number;
};

/** A chapter that was recorded as a whole. */
export type OriginalAudioTrack = { trackId: string; title: string; audioUrl: string; durationMs: number };
/** Where in a recording a sentence is heard. Each edition is another narration. */
export type OriginalAudioSpan = {
  sentenceId: string;
  trackId: string;
  editionId: string;
  audioUrl: string;
  startMs: number;
  endMs: number;
  /** What the lock screen says of it. */
  title?: string;
  /** When a word begins, and its place in the sentence. */
  words: { at: number; startMs: number }[];
};
type HeardAt = { audioTrackId: string; audioPositionMs: number };

/** A piece of a chapter; `chunks` names all of them in their order. */
export type ChapterPassage = {
  accountId: string;
  book: { bookId: string; versionId: string; articleId: string; passageId: string; title: string; coverUrl: string };
  article: { articleId: string; articleTitle: string; chapterTitle: string; sentenceCount: number; pageCount: number };
  /** `pages`: the first and the last one on which it stands. */
  chunks: { passageId: string; sentenceCount: number; pages: [first: number, last: number] }[];
  paragraphs: ChapterParagraph[];
  sentences: ChapterSentence[];
  audioSpans: OriginalAudioSpan[];
  audioTracks: OriginalAudioTrack[];
  capabilities: { tts: boolean };
  progress: { lastSentenceId: string };
  /** Where she stopped listening to a recording. */
  listening?: HeardAt;
  articles: Pick<ChapterEntry, "articleId" | "title" | "passageId" | "resumePassageId" | "lastSentenceId">[];
};

export type ChapterFavoriteSentence = Required<ChapterLocation> & {
  text: string;
  translation: string;
  bookTitle: string;
  articleTitle: string;
};

const id = Type.String({ minLength: 1, maxLength: 100 });
const known = Type.Optional(text(100));
/** Pages hand on whatever stood in their address. */
const location = { bookId: known, versionId: known, articleId: known, passageId: known, sentenceId: known };
const flag = Type.Integer({ minimum: 0, maximum: 1 });

export const chaptersCalls = {
  "/kq/seed/chapter-reading/levels": {
    who: "anybody",
    body: Type.Object({}),
    reply: reply<{ code: string; title: string }[]>(),
  },
  "/kq/seed/chapter-reading/series/list": {
    who: "anybody",
    body: Type.Object({ libraryLevelCode: text(40), pageSize: Page.pageSize }),
    reply: reply<{ seriesId: string; title: string; bookCount: number }[]>(),
  },
  "/kq/seed/chapter-reading/book/list": {
    who: "anybody",
    body: Type.Object({ ...Page, libraryLevelCode: text(40), seriesId: known }),
    reply: reply<{ list: ChapterBookSummary[]; total: number }>(),
  },
  /** Where a place is in the book as it is now; `contentUpdated` when it had to move. */
  "/kq/seed/chapter-reading/location/resolve": {
    who: "learner",
    body: Type.Object(location),
    reply: reply<{ location: ChapterLocation; contentUpdated: boolean }>(),
  },
  "/kq/seed/chapter-reading/book/detail": {
    who: "learner",
    body: Type.Object({ bookId: id, versionId: known }),
    reply: reply<ChapterBookDetail>(),
  },
  /** The piece of a chapter that is named, or that holds the sentence, or where she stopped, or the first. */
  "/kq/seed/chapter-reading/article/detail": {
    who: "learner",
    body: Type.Object({ ...location, articleId: id }),
    reply: reply<ChapterPassage>(),
  },
  "/kq/seed/chapter-reading/passage/detail": {
    who: "learner",
    body: Type.Object({ ...location, passageId: id }),
    reply: reply<ChapterPassage>(),
  },
  /** The heart of a book, or with `targetType` of a sentence. */
  "/kq/seed/chapter-reading/favorite/update": {
    who: "learner",
    body: Type.Object({ ...location, targetType: Type.Optional(Type.Literal("SENTENCE")), favoriteFlag: flag }),
    reply: reply<{ favoriteFlag: number }>(),
  },
  /** What was in sight or heard since the last event. An event that comes again counts once. */
  "/kq/seed/chapter-reading/progress/update": {
    who: "learner",
    body: Type.Object({
      ...location,
      articleId: id,
      sentenceId: id,
      /** The last sentence that she has had before her eyes. */
      furthestSentenceId: known,
      activeSeconds: Type.Integer({ minimum: 0, maximum: 60 }),
      /** Only a recording is listened to; the voice that reads sentence by sentence helps with reading. */
      progressKind: Type.Union([Type.Literal("READ"), Type.Literal("LISTEN")]),
      audioTrackId: known,
      audioPositionMs: Type.Optional(Type.Integer({ minimum: 0 })),
      eventId: id,
      /** How long ago it was: it may have waited for a network. */
      msAgo: Type.Optional(Type.Number({ minimum: 0, maximum: 1e12 })),
      /** Whose it is; somebody else may be signed in by now. */
      expectedUserNo: id,
    }),
    reply: reply<null>(),
  },
  "/kq/seed/chapter-reading/sentence/favorite/list": {
    who: "learner",
    body: Type.Object({ ...Page, articleId: known, versionId: known, seriesId: known }),
    reply: reply<{ list: ChapterFavoriteSentence[]; total: number; ttsEnabled: boolean }>(),
  },
} as const satisfies Record<string, Call>;

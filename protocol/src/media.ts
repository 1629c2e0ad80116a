import { Type } from "typebox";
import { Page, reply, text, type Call } from "./call.ts";
import type { ContentMarks, SentenceMarks } from "./library.ts";
import type { BookSentenceToken, Line } from "./records.ts";

/** A film or a sound programme as lists show it. */
export type Program = ContentMarks & {
  videoId: string;
  channelId: string;
  channelTitle: string;
  /** English. */
  title: string;
  titleCn: string;
  /** One line that makes one want to see it. */
  description: string;
  coverUrl: string;
  mediaType: "video" | "audio";
  /** The film, or the sound of a sound programme. */
  mediaUrl: string;
  durationSecond: number;
  /** As "A2". */
  level: string;
  tags: string[];
  sentenceCount: number;
  updateTime: string;
};

/** A column of programmes, which belong together like the episodes of a series. */
export type Column = {
  channelId: string;
  title: string;
  titleCn: string;
  description: string;
  coverUrl: string;
  videoCount: number;
  /** Those that the learner has finished. */
  learnedVideoCount: number;
  favoriteFlag: 0 | 1;
  /** Id of its main category. */
  mainCategory: string;
};
export type Category = { categoryId: string; categoryName: string };
export type ColumnGroup = Category & { columns: Column[] };

/** A line of a programme, with what the learner did with it. */
export type ProgramLine = Line &
  Pick<SentenceMarks, "favoriteFlag" | "practiceCount" | "bestScore" | "latestScore" | "scoreInfo"> & {
    /** Together they name it in its programme: from 1 on, and the md5 of its English. */
    sentenceIndex: number;
    sentenceMd5: string;
    /** With what her study says about each word. */
    tokens: BookSentenceToken[];
    start: number;
    end: number;
    /** Where in the English the voice is, in letters, and when; "" and [] with subtitles of unknown speakers. */
    words: [at: number, start: number][];
    speaker: string;
  };
export type ProgramDetail = {
  video: Program & {
    /** Where the learner stopped, in seconds. */
    positionSecond: number;
    /** How long ago that was; absent when she never began. */
    stoppedMsAgo?: number;
  };
  sentences: ProgramLine[];
};

type PageOf<Entry> = { list: Entry[]; pageNum: number; pageSize: number; pages: number; total: number };

const Flag = Type.Integer({ minimum: 0, maximum: 1 });
const ContentId = Type.String({ minLength: 1, maxLength: 100 });

/** A line of a programme. Its texts count where the programme isn't offered any more. */
const programLine = {
  channelId: Type.Optional(text(100)),
  videoId: ContentId,
  sentenceMd5: Type.String({ minLength: 1, maxLength: 64 }),
  sentenceIndex: Type.Integer({ minimum: 0, maximum: 100_000 }),
  sentence: Type.String({ minLength: 1, maxLength: 3000 }),
  sentenceCn: Type.Optional(text(3000)),
};

const fewOnAPage = { ...Page, pageSize: Type.Optional(Type.Integer({ minimum: 1, maximum: 1000 })) };

export const mediaCalls = {
  "/kq/seed/youtube/category/list": { who: "anybody", body: Type.Object({}), reply: reply<Category[]>() },
  "/kq/seed/youtube/column/list": {
    who: "anybody",
    body: Type.Object({ categoryId: text(100) }),
    reply: reply<Category & { children: ColumnGroup[] }>(),
  },
  "/kq/seed/youtube/program/list": {
    who: "anybody",
    body: Type.Object({ ...fewOnAPage, channelId: ContentId }),
    reply: reply<PageOf<Program>>(),
  },
  /** The columns that she marked as favourites, the newest first. */
  "/kq/seed/youtube/user/favorite/column/list": {
    who: "learner",
    body: Type.Object(fewOnAPage),
    reply: reply<PageOf<Column>>(),
  },
  "/kq/seed/youtube/column/favorite/update": {
    who: "learner",
    body: Type.Object({ channelId: ContentId, favoriteFlag: Flag }),
    reply: reply<{ favoriteFlag: 0 | 1 }>(),
  },
  "/kq/seed/youtube/program/favorite/update": {
    who: "learner",
    body: Type.Object({ videoId: ContentId, favoriteFlag: Flag }),
    reply: reply<{ favoriteFlag: 0 | 1 }>(),
  },
  "/kq/seed/youtube/program/detail": {
    who: "anybody",
    body: Type.Object({ videoId: ContentId }),
    reply: reply<ProgramDetail>(),
  },
  /** Keeps a line or lets it go, and counts each time that it was read aloud; or says how far she has come. */
  "/kq/seed/youtube/sentence/relation/update": {
    who: "learner",
    body: Type.Union([
      Type.Object({
        actionType: Type.Literal("progress"),
        videoId: ContentId,
        positionSecond: Type.Number({ minimum: 0, maximum: 1_000_000 }),
        /** The lines that she has heard since the last report, by their `sentenceIndex`. */
        heard: Type.Array(Type.Integer({ minimum: 1, maximum: 30_000 }), { maxItems: 5000 }),
        /** How long ago: a phone without a network tells it later. */
        msAgo: Type.Number({ minimum: 0, maximum: 1e12 }),
      }),
      Type.Object({
        ...programLine,
        favoriteFlag: Type.Optional(Flag),
        actionType: Type.Optional(Type.Literal("practice")),
        score: Type.Optional(Type.Integer({ minimum: 0, maximum: 100 })),
        scoreInfo: Type.Optional(text(200_000)),
        ossUrl: Type.Optional(text(1000)),
        stUrl: Type.Optional(text(1000)),
        analyticsTaskId: Type.Optional(text(100)),
      }),
    ]),
    reply: reply<{ favoriteFlag: number }>(),
  },
} as const satisfies Record<string, Call>;

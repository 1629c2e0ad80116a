import { Type } from "typebox";
import { Page, reply, text, type Call } from "./call.ts";

/** A sentence of a film or a sound programme, by the programme, the md5 of its English and its place there. */
const videoSentence = {
  channelId: Type.Optional(text(100)),
  videoId: Type.String({ minLength: 1, maxLength: 100 }),
  sentenceMd5: Type.String({ minLength: 1, maxLength: 64 }),
  sentenceIndex: Type.Integer({ minimum: 0, maximum: 100_000 }),
  sentence: Type.String({ minLength: 1, maxLength: 3000 }),
  sentenceCn: Type.Optional(text(3000)),
};

/** A sentence that a learner has kept from a film, with how she reads it aloud. */
export type FavouriteRecord = {
  contentType: "VIDEO";
  relationId: number;
  channelId: string;
  videoId: string;
  sentenceMd5: string;
  sentenceIndex: number;
  sentence: string;
  sentenceCn: string;
  favoriteFlag: 0 | 1;
  practiceCount: number;
  bestScore: number;
  latestScore: number;
  /** JSON text of {scoreInfo, scoreDetail, audioUrl}, or "". */
  scoreInfo: string;
  latestOssUrl: string;
  latestStUrl: string;
  lastPracticeTime: string;
  updateTime: string;
};
export type FavouritePage = {
  list: FavouriteRecord[];
  total: number;
  pageNum: number;
  pageSize: number;
  pages: number;
};

export const favouriteCalls = {
  /** The newest first; of one film with `videoId`. */
  "/kq/seed/youtube/sentence/favorite/list": {
    who: "learner",
    body: Type.Object({
      ...Page,
      videoId: Type.Optional(text(100)),
      includeReading: Type.Optional(Type.Boolean()),
      includeChapter: Type.Optional(Type.Boolean()),
      contentType: Type.Optional(text(40)),
    }),
    reply: reply<FavouritePage>(),
  },
  /** Keeps a sentence or lets it go, and counts each time that it was read aloud. */
  "/kq/seed/youtube/sentence/relation/update": {
    who: "learner",
    body: Type.Object({
      ...videoSentence,
      favoriteFlag: Type.Optional(Type.Integer({ minimum: 0, maximum: 1 })),
      actionType: Type.Optional(Type.Literal("practice")),
      score: Type.Optional(Type.Integer({ minimum: 0, maximum: 100 })),
      scoreInfo: Type.Optional(text(200_000)),
      ossUrl: Type.Optional(text(1000)),
      stUrl: Type.Optional(text(1000)),
    }),
    reply: reply<{ favoriteFlag: number }>(),
  },
} as const satisfies Record<string, Call>;

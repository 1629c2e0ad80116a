import { Type } from "typebox";
import { Page, reply, text, type Call } from "./call.ts";
import type { ContentMarks } from "./library.ts";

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

type PageOf<Entry> = { list: Entry[]; pageNum: number; pageSize: number; pages: number; total: number };

const Flag = Type.Integer({ minimum: 0, maximum: 1 });
const ContentId = Type.String({ minLength: 1, maxLength: 100 });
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
} as const satisfies Record<string, Call>;

import { Type } from "typebox";
import { Id, Nothing, reply, RequestId, text, type Call } from "./call.ts";
import type { BattleMonster } from "./games.ts";
import type { WordRow } from "./records.ts";

/** A word with its picture; `id` is the word's. `name` is what the voice says, `cates` are names of categories. */
export type PictureCard = {
  id: number;
  title: string;
  trans: string;
  name: string;
  image: string;
  en: string;
  cn: string;
  cates: string[];
  /** JSON list of the categories. */
  category: string;
};
/** How a learner stands among the collectors; rank 0 without a card. */
export type CardCollector = { name: string; image: string; count: number; ladder: number };

export type CardBookSummary = {
  cardBookId: number;
  /** The word book behind it, "" for none. */
  bookId: string;
  nameZh: string;
  nameEn: string;
  cover: string;
  /** 1 to 4. */
  difficulty: number;
  totalCount: number;
  /** Counts when `totalCount` is missing. */
  wordCount?: number;
  completedCount: number;
};
export type BookCard = Omit<PictureCard, "id" | "trans" | "name" | "cates"> & {
  cardId: number;
  wordId: number;
  cardTrans: string;
};

/** "read:1", "single:4", "all:10", "quick": what is practised, and on which page. */
export type CardSessionMode = string;
export type CardSession = {
  sessionId: string;
  revision: number;
  /** Those that are still to be learned, in their order. */
  wordIds: number[];
  mode: CardSessionMode;
  finished: boolean;
  resumeNotice: string;
  book: { cardBookId: number; bookId: string };
};

const pageSize = Type.Optional(Type.Integer({ minimum: 1, maximum: 10_000 }));

export const cardCalls = {
  "/kq/seed/card/list/sys/category": {
    who: "learner",
    body: Nothing,
    reply: reply<{ list: { en: string; ch: string }[] }>(),
  },
  "/kq/seed/card/list/sys/category/detail": {
    who: "learner",
    body: Type.Object({ category: text(100) }),
    reply: reply<{ list: PictureCard[] }>(),
  },
  /** Her cards, the newest at the end; with `cardIds` these cards, hers or not, in that order. */
  "/kq/seed/card/list/my/v2": {
    who: "learner",
    body: Type.Object({ pageSize, cardIds: Type.Optional(Type.Array(Id, { maxItems: 5000 })) }),
    reply: reply<{
      page: { list: PictureCard[] };
      categories: { name: string; count: number }[];
      /** Against whom they can fight. */
      monster: BattleMonster[];
    }>(),
  },
  /** A new card for her coins. `coin` is what she has left; nothing in the list when she has every card. */
  "/kq/seed/card/my/newone": {
    who: "learner",
    body: Type.Object({ pageSize, requestId: Type.Optional(RequestId) }),
    reply: reply<{ list: PictureCard[]; coin: number }>(),
  },
  /** Whether she has won a card and not looked at her cards since. `seen`: she has just been told. */
  "/kq/seed/card/my/hasnew": {
    who: "learner",
    body: Type.Object({ seen: Type.Optional(Type.Boolean()) }),
    reply: reply<boolean>(),
  },
  /** Who has most cards, in all or in one category. */
  "/kq/seed/card/list/my/win": {
    who: "learner",
    body: Type.Object({ category: text(100) }),
    reply: reply<{ list: CardCollector[]; user: Omit<CardCollector, "name"> }>(),
  },
  /** A card is spelled: 5 without a mistake, down to 1. */
  "/kq/seed/card/commit": {
    who: "learner",
    body: Type.Object({
      id: Id,
      score: Type.Integer({ minimum: 1, maximum: 5 }),
      requestId: Type.Optional(RequestId),
      /** When, by the phone's clock: as `answeredAt` of an answered word. */
      answeredAt: Type.Optional(Type.Number({ minimum: 0 })),
    }),
    reply: reply<null>(),
  },

  "/kq/seed/card/books/list": {
    who: "learner",
    body: Nothing,
    reply: reply<{ enabled: boolean; list: CardBookSummary[]; userKey: string }>(),
  },
  "/kq/seed/card/books/detail": {
    who: "learner",
    body: Type.Object({ cardBookId: Id }),
    reply: reply<{ userKey: string; book: { bookId: string; nameZh: string }; list: WordRow[]; cards: BookCard[] }>(),
  },
  "/kq/seed/card/books/session/start": {
    who: "learner",
    body: Type.Object({
      cardBookId: Id,
      mode: Type.String({ pattern: "^(read:[12]|single:[0-8]|all:(10|[0-9])|quick)$" }),
      wordIds: Type.Array(Type.Integer({ minimum: 1 }), { minItems: 1, maxItems: 1000 }),
    }),
    reply: reply<CardSession>(),
  },
  "/kq/seed/card/books/session/load": {
    who: "learner",
    body: Type.Object({ sessionId: text(40) }),
    reply: reply<CardSession>(),
  },
  /** One word is done. A phone that lost our reply says so again, and it counts once. */
  "/kq/seed/card/books/session/commit": {
    who: "learner",
    body: Type.Object({
      sessionId: text(40),
      wordId: Id,
      revision: Type.Integer({ minimum: 0 }),
      star: Type.Optional(Type.Union([Type.Integer({ minimum: 0, maximum: 5 }), Type.Null()])),
      skip: Type.Optional(Type.Boolean()),
    }),
    reply: reply<{ revision: number; finished: boolean }>(),
  },
} as const satisfies Record<string, Call>;

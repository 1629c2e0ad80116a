import { Type } from "typebox";
import { Ids, reply, RequestId, text, type Call } from "./call.ts";

/** The cards of one category: the English word, its meaning and a picture ("" without one). */
export type CardCategory = {
  /** A short text for the button. */
  icon: string;
  name: string;
  words: { title: string; trans: string; image: string }[];
};

/** `monster` is its level, `trans` its name. */
export type BattleMonster = { monster: number; trans: string; image: string };

/** A word as a card of the battle. */
export type BattleWord = {
  id: number;
  title: string;
  word: string;
  /** JSON list of meanings. */
  wordExplain: string;
  /** JSON list of `CompareOption`. */
  compare: string;
  audio: string;
  ukAudio: string;
};

/** What is ranked: 1 today, 2 this week, 3 this month, 4 all time, 5 the monsters that she has beaten, 6 those that all have, 7 her medals. */
export type MonsterLadderType = 1 | 2 | 3 | 4 | 5 | 6 | 7;
export type LadderEntry = {
  /** The rank, from 1. */
  ladder: number;
  /** Points, or how often a monster was beaten. */
  count: number;
  /** A learner's. */
  image?: string;
  name?: string;
  /** A monster's. */
  info?: { image: string; trans: string };
  /** A medal's tier, 1 to 5. */
  level?: number;
};
export type MonsterLadderReply = {
  list: LadderEntry[];
  /** The learner's own row where learners are ranked; rank 0 without points. */
  user?: { image: string; count: number; ladder: number };
};

export const gameCalls = {
  /** The categories that `categorys` names, joined by "&", in that order. */
  "/kq/seed/card/list/sys/category/detail/v2": {
    who: "anybody",
    body: Type.Object({ categorys: text(500) }),
    reply: reply<{ categorys: CardCategory[] }>(),
  },
  /** A battle with these words. */
  "/kq/seed/card/list/my/bookwords": {
    who: "learner",
    body: Type.Object({ wordIds: Ids }),
    reply: reply<{ list: BattleWord[]; monster: BattleMonster[] }>(),
  },
  /** A monster is beaten after `killTimes` answers. The reply itself is the number of new cards that she has won. */
  "/kq/seed/card/monster/record": {
    who: "learner",
    body: Type.Object({
      monster: Type.Integer({ minimum: 1, maximum: 1000 }),
      killTimes: Type.Integer({ minimum: 1, maximum: 100_000 }),
      /** When, by the phone's clock: as `answeredAt` of an answered word. */
      beatenAt: Type.Optional(Type.Number({ minimum: 0 })),
      requestId: Type.Optional(RequestId),
    }),
    reply: reply<number>(),
  },
  "/kq/seed/card/monster/ladder": {
    who: "learner",
    body: Type.Object({ ladderType: Type.Unsafe<MonsterLadderType>(Type.Integer({ minimum: 1, maximum: 7 })) }),
    reply: reply<MonsterLadderReply>(),
  },
} as const satisfies Record<string, Call>;

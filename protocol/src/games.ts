import { Type } from "typebox";
import { reply, text, type Call } from "./call.ts";

/** The cards of one category: the English word, its meaning and a picture ("" without one). */
export type CardCategory = {
  /** A short text for the button. */
  icon: string;
  name: string;
  words: { title: string; trans: string; image: string }[];
};

export const gameCalls = {
  /** The categories that `categorys` names, joined by "&", in that order. */
  "/kq/seed/card/list/sys/category/detail/v2": {
    who: "anybody",
    body: Type.Object({ categorys: text(500) }),
    reply: reply<{ categorys: CardCategory[] }>(),
  },
} as const satisfies Record<string, Call>;

import type { BookSentenceToken } from "@velmo/protocol";
import { keptListOfLearner } from "./kept";

/** What can make a word stand out in a sentence, as the settings show it. Of several that fit, the first one counts. */
export const focusWordOptions = [
  [
    { key: "error", label: "错词", color: "error" },
    { key: "collect", label: "收藏", color: "collect" },
  ],
  [
    { key: "familiar1", label: "不熟", color: "familiar" },
    { key: "familiar3", label: "半熟", color: "familiar" },
    { key: "familiar4", label: "较熟", color: "familiar" },
    { key: "familiar2", label: "很熟", color: "familiar" },
  ],
  [
    { key: "unit", label: "本单元单词", color: "book" },
    { key: "book", label: "本书单词", color: "book" },
    { key: "user", label: "自建词书", color: "book" },
  ],
] as const;

export type FocusWord = (typeof focusWordOptions)[number][number]["key"];
const keys = focusWordOptions.flat().map(({ key }) => key);

/** What this learner wants to see. */
export const focusWordSelection = keptListOfLearner<FocusWord>("focusWords", [
  "error",
  "collect",
  "familiar1",
  "familiar3",
  "familiar4",
  "unit",
]);

/** Why a word stands out, if it does. */
export function matchFocusCategory(
  token: Partial<BookSentenceToken>,
  chosen: readonly FocusWord[],
): FocusWord | undefined {
  const isSo = (key: FocusWord) =>
    key.startsWith("familiar") ? key === `familiar${token.type}` : Boolean(token[key as "error"]);
  return keys.find((key) => chosen.includes(key) && isSo(key));
}

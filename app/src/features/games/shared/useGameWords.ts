/*
 * Cleans the options of the address once, then loads the details of their words, keeps the
 * playable ones and turns the list to the chosen place. Each call of `open` repeats the loading.
 */
import { getWordDetailsV4 } from "../../../core/calls/words";
import type { GameQuery } from "../../../core/links";
import { playableWords, turnedTo } from "./gameWords";
import { numberOption, sanitizeGameOptions } from "./launch";
import { Unplayable, useGameLoad } from "./useGameLoad";

/** The words of the address that can be played, from the chosen one on. `isShort` asks for short meanings. */
export function useGameWords(query: GameQuery, isShort: () => boolean) {
  const { wordIds, index, review } = sanitizeGameOptions(query);
  const {
    reply: words,
    state,
    failure,
    open,
  } = useGameLoad(
    async () => {
      // Thrown as Unplayable, so that the learner reads this very text and not the general one
      // below.
      if (!wordIds) throw new Unplayable("还没有选择单词，请返回选择后再来。");
      const { list } = await getWordDetailsV4({ wordIds, review: numberOption(review) });
      const found = playableWords(list, isShort());
      if (!found.length) throw new Unplayable("暂无可用单词，请返回选择其他单词。");
      // The index counts from 0 among the playable words.
      return turnedTo(found, numberOption(index));
    },
    () => "单词加载失败，请重试。",
  );
  return { words, state, failure, open, canRetry: wordIds !== "" };
}

import type { WordPlayerQuery } from "../../core/links";
import { readStored } from "../../platform/storage";

/** What a list hands over to the player: see `practices.player`. */
type WordPlayerQueue = { wordIds?: string | (string | number)[]; index?: number; bookId?: string; userNo?: string };

/** What the player begins with: the handed words, the words of a spelling, or a unit of a book. */
export function readPlayerStart(query: WordPlayerQuery) {
  const { source, words = "", current = "", unit = "", word = "" } = query;
  let { wordIds = "", bookId = "", userNo } = query;
  const queue = source === "queue" ? readStored<WordPlayerQueue>("wordPlayerQueue") : undefined;
  if (Array.isArray(queue?.wordIds) || (typeof queue?.wordIds === "string" && queue.wordIds)) {
    wordIds = [queue.wordIds].flat().join("|");
    bookId = queue.bookId ? String(queue.bookId) : bookId;
    userNo = queue.userNo;
  }
  const index = Math.trunc(Number(query.index)) || 0;
  return { words, current, ids: wordIds.split("|").filter(Boolean), index, bookId, userNo, unit, word };
}

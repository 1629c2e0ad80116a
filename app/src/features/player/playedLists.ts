import { getBookUnitDetail } from "../../core/calls/books";
import { getWordDetailsV2, getWordInfo } from "../../core/calls/words";
import { isReachable, whenReachable } from "../../platform/network";
import { marksRead } from "../words";
import type { readPlayerStart } from "./playerStart";
import { createWordBatches, type WordBatches } from "./wordBatches";

type Unit = { id: number; name: string };
/** What is played: the words of a list, or of a book's unit, after which the next one follows. */
export type PlayedList = { words: WordBatches; unitId?: number; units: Unit[] };

type BookPlayed = Pick<ReturnType<typeof readPlayerStart>, "bookId" | "userNo">;
type Player = { isClosed: () => boolean; warn: (event: string, reason: unknown) => void };

/** The lists that the word player goes through. */
export function createPlayedLists({ bookId, userNo }: BookPlayed, { isClosed, warn }: Player) {
  const listOf = (ids: readonly (string | number)[]): PlayedList => ({
    units: [],
    words: createWordBatches(ids.map(String), {
      async ask(wanted) {
        const { list } = await getWordDetailsV2({ wordIds: wanted.join("|"), review: 0 });
        marksRead(list);
        return list;
      },
      isReachable,
      whenReachable: () => whenReachable(() => !isClosed()),
      warn: (event, _, reason) => warn(event, reason),
    }),
  });
  /** A unit of the book by its number or its name; without either the one that she studies. */
  async function unit(wanted?: number | string): Promise<PlayedList> {
    const { list, units, unitName } = await getBookUnitDetail({
      bookId,
      userNo,
      ...(wanted !== undefined && { unitName: String(wanted) }),
      ...(typeof wanted === "number" && { tagId: wanted }),
    });
    return { ...listOf(list.map(({ wordId }) => wordId)), units, unitId: Number(unitName) };
  }
  return {
    none: listOf([]),
    unit,
    unitAfter({ units, unitId }: PlayedList) {
      const at = units.findIndex(({ id }) => id === unitId);
      return unit(units[(at + 1) % units.length]!.id);
    },
    /** What the page was opened for, and the place of the first word. */
    async first(start: ReturnType<typeof readPlayerStart>): Promise<[PlayedList, at: number]> {
      if (start.words) {
        const { list } = await getWordInfo(start.words);
        return [listOf(list.map(({ id }) => id)), list.findIndex(({ word }) => word === start.current)];
      }
      if (start.ids.length || !bookId) return [listOf(start.ids), start.index];
      const opened = await unit(start.unit || undefined);
      return [opened, start.word ? await placeOf(start.word, opened.words) : 0];
    },
  };
}

async function placeOf(spelling: string, words: WordBatches) {
  for (let at = 0; at < words.length; at++) if ((await words.at(at))?.word === spelling) return at;
  return 0;
}

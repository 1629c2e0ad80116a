import { computed, reactive } from "vue";
import { ApiError } from "../../../core/ApiError";
import { useAppSettingStore } from "../../../core/appSetting";
import {
  addUserWordV2,
  getWordDetail,
  getWordDetailsV3,
  getWordDetailWithExamples,
  getWordInfo,
} from "../../../core/calls/words";
import { isFromBefore } from "../../../core/keptReplies";
import { noteMistake } from "../../../core/mistakes";
import { useCardSession } from "../../../study/cardSession";
import { handedWords } from "../../../study/handedWords";
import type { WordDetailQuery } from "../../../core/links";
import { hasToken } from "../../../core/session";
import { useLoad } from "../../../core/useLoad";
import { showToast } from "../../../platform/dialogs";
import { online } from "../../../platform/network";
import { marksRead } from "../marks/wordStatus";
import { readKnowledge, type Knowledge } from "../wordKnowledge";

/** So many neighbours are asked for by name at once; the words themselves come one by one. */
const namedAhead = 12;

/** One word of a list at a time. Only the word on show is kept, however long the list is. */
export function useWordDetail(query: WordDetailQuery) {
  const setting = useAppSettingStore();
  const spellings = reactive(new Map<number, string>());
  const cardSession = useCardSession();
  let moving = false;

  const {
    reply: shown,
    state,
    refusal,
    load,
  } = useLoad(async () => {
    const { ids, start, missing } = await (query.words ? bySpelling(query.words) : byIds());
    if (!ids.length) return { ids, index: 0, missing };
    return { ids, index: start, word: await detailOf(ids[start]) };
  });

  async function bySpelling(spelling: string) {
    const { list } = await getWordInfo(spelling);
    for (const { id, word } of list) spellings.set(id, word);
    const start = Math.max(
      0,
      list.findIndex(({ word }) => word === query.current),
    );
    return { ids: list.map(({ id }) => id), start, missing: "没有找到这个单词的详情。" };
  }

  async function byIds() {
    const options: WordDetailQuery = (await cardSession.prepare({ ...query })) ?? {};
    const asked = handedWords(options);
    const first = asked[Math.max(0, Number(options.index ?? 0))];
    const place = first ? asked.indexOf(first) : asked.length;
    const unknown = asked.length ? await nameAround(asked, place) : [];
    const known = (id: number) => !unknown.includes(id);
    return {
      ids: asked.filter(known),
      start: asked.slice(0, place).filter(known).length,
      missing: "没有找到可学习的单词，请返回后重新选择。",
    };
  }

  /** Learns how the words around a place are spelled. Answers with those that the dictionary doesn't have. */
  async function nameAround(ids: number[], place: number) {
    const near = ids.slice(Math.max(0, place - namedAhead), place + namedAhead).filter((id) => !spellings.has(id));
    if (!near.length) return [];
    const found = await getWordDetailsV3({ wordIds: near.join("|"), review: 0 });
    for (const { id, word } of found.list) spellings.set(id, word);
    // The phone knows only some of the dictionary's words.
    return isFromBefore(found) ? [] : near.filter((id) => !spellings.has(id));
  }

  async function detailOf(id: number | undefined): Promise<Knowledge> {
    if (!id) throw new ApiError(-1, "没有找到可学习的单词，请返回后重新选择");
    const body = { wordIds: String(id), advance: setting.advance };
    const { list } = await (hasToken() ? getWordDetailWithExamples(body) : getWordDetail(body));
    const record = list[0];
    if (!record) throw new ApiError(-1, "单词详情暂时不可用，请重试");
    if (record.id !== id) throw new ApiError(-1, "单词详情不匹配，请重试");
    spellings.set(record.id, record.word);
    marksRead([record]);
    // That she has looked at it is worth telling while somebody hears it, and not worth keeping.
    const { bookId = "" } = query;
    if (hasToken() && online.value)
      void addUserWordV2({ bookId, unitName: "", studyFlag: 1, type: 0, wordId: id, word: record.word }).catch(
        noteMistake,
      );
    return readKnowledge(record);
  }

  /** True once the other word is on show. Until then, and when it doesn't come, the old one stays. */
  async function moveWord(step: 1 | -1) {
    const from = shown.value;
    if (!from?.word || moving) return false;
    const index = from.index + step;
    const id = from.ids[index];
    // In a run through a card book a word is done when she goes on; until the server knows, it stays.
    if (step > 0) await cardSession.advanceReading(from.ids[from.index]!);
    if (id === undefined) {
      showToast(step > 0 ? "已经是最后一个了😄" : "已经是第一个了😄");
      return false;
    }
    moving = true;
    try {
      const word = await detailOf(id);
      if (shown.value !== from) return false;
      shown.value = { ...from, index, word };
      void nameNeighbours().catch(noteMistake); // the arrows work without a name
      return true;
    } finally {
      moving = false;
    }
  }

  async function nameNeighbours() {
    const { ids, index } = shown.value!;
    if ([index - 1, index + 1].some((place) => ids[place] && !spellings.has(ids[place]))) await nameAround(ids, index);
  }

  const neighbour = (step: 1 | -1) =>
    computed(() => {
      const { ids, index } = shown.value ?? { ids: [], index: 0 };
      return spellings.get(ids[index + step] ?? 0) ?? "";
    });

  return {
    state,
    refusal,
    load,
    moveWord,
    word: computed(() => shown.value?.word),
    missing: computed(() => shown.value?.missing),
    previousWordLabel: neighbour(-1),
    nextWordLabel: neighbour(1),
  };
}

import { ref, shallowRef, type Ref } from "vue";
import { ApiError } from "../../../core/ApiError";
import { getWordDetailsV3, getWordDetailV2 } from "../../../core/calls/words";
import { isFromBefore } from "../../../core/keptReplies";
import { noteMistake } from "../../../core/mistakes";
import { useLoad } from "../../../core/useLoad";
import { showToast } from "../../../platform/dialogs";
import { onUnload } from "../../../platform/pages/hooks";
import { remember } from "../../../platform/remember";
import { ahead } from "../../../study/ahead";
import { plainText } from "../../../study/markup";
import { marksRead } from "../../words";
import { createQuestionDetails, validateQuestionDetail, type Material, type PracticeWordEntry } from "../question";

export const needsLogin = (error: unknown) => error instanceof ApiError && error.isNeedLogin;

const fetchedAhead = 100;

type Run = {
  words: Readonly<Ref<readonly PracticeWordEntry[]>>;
  place: Readonly<Ref<number>>;
  /** What a question can't do without. */
  needs: () => readonly Material[];
  /** Fills the list before the first question; false when nothing is to be asked. */
  findWords: () => Promise<boolean>;
};

/** The question on the screen, checked for all that it needs, and the next ones before she asks for them. */
export function useQuestions({ words, place, needs, findWords }: Run) {
  /** What the server has said of the run's words: a tunnel stops no run. */
  const replies = remember(async (wordId: number) => {
    const pool = words.value.map((entry) => entry.wordId).join("|");
    const { wordInfo } = await getWordDetailV2(wordId, pool);
    if (wordInfo) marksRead([wordInfo]);
    return wordInfo;
  }, fetchedAhead + 1);
  const details = createQuestionDetails(async (wordId) => {
    const entry = words.value.find((one) => one.wordId === wordId)!;
    const detail = validateQuestionDetail(await replies.get(wordId), entry, needs());
    ahead({ lines: [{ text: plainText(detail.sentence.enContent) }] });
    return detail;
  });
  const {
    reply: question,
    state,
    load,
  } = useLoad(async () => {
    if (!words.value.length && !(await findWords())) return;
    return details.get(words.value[place.value]!.wordId);
  });
  /** An `ApiError` may pass; any other says what this word lacks. */
  const failure = shallowRef<Error>();
  let isLeft = false;
  onUnload(() => (isLeft = true));
  /** Counts the questions that were opened, a return to one included. */
  const visit = ref(0);

  /** False when the question can't be had now. */
  async function open() {
    question.value = undefined;
    failure.value = undefined;
    visit.value++;
    try {
      await load();
    } catch (error) {
      replies.forget(words.value[place.value]?.wordId ?? 0); // should it be unfit, the next try asks anew
      failure.value =
        words.value.length || needsLogin(error) ? (error as Error) : new ApiError(-1, "题目列表加载失败，请重试");
      return false;
    }
    void fetchAhead(visit.value);
    return true;
  }
  /** One after the other, so that whatever she taps meanwhile needn't wait. What can't be had now is asked for in its turn. */
  async function fetchAhead(during: number) {
    const coming = words.value.slice(place.value + 1, place.value + 1 + fetchedAhead);
    try {
      for (const [turn, { wordId }] of coming.entries()) {
        if (isLeft || during !== visit.value) return; // the next question goes on with it
        await replies.get(wordId);
        if (turn < 4) details.get(wordId).catch(noteMistake); // she is told in its turn
      }
    } catch (error) {
      noteMistake(error);
      // No network: she goes on with what is there.
    }
  }
  function fail(text: string) {
    question.value = undefined;
    failure.value = new ApiError(-1, text);
  }
  return { question, state, failure, visit, open, fail };
}

/** The words without those that have no sentence, where the practice needs one. She is told how many go. */
export async function askableWords(wordIds: string, asked: number, needs: readonly Material[]) {
  if (!needs.includes("sentence") || !asked) return getWordDetailsV3({ wordIds, review: 0 });
  const found = await getWordDetailsV3({ wordIds, review: 0, having: "sentence" });
  const left = asked - found.list.length;
  if (!found.list.length) showToast("这些单词都没有例句，换一种练习吧");
  else if (left && !isFromBefore(found)) showToast(`${left}个单词没有例句，这次不练`);
  return found;
}

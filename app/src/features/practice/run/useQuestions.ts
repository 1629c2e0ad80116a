import { ref, shallowRef, type Ref } from "vue";
import { ApiError } from "../../../core/ApiError";
import { getWordDetailsV3, getWordDetailV2 } from "../../../core/calls/words";
import { useLoad } from "../../../core/useLoad";
import { showToast } from "../../../platform/dialogs";
import { ahead } from "../../../study/ahead";
import { plainText } from "../../../study/markup";
import { marksRead } from "../../words";
import { createQuestionDetails, validateQuestionDetail, type Material, type PracticeWordEntry } from "../question";

export const needsLogin = (error: unknown) => error instanceof ApiError && error.isNeedLogin;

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
  const details = createQuestionDetails(async (wordId) => {
    const pool = words.value.map((entry) => entry.wordId).join("|");
    const entry = words.value.find((one) => one.wordId === wordId)!;
    const { wordInfo } = await getWordDetailV2(wordId, pool);
    if (wordInfo) marksRead([wordInfo]);
    const detail = validateQuestionDetail(wordInfo, entry, needs());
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
      failure.value =
        words.value.length || needsLogin(error) ? (error as Error) : new ApiError(-1, "题目列表加载失败，请重试");
      return false;
    }
    // A tunnel stops no run. What can't be had now is asked for in its turn.
    for (const { wordId } of words.value.slice(place.value + 1, place.value + 5))
      details.get(wordId).catch(() => undefined);
    return true;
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
  else if (left) showToast(`${left}个单词没有例句，这次不练`);
  return found;
}

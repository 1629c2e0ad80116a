import { computed, shallowRef, type Ref } from "vue";
import { addSentenceReading } from "../../../core/calls/sentences";
import { noteMistake } from "../../../core/mistakes";
import { showToast } from "../../../platform/dialogs";
import { saveFavoriteReading, type FavoriteEvaluation } from "../../../study/favoriteSentences";
import type { ReadQuestion } from "../../speech";
import type { SentenceQuestion } from "./question";

/** Reading a sentence aloud. How well she reads one from a film is kept with it; `kept` hears of it while she is there. */
export function useKeptReading(
  question: Readonly<Ref<SentenceQuestion | undefined>>,
  isShown: Readonly<Ref<boolean>>,
  kept: (score: number) => void,
) {
  /** As the read-aloud exercise takes it. A change of the mark alone doesn't begin the reading anew. */
  const readQuestion = computed((): ReadQuestion | undefined => {
    const read = question.value;
    return (
      read && {
        get type() {
          return read.type;
        },
        source: read.favorite?.source,
        sentence: { enContent: read.enContent, cnContent: read.meaning, detail: read.detail as never },
      }
    );
  });

  const saving = shallowRef<SentenceQuestion>();
  const isSaving = computed(() => saving.value !== undefined && saving.value === question.value);
  async function keepReading(result: FavoriteEvaluation) {
    const read = question.value;
    if (!read || saving.value === read) return;
    if (!read.favorite) {
      // It counts in her study report.
      const scoreInfo = JSON.stringify({ url: "", ...result });
      return void addSentenceReading({ scoreInfo, sentence: read.enContent }).catch(noteMistake);
    }
    saving.value = read;
    const isHere = () => question.value === read && isShown.value;
    try {
      const isSaved = await saveFavoriteReading(read.favorite, result);
      if (!isHere()) return;
      kept(result.scoreInfo?.[0] ?? 0);
      if (isSaved) showToast("评测结果已保存", "success");
    } catch (error) {
      console.warn(error);
      if (isHere()) showToast("评测结果保存失败，请重试");
    } finally {
      if (saving.value === read) saving.value = undefined;
    }
  }
  return { readQuestion, keepReading, isSaving };
}

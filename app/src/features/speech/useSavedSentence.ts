import { onScopeDispose, ref, shallowRef } from "vue";
import { getSentenceDetail, removeSentence, saveSentence } from "../../core/calls/sentences";
import { noteMistake } from "../../core/mistakes";
import { showToast } from "../../platform/dialogs";
import type { LineToken } from "../../study/lineWords";

/** The words of a sentence with their roles, and whether the learner has saved it. What comes late is dropped. */
export function useSavedSentence(said: { saved: string; removed: string }) {
  const tokens = shallowRef<readonly LineToken[]>([]);
  /** Of her saved copy; 0 when she has none. */
  const savedId = ref(0);
  let text = "";
  let word = "";
  let newest = 0;
  onScopeDispose(() => newest++);

  async function ask(keepTokens = false) {
    const mine = newest;
    const { id, sentence } = await getSentenceDetail({ sentence: text, word });
    if (mine !== newest) return;
    savedId.value = id;
    if (!keepTokens && sentence?.detail.length) tokens.value = sentence.detail;
  }

  /** `known` are tokens that came with the sentence. */
  async function load(sentence: string, ofWord = "", known: readonly LineToken[] = []) {
    newest++;
    [text, word] = [sentence, ofWord];
    savedId.value = 0;
    tokens.value = known;
    // It can be read aloud without its roles.
    if (text) await ask(known.length > 0).catch(noteMistake);
  }

  async function toggle() {
    const mine = newest;
    if (savedId.value) {
      await removeSentence({ id: savedId.value });
      if (mine !== newest) return;
      savedId.value = 0;
      showToast(said.removed);
    } else if ((await saveSentence({ enContent: text, word })) === 1 && mine === newest) {
      showToast(said.saved);
      await ask(true);
    }
  }
  return { tokens, savedId, load, toggle };
}
export type SavedSentence = ReturnType<typeof useSavedSentence>;

import type { SentenceToken } from "@velmo/protocol";
import { onScopeDispose, ref, shallowRef } from "vue";
import { getSentenceDetail, removeSentence, saveSentence } from "../../core/calls/sentences";
import { showToast } from "../../platform/dialogs";

/** A word of a sentence; a book's sentence also tells which words are the unit's and the book's. */
export type ReadToken = Pick<SentenceToken, "text"> & Partial<SentenceToken> & { unit?: unknown; book?: unknown };

/** The words of a sentence with their roles, and whether the learner has saved it. What comes late is dropped. */
export function useSavedSentence(said: { saved: string; removed: string }) {
  const tokens = shallowRef<readonly ReadToken[]>([]);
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

  /** `known` are tokens that came with the sentence; without any it shows its words as they stand. */
  async function load(sentence: string, ofWord = "", known: readonly ReadToken[] = []) {
    newest++;
    [text, word] = [sentence, ofWord];
    savedId.value = 0;
    tokens.value = known.length
      ? known
      : text
          .split(/\s+/)
          .filter(Boolean)
          .map((part) => ({ text: part }));
    // It can be read aloud without its roles.
    if (text) await ask(known.length > 0).catch(() => undefined);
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

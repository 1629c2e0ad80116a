import { computed, onScopeDispose, ref, shallowRef, watch } from "vue";
import { reportFailure } from "./showMessageToast";

const pageSize = 20;
const waitMs = 500;

/**
 * Finds while she types. A word is typed within a breath, so the question waits for it; an answer to an older text is
 * dropped, and a further page that doesn't come can be asked for again.
 */
export function useSearch<Hit>(find: (text: string, pageNum: number) => Promise<{ list: Hit[] }>) {
  const text = ref("");
  const found = shallowRef<Hit[]>();
  const searching = ref(false);
  const pagesRead = ref(0);
  let newest = 0;
  let waiting: ReturnType<typeof setTimeout> | undefined;

  async function read(pageNum: number) {
    const mine = ++newest;
    searching.value = true;
    try {
      const { list } = await find(text.value.trim(), pageNum);
      if (mine !== newest) return;
      found.value = pageNum === 1 ? list : [...(found.value ?? []), ...list];
      pagesRead.value = pageNum;
    } catch (error) {
      if (mine === newest && pageNum === 1) found.value = undefined; // they were another word's
      throw error;
    } finally {
      if (mine === newest) searching.value = false;
    }
  }

  watch(text, () => {
    clearTimeout(waiting);
    newest++;
    const isWanted = Boolean(text.value.trim());
    searching.value = isWanted;
    if (!isWanted) found.value = undefined;
    else waiting = setTimeout(() => read(1).catch(reportFailure), waitMs);
  });
  onScopeDispose(() => {
    newest++;
    clearTimeout(waiting);
  });

  const hasMore = computed(() => found.value !== undefined && found.value.length === pagesRead.value * pageSize);
  return {
    text,
    found,
    searching,
    hasMore,
    /** The next page, unless one is on its way. */
    readMore: async () => (hasMore.value && !searching.value ? read(pagesRead.value + 1) : undefined),
    /** Without waiting: she has pressed the key. */
    searchNow() {
      clearTimeout(waiting);
      return text.value.trim() ? read(1) : undefined;
    },
  };
}

/*
 * Derives the levels, their categories and the books on show from one catalogue reply, so a change
 * of level or category sends no request. A search asks the server instead and keeps its list in
 * found, beside the catalogue's books; closing it drops that list and loads the catalogue again.
 * Choosing a book adds it on the server and then leaves the page.
 */
import type { BookRecord } from "@velmo/protocol";
import { computed, ref } from "vue";
import { trackEvent } from "../../core/analytics";
import { sendFeedback } from "../../core/calls/accounts";
import { addUserBook, listCatalogueBooks, searchCatalogueBooks } from "../../core/calls/books";
import { useBusy } from "../../core/useBusy";
import { useLoad } from "../../core/useLoad";
import { hideLoading, showLoading, showToast } from "../../platform/dialogs";
import { getCurrentPage, navigateBack } from "../../platform/pages/stack";

/** The catalogue by levels and categories, and a search through all of it by name. */
export function useCatalogue() {
  const { reply, state, refusal, load } = useLoad(() => listCatalogueBooks());
  const levels = computed(() =>
    (reply.value?.levelNames ?? []).flatMap((name) =>
      reply.value!.levelMap[name] ? [{ name, ...reply.value!.levelMap[name] }] : [],
    ),
  );

  const chosenLevel = ref("");
  // Before a choice, or when the chosen level isn't in the reply, the first level stands in.
  const level = computed(() => levels.value.find(({ name }) => name === chosenLevel.value) ?? levels.value[0]);
  const levelName = computed({
    get: () => level.value?.name ?? "",
    set: (name) => {
      chosenLevel.value = name;
      chosenCategory.value = "";
    },
  });
  const chosenCategory = ref("");
  const categories = computed(() => (level.value?.hasChildren === 1 ? level.value.categoryNames : []));
  const category = computed({
    get: () => (categories.value.includes(chosenCategory.value) ? chosenCategory.value : (categories.value[0] ?? "")),
    set: (name) => (chosenCategory.value = name),
  });
  // A level without categories has "" as its category, and then its own booksList is shown.
  const books = computed(() => (category.value ? level.value!.booksMap[category.value] : level.value?.booksList) ?? []);

  const isSearching = ref(false);
  const text = ref("");
  const found = ref<BookRecord[]>();
  const askedFor = ref("");
  const searching = useBusy();
  // Raised by each search and each closing. An answer whose number is no longer the newest is
  // dropped, so a slow reply can't refill found after closeSearch has emptied it.
  let newest = 0;
  async function search() {
    const bookSearch = text.value.trim();
    if (!bookSearch) return closeSearch();
    const mine = ++newest;
    await searching.busily(async () => {
      const { list } = await searchCatalogueBooks({ bookSearch });
      if (mine !== newest) return;
      found.value = list;
      askedFor.value = bookSearch;
    });
  }
  // Holds only while the text is still the one that was answered: once she types on, the empty
  // list says nothing about the new words.
  const isMissing = computed(() => found.value?.length === 0 && text.value.trim() === askedFor.value);
  const wishing = useBusy();
  const wishForBook = () =>
    wishing.busily(async () => {
      await sendFeedback({ content: `找课本：${askedFor.value}` });
      showToast("我们已经收到🫡，感谢您的反馈");
    });
  function closeSearch() {
    newest++;
    isSearching.value = false;
    text.value = "";
    found.value = undefined;
    return load();
  }

  const { busily } = useBusy();
  /** A tap is the choice: the book becomes the main one, and she is back where she came from. */
  const choose = (bookId: string) =>
    busily(async () => {
      // Remembered before the request: if she has moved to another page meanwhile, going back
      // would close that one.
      const here = getCurrentPage();
      showLoading();
      try {
        await addUserBook({ bookId });
        trackEvent("plan_saved", "WORD_STUDY", { contentId: bookId, result: "book_selected" });
        if (here === getCurrentPage()) navigateBack();
      } finally {
        hideLoading();
      }
    });

  return {
    state,
    refusal,
    load,
    levels,
    levelName,
    categories,
    category,
    books,
    isSearching,
    text,
    found,
    isAsking: searching.busy,
    search,
    closeSearch,
    isMissing,
    wishForBook,
    choose,
  };
}

/*
 * Reads a learner's word or sentence books together with their labels and pending marks, and
 * derives from that one reply what the shelf shows. The books are first parted into textbooks and
 * her own, then narrowed by label and search text. Filters and counts are computed, so a new label
 * put in by takeLabel reaches them without another load. What differs between the two kinds stands
 * in the shelves table.
 */
import type { BookKind, BookLabelAssignment, BookRecord, Reply } from "@velmo/protocol";
import { computed, ref } from "vue";
import { getMyBooks, listBookLabels, listPendingBooks } from "../../core/calls/books";
import { listSentenceBooks } from "../../core/calls/sentences";
import { links, sentenceBookSources as sources } from "../../core/links";
import { noteMistake } from "../../core/mistakes";
import { useBusy } from "../../core/useBusy";
import { useLoad } from "../../core/useLoad";
import { navigateTo } from "../../platform/pages/stack";
import { countShelfLabels, filterShelfBooks, isEditable, isTextbook } from "./shelf";

/** What a shelf holds and how it speaks of it. */
const shelves = {
  word: {
    kind: "word",
    book: "词书",
    load: () => getMyBooks({ isSys: 1 }),
    link: ({ id }: ShelfBook) => links.book({ bookId: id, from: 1 }),
  },
  sentence: {
    kind: "sentence",
    book: "句本",
    load: () => listSentenceBooks(),
    // The id is looked at first: "0" opens the favourites whatever sys says, and sys decides
    // between textbook and own book for the others.
    link: ({ id, sys }: ShelfBook) =>
      links.sentenceBook(id === "0" ? sources.saved : sys === 1 ? sources.textbook : sources.own, { bookId: id }),
  },
} satisfies Record<
  BookKind,
  { kind: BookKind; book: string; load: () => Promise<{ list: BookRecord[] }>; link: (book: ShelfBook) => string }
>;
type ShelfBook = Pick<BookRecord, "id" | "sys">;
export type Shelf = ReturnType<typeof useShelf>;

/** A learner's own books with their labels, and which of them she wants to see. */
export function useShelf(kind: BookKind) {
  const shelf = shelves[kind];
  const { reply, state, refusal, load } = useLoad(async () => {
    // Labels and marks only help; the books are there without them.
    const [{ list }, labels, pending] = await Promise.all([
      shelf.load(),
      listBookLabels().catch(noteMistake),
      listPendingBooks().catch(noteMistake),
    ]);
    // Without a pending list the set is empty, and no book counts as pending.
    return {
      books: list,
      labels,
      pending: new Set(pending?.list.filter((book) => book.kind === kind).map(({ bookId }) => bookId)),
    };
  });

  const { busy: labelsLoading, busily } = useBusy();
  const reloadLabels = () => busily(load);
  /** A book's label as the server has just set it. */
  function takeLabel({ labels: all, ...assignment }: Reply<"/kq/seed/word/book/labels/set">) {
    const { labelId } = assignment;
    // Labels must have been read before this. The book's old assignment goes out first, so it
    // never has two; with no labelId or 0 nothing is put in its place, and the book becomes
    // uncategorized.
    const others = reply.value!.labels!.assignments.filter(({ bookId }) => bookId !== assignment.bookId);
    reply.value!.labels = { labels: all, assignments: labelId ? [...others, { ...assignment, labelId }] : others };
  }

  const books = computed(() => reply.value?.books ?? []);
  const labels = computed(() => reply.value?.labels?.labels);
  const assignments = computed(
    () => new Map(reply.value?.labels?.assignments.map((one): [string, BookLabelAssignment] => [one.bookId, one])),
  );
  /** Textbooks stand apart from her own books. */
  const showsTextbooks = ref(false);
  const onShelf = computed(() => books.value.filter((book) => isTextbook(book) === showsTextbooks.value));
  const editable = computed(() => onShelf.value.filter(isEditable));
  // The total is overwritten on purpose of the order here: all counts the whole shelf, the rest
  // only editable books. Two unlabelled books beside the favourites give all 3 and uncategorized
  // 2.
  const counts = computed((): Record<string, number> => ({
    ...countShelfLabels(editable.value, assignments.value),
    all: onShelf.value.length,
  }));

  const search = ref("");
  const chosenLabel = ref("all");
  /** A label that is gone filters nothing, and textbooks have none. */
  const label = computed({
    // Only labels that some editable book carries are in the counts, besides all and
    // uncategorized. The choice itself is kept, so it holds again when she returns from the
    // textbooks.
    get: () => (!showsTextbooks.value && chosenLabel.value in counts.value ? chosenLabel.value : "all"),
    set: (chosen) => (chosenLabel.value = chosen),
  });
  const shown = computed(() =>
    filterShelfBooks(
      label.value === "all" ? onShelf.value : editable.value,
      search.value,
      label.value,
      assignments.value,
    ),
  );
  function showAll() {
    search.value = "";
    label.value = "all";
    showsTextbooks.value = false;
  }

  return {
    ...shelf,
    state,
    refusal,
    load,
    books,
    onShelf,
    showsTextbooks,
    /** Missing while they couldn't be read. */
    labels,
    labelsLoading,
    reloadLabels,
    takeLabel,
    labelOf: (bookId: string) => assignments.value.get(bookId),
    isPending: (bookId: string) => reply.value?.pending.has(bookId) ?? false,
    counts,
    search,
    label,
    shown,
    showAll,
    // A book that isn't in the loaded list is opened by its id alone, without sys, and so isn't
    // taken for a textbook.
    open: (bookId: string) => navigateTo(shelf.link(books.value.find(({ id }) => id === bookId) ?? { id: bookId })),
  };
}

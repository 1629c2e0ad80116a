import type { BookKind, BookLabelAssignment, BookRecord } from "@velmo/protocol";
import { newRequestId } from "@velmo/rules";
import { computed, ref } from "vue";
import { addUserBook, createBook, getMyBooks, listBookLabels, listPendingBooks, removeBook, setBookLabel, updateUserBook } from "../../core/calls/books";
import { reportFailure } from "../../core/showMessageToast";
import { useLoad } from "../../core/useLoad";
import { actionSheet, confirmDialog, promptDialog, showToast } from "../../platform/dialogs";
import { addressWith } from "../../platform/pages/address";
import { navigateTo } from "../../platform/pages/stack";
import { countShelfLabels, filterShelfBooks } from "./shelf";

/** What a shelf holds and how it speaks of it. */
export const shelves = {
  word: { book: "词书", load: () => getMyBooks({ isSys: 1 }), page: "/pagesD/ipa_home/words/bookWords", from: 1 },
} satisfies Partial<Record<BookKind, { book: string; load: () => Promise<{ list: BookRecord[] }>; page: string; from: number }>>;
export type ShelfKind = keyof typeof shelves;

/** A learner's own books: to find, label, make, name and remove them. */
export function useShelf(kind: ShelfKind) {
  const shelf = shelves[kind];
  const { reply, state, load } = useLoad(async () => {
    // Labels and marks only help; the books are there without them.
    const [{ list }, labels, pending] = await Promise.all([shelf.load(), listBookLabels().catch(() => undefined), listPendingBooks().catch(() => undefined)]);
    return { books: list, labels, pending: new Set(pending?.list.filter((book) => book.kind === kind).map(({ bookId }) => bookId)) };
  });

  const books = computed(() => reply.value?.books ?? []);
  const labels = computed(() => reply.value?.labels?.labels ?? []);
  const assignments = computed(() => new Map(reply.value?.labels?.assignments.map((one): [string, BookLabelAssignment] => [one.bookId, one])));
  const counts = computed(() => countShelfLabels(books.value, assignments.value));

  const search = ref("");
  const chosenLabel = ref("all");
  /** A label that is gone filters nothing. */
  const label = computed({ get: () => (chosenLabel.value in counts.value ? chosenLabel.value : "all"), set: (chosen) => (chosenLabel.value = chosen) });
  const shown = computed(() => filterShelfBooks(books.value, search.value, label.value, assignments.value));
  function showAll() {
    search.value = "";
    label.value = "all";
  }

  const open = (bookId: string) => navigateTo(addressWith(shelf.page, { from: shelf.from, bookId }));

  /** However often it has to be tried, one wish makes one book. */
  async function create() {
    const requestId = newRequestId("book");
    let bookName = "";
    for (;;) {
      const typed = await promptDialog({
        title: `新建${shelf.book}`,
        value: bookName,
        placeholder: `给${shelf.book}起个名字`,
        maxLength: 30,
        confirm: `创建${shelf.book}`,
      });
      if (typed === undefined) return;
      bookName = typed.trim();
      if (!bookName) {
        showToast(`请输入${shelf.book}名称`);
        continue;
      }
      try {
        const { bookId } = await createBook({ requestId, bookName, kind });
        showAll();
        return await open(bookId);
      } catch (error) {
        reportFailure(error);
      }
    }
  }

  async function rename({ id, bookName }: BookRecord) {
    const name = (await promptDialog({ title: `${shelf.book}名称`, value: bookName, maxLength: 30, confirm: "保存名称" }))?.trim();
    if (!name || name === bookName) return;
    await updateUserBook({ bookId: id, bookName: name, isSys: 1 });
    await load();
    showToast("名称已保存");
  }

  async function chooseLabel({ id }: BookRecord) {
    const names = labels.value.map(({ name }) => name);
    const chosen = await actionSheet(["未分类", ...names, "＋ 输入新标签"], `设置${shelf.book}标签`);
    if (chosen === undefined) return;
    const labelName =
      chosen > names.length
        ? (await promptDialog({ title: "新标签", placeholder: "例如：考试、旅行、日常积累", maxLength: 20, confirm: "保存标签" }))?.trim()
        : (names[chosen - 1] ?? "");
    if (labelName === undefined) return;
    const { labelId } = await setBookLabel({ bookId: id, labelName });
    await load();
    showToast(labelId ? `${shelf.book}标签已保存` : "已移至未分类");
  }

  async function makeMain({ id }: BookRecord) {
    await addUserBook({ bookId: id });
    await load();
    showToast("已设置为主词书");
  }

  async function remove({ id }: BookRecord) {
    if (!(await confirmDialog({ title: `移除${shelf.book}`, text: `确认移除这本${shelf.book}？学习记录会保留。`, danger: true }))) return;
    await removeBook({ bookId: id });
    await load();
  }

  async function openSettings(book: BookRecord) {
    const entries = [
      { text: "修改名称", run: rename },
      { text: `设置标签（${assignments.value.get(book.id)?.labelName ?? "未分类"}）`, run: chooseLabel },
      ...(kind === "word" && book.type !== 1 ? [{ text: "设为主词书", run: makeMain }] : []),
      { text: `移除${shelf.book}`, danger: true, run: remove },
    ];
    const chosen = await actionSheet(entries, book.bookName);
    if (chosen !== undefined) await entries[chosen]!.run(book);
  }

  return { shelf, reply, state, load, books, shown, labels, assignments, counts, search, label, showAll, open, create, openSettings };
}

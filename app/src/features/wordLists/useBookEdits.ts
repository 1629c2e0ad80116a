/*
 * Changes the words of an open book by calls to the server: their meaning, spelling, order, unit
 * or familiarity, or whether they stay in the book. A single word comes from the caller; a change
 * of many takes the picked rows that are in sight. Once a call has succeeded, `read` loads the
 * unit again, so the screen shows what the server holds. A dragged order goes the other way: the
 * rows move first, and are read again only when saving fails.
 */
import type { BookWordEntry } from "@velmo/protocol";
import { meaningOf } from "@velmo/rules";
import { computed, ref } from "vue";
import {
  batchUpdateWordTag,
  getSelfBooks,
  manageBookUnits,
  removeNewWord,
  updateNewWord,
} from "../../core/calls/books";
import { addUserWord, batchUpdateFamiliarity, collectWords } from "../../core/calls/words";
import { useAppSettingStore } from "../../core/appSetting";
import { promptAndSave } from "../../core/promptAndSave";
import { readWord } from "../../study/readWord";
import { wish } from "../../core/wish";
import { actionSheet, confirmDialog, showToast } from "../../platform/dialogs";
import { openOver } from "../../platform/pages/over";
import { moved } from "../../ui/useRowMoves";
import { marksOutdated } from "../words";
import { chooseUnit } from "./chooseUnit";
import MeaningDialog from "./MeaningDialog.vue";
import type { Book } from "./useBook";
import type { useWordRows } from "./useWordRows";

type Rows = ReturnType<typeof useWordRows<BookWordEntry>>;

/** What a learner changes in a book: one word, or all that she has picked. After each change the unit is read anew. */
export function useBookEdits(book: Book, rows: Rows, read: () => Promise<unknown>) {
  const setting = useAppSettingStore();

  /** Her own meaning of a word, a line for each. */
  function editWord(word: BookWordEntry) {
    const first = meaningOf(readWord(word), setting.simpleTrans).join("\n");
    const close = openOver(MeaningDialog, () => ({
      first,
      onSave: async (lines) => {
        await saveWordMeaning(word, lines); // refused: what she wrote stays
        // Closing comes before reading, so a failed read can't leave the dialog open over a
        // meaning that is already stored.
        close();
        await read();
      },
    }));
  }
  /** Without lines the dictionary's meaning is back. */
  async function saveWordMeaning(word: BookWordEntry, lines: string[]) {
    // Two lines travel as one JSON array in a string; no lines travel as an empty string, not as
    // "[]".
    const trans = lines.length ? JSON.stringify(lines) : "";
    await addUserWord({
      bookId: book.bookId,
      unitName: book.unit.value?.name ?? "",
      wordId: word.wordId,
      changeTrans: 1,
      trans,
    });
  }

  async function changeNewWord({ bookWordId, word }: BookWordEntry) {
    const question = { title: "修改单词", value: word, placeholder: "输入单词", maxLength: 100, confirm: "确认修改" };
    let isChanged = false;
    await promptAndSave(question, async (typed) => {
      const spelling = typed.trim();
      // The flag lives outside the callback because the read waits until the prompt is done.
      // Typing " cat " for "cat" trims to the same word: no call, no read.
      isChanged = spelling !== "" && spelling !== word;
      if (isChanged) await updateNewWord({ bookId: book.bookId, bookWordId, word: spelling });
      return true;
    });
    if (isChanged) await read();
  }

  async function remove(bookWordIds: number[], question: { title?: string; text: string }) {
    if (!(await confirmDialog({ ...question, danger: true }))) return;
    await removeNewWord({ bookWordIds: bookWordIds.join(",") });
    showToast("移除单词成功🍄");
    await read();
  }

  /** The order of the shown unit, as the server has it and as she wishes it. The server refuses to change an order that it doesn't have. */
  let unitOrder = { unitId: "", stored: [] as number[], wished: [] as number[] };
  // Taken from `all`, not `shown`, since the order sent has to name the words of the whole unit.
  const idsNow = () => rows.all.value.map(({ bookWordId }) => bookWordId);
  // `from` and `to` count places in `all`, so they fit only while no filter or chosen sort is on;
  // `canMove` in useBookWords sees to that.
  async function saveDraggedOrder(from: number, to: number) {
    const ids = idsNow();
    const unitId = book.unit.value!.key;
    // Rows that no longer match the last wish came from elsewhere, such as another unit or a new
    // read, and start a new record. If they match, the record stays, and with it the order last
    // confirmed.
    if (String(ids) !== String(unitOrder.wished)) unitOrder = { unitId, stored: ids, wished: ids };
    // Held on its own, because a later drag may replace `unitOrder` while this save is still under
    // way.
    const order = unitOrder;
    rows.arrange(moved(rows.all.value, from, to));
    try {
      await wish(order, "wished", idsNow(), async (contentIds) => {
        await manageBookUnits({
          bookId: book.bookId,
          kind: "word",
          action: "reorderWords",
          unitId,
          previousIds: order.stored,
          contentIds,
        });
        // Moves on only after the server has accepted: from 1,2,3 to 2,1,3, the next save names
        // 2,1,3 as previous.
        order.stored = contentIds;
        showToast("单词顺序已保存");
      });
    } catch (error) {
      // Puts the server's order back in place of the refused one; the error still goes on to the
      // caller.
      await read();
      throw error;
    }
  }

  const isBatch = ref(false);
  function toggleBatchMode() {
    isBatch.value = !isBatch.value;
    rows.selected.value = "";
    rows.picked.value = new Set();
  }

  /** Runs a change of all picked words, when there are any and she means it. */
  async function withPicked(change: (words: BookWordEntry[]) => Promise<string | undefined>, question?: string) {
    // Fixed before the question is asked, so the change gets the words that were picked at that
    // moment.
    const words = rows.pickedRows.value;
    if (!words.length) return showToast("未选择单词🍄");
    if (question && !(await confirmDialog(question))) return;
    const done = await change(words);
    // No message means that she backed out or nothing was done: her picks stay and nothing is
    // read.
    if (!done) return;
    marksOutdated(words);
    showToast(done);
    rows.picked.value = new Set();
    await read();
  }
  const idsOf = (words: BookWordEntry[], between: string) => words.map(({ wordId }) => wordId).join(between);

  return {
    editWord,
    changeNewWord,
    saveDraggedOrder,
    removeWord: (word: { bookWordId: number }) => remove([word.bookWordId], { text: "确定要删除吗?" }),
    isBatch,
    toggleBatchMode,
    pickedCount: computed(() => rows.pickedRows.value.length),
    removePickedWords: () => {
      const ids = rows.pickedRows.value.map(({ bookWordId }) => bookWordId);
      const question = { title: `删除${ids.length}个单词`, text: "无法恢复，确认删除🍄" };
      return ids.length ? remove(ids, question) : showToast("未选择单词🍄");
    },
    collectPickedWords: () =>
      withPicked(async (words) => {
        await collectWords({ wordIds: idsOf(words, "|") });
        return "收藏成功✨";
      }, "确认收藏🌟"),
    /** 2 marks them as 很熟, 3 takes that mark away. */
    batchSetFamiliarity: (type: 2 | 3) =>
      withPicked(async (words) => {
        await batchUpdateFamiliarity({ wordIds: idsOf(words, ","), bookId: book.bookId, type });
        return "操作成功🍄";
      }, "确认操作🍄"),
    /** Into a unit of one of her own books: within this book they move, into another they are filed as well. */
    batchChangeTag: () =>
      withPicked(async (words) => {
        const { list: books } = await getSelfBooks();
        if (!books.length) return void showToast("还没有自建词书");
        const chosenBook =
          books[
            (await actionSheet(
              books.map(({ bookName }) => bookName),
              "选择自建词书 📖",
            )) ?? -1
          ];
        // A dismissed sheet gives index -1, hence no book.
        if (!chosenBook) return undefined;
        const isHere = chosenBook.bookId === book.bookId;
        const unit = await chooseUnit(chosenBook.bookId, isHere ? book.unit.value?.key : undefined);
        if (!unit) return undefined;
        // Moving names the entries in this book (`bookWordId`); filing into another book names the
        // words themselves (`wordId`).
        if (isHere) {
          await manageBookUnits({
            bookId: book.bookId,
            kind: "word",
            action: "moveContents",
            targetUnitId: unit.id,
            contentIds: words.map(({ bookWordId }) => bookWordId),
          });
          return `已移动到“${unit.name}”`;
        }
        await batchUpdateWordTag({ wordIds: idsOf(words, ","), bookId: chosenBook.bookId, tagId: unit.id });
        return "操作成功🍄";
      }),
  };
}

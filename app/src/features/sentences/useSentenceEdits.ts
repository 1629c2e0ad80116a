import type { SentenceRecord } from "@velmo/protocol";
import { computed } from "vue";
import { ApiError } from "../../core/ApiError";
import { manageBookUnits } from "../../core/calls/books";
import { moveSentences, saveSentenceOrder, updateBookSentence } from "../../core/calls/sentences";
import { useBusy } from "../../core/useBusy";
import { actionSheet, confirmDialog, showToast } from "../../platform/dialogs";
import { openOver } from "../../platform/pages/over";
import { confirmExit, useExitGuard } from "../../ui/exitGuard";
import { moved } from "../../ui/useRowMoves";
import { chooseUnit, MeaningDialog } from "../wordLists";
import { askSentenceFamiliarity } from "./familiarity";
import type { SentenceBook } from "./useSentenceBook";
import type { SentenceList } from "./useSentenceList";

/**
 * What a learner changes in a unit. However she filters and arranges it here, the server is told which sentence she means
 * by its place there, and by its English. Order and removals wait until she saves them.
 */
export function useSentenceEdits(book: SentenceBook, list: SentenceList, read: () => Promise<unknown>) {
  const { busy, busily } = useBusy();
  /** As the server has them. */
  const stored = computed(() => book.reply.value?.sentences ?? []);
  const placeOf = (sentence: SentenceRecord) => stored.value.findIndex(({ id }) => id === sentence.id);
  const named = (sentence: SentenceRecord) => ({
    id: book.reply.value!.id!,
    sentenceIndex: placeOf(sentence),
    enContent: sentence.enContent,
  });

  /** What the server has taken holds in its own list, too: that one is printed, and shown again. */
  function change(which: (sentence: SentenceRecord) => boolean, what: Partial<SentenceRecord>) {
    for (const sentence of stored.value) if (which(sentence)) Object.assign(sentence, what);
    list.change(which, what);
  }

  /** What another phone has changed meanwhile is shown when the server refuses for it, so that she can try again. */
  async function orReadAnew(change: Promise<unknown>) {
    try {
      await change;
    } catch (error) {
      if (error instanceof ApiError && error.isRefusal) await read();
      throw error;
    }
  }

  async function mark(sentence: SentenceRecord) {
    const familiarType = await askSentenceFamiliarity(sentence.type);
    if (familiarType === undefined || familiarType === sentence.type) return;
    await orReadAnew(updateBookSentence({ ...named(sentence), familiarType }));
    // The same sentence may stand here twice.
    change(({ enContent }) => enContent === sentence.enContent, { type: familiarType });
    list.refresh();
  }

  function editMeaning(sentence: SentenceRecord) {
    const close = openOver(MeaningDialog, () => ({
      first: sentence.meaning,
      ofSentence: true,
      onSave: async (lines) => {
        const cnContent = lines.join(" ");
        if (!cnContent) return showToast("释义不能为空");
        if (cnContent.length > 500) return showToast("500个字符以内");
        await orReadAnew(updateBookSentence({ ...named(sentence), cnContent })); // refused: what she wrote stays
        close();
        change(({ id }) => id === sentence.id, { meaning: cnContent });
        showToast("修改释义成功🍄");
      },
    }));
  }

  const isArranged = computed(
    () =>
      list.mode.value === "edit" &&
      (list.all.value.length !== stored.value.length ||
        list.all.value.some((sentence, place) => placeOf(sentence) !== place)),
  );
  useExitGuard("edit", () => isArranged.value);

  async function remove(sentence: SentenceRecord) {
    if (!(await confirmDialog({ text: "确认要移除🍄", danger: true }))) return;
    list.arrange(list.all.value.filter(({ id }) => id !== sentence.id));
  }
  const move = (from: number, to: number) => list.arrange(moved(list.all.value, from, to));

  async function saveArrangement() {
    if (!isArranged.value) return;
    await saveSentenceOrder({
      id: book.reply.value!.id!,
      passage: JSON.stringify(list.all.value.map(placeOf)),
      enContents: stored.value.map(({ enContent }) => enContent),
    });
  }
  const saveAndLeave = () =>
    busily(async () => {
      await orReadAnew(saveArrangement());
      await read();
      list.forget();
      showToast("保存成功🍄");
    });

  /** False when she would rather go on. */
  async function leave() {
    if (isArranged.value && !(await confirmExit("edit"))) return false;
    list.forget();
    list.take(stored.value);
    return true;
  }

  async function askTarget() {
    if (book.hasTags) return chooseUnit(book.bookId, book.unit.value?.key);
    const others = book.units.value.filter(({ key }) => key !== book.unit.value?.key);
    const place = await actionSheet(
      others.map(({ name }) => name),
      "选择单元",
    );
    return place === undefined ? undefined : { id: others[place]!.key, name: others[place]!.name };
  }
  /** Picked sentences go to the end of another unit, once the server has the order in which they stand here. */
  const movePicked = () =>
    busily(async () => {
      const moving = list.all.value.flatMap((sentence, index) =>
        list.pickedRows.value.includes(sentence) ? [{ index, enContent: sentence.enContent }] : [],
      );
      if (!moving.length) return showToast(book.isManaged ? "请选择句子" : "未选择句子");
      const target = await askTarget();
      if (!target) return;
      const id = book.reply.value!.id!;
      try {
        await saveArrangement();
        if (book.isManaged)
          await manageBookUnits({
            bookId: book.bookId,
            kind: "sentence",
            action: "moveContents",
            contentId: id,
            targetUnitId: target.id,
            sentences: moving,
          });
        else
          await moveSentences({
            id,
            moveIds: moving.map(({ index }) => index),
            enContents: moving.map(({ enContent }) => enContent),
            targetId: target.id,
          });
        showToast(book.isManaged ? `已移动到“${target.name}”` : "移动句子成功🌟");
      } finally {
        await read();
      }
    });

  return {
    change,
    busy,
    stored,
    placeOf,
    named,
    orReadAnew,
    mark,
    editMeaning,
    remove,
    move,
    saveAndLeave,
    leave,
    movePicked,
  };
}
export type SentenceEdits = ReturnType<typeof useSentenceEdits>;

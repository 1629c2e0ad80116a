import type { SentenceRecord } from "@velmo/protocol";
import { ref } from "vue";
import { postUnitContents } from "../../core/calls/books";
import { importSentences, importSentencesFromImage, rewriteSentence } from "../../core/calls/sentences";
import { useRetries } from "../../core/useRetries";
import { actionSheet, showToast } from "../../platform/dialogs";
import { chooseUnit, linesOf, useImportText } from "../wordLists";
import type { SentenceBook } from "./useSentenceBook";
import type { SentenceEdits } from "./useSentenceEdits";

const signsAtOnce = 3000;

/** Sentences from a text or a photo, for a unit of the book or in the place of one sentence. */
export function useSentenceImport(book: SentenceBook, edits: SentenceEdits, read: () => Promise<unknown>) {
  const { text, busy, busily, playCamera } = useImportText((image) => importSentencesFromImage({ image }), {
    none: "导入出现了问题😭",
    failed: "导入出现了问题😭",
  });
  const retried = useRetries("sentences");
  const isOpen = ref(false);
  const autoSplit = ref(true);
  /** What is rewritten, as the server knew it when the box was opened. */
  const rewritten = ref<ReturnType<SentenceEdits["named"]>>();
  const target = ref<{ key: string; name: string }>();

  async function open() {
    const unit = book.unit.value ?? (book.hasTags ? await chooseUnit(book.bookId) : undefined);
    if (!unit) return;
    target.value = "key" in unit ? unit : { key: String(unit.id), name: unit.name };
    rewritten.value = undefined;
    autoSplit.value = true;
    text.value = "";
    isOpen.value = true;
  }
  function rewrite(sentence: SentenceRecord) {
    rewritten.value = edits.named(sentence);
    autoSplit.value = false; // one row stays one, with its Chinese
    target.value = book.unit.value;
    text.value = sentence.enContent;
    isOpen.value = true;
  }
  async function chooseTarget() {
    const units = book.units.value;
    const place = await actionSheet(
      units.map(({ name }) => name),
      "添加到单元",
    );
    if (place !== undefined) target.value = units[place];
  }

  const submit = () =>
    busily(async () => {
      const lines = linesOf(text.value);
      if (text.value.length > signsAtOnce) return showToast("一次导入3000个字符以内");
      if (!lines.length) return;
      const typed = { passage: JSON.stringify(lines), autoSplit: autoSplit.value };
      const place = { bookId: book.bookId, unitId: target.value!.key };
      if (rewritten.value) {
        const change = { ...typed, ...rewritten.value };
        await edits.orReadAnew(
          book.isManaged
            ? postUnitContents({ operation: "updateSentences", ...place, ...change })
            : rewriteSentence(change),
        );
      } else
        await retried(JSON.stringify([place, typed]), (requestId) =>
          book.isManaged
            ? postUnitContents({ operation: "importSentences", ...place, ...typed, requestId })
            : importSentences({ ...place, ...typed, requestId }),
        );
      const isAdded = target.value!.key === book.unit.value?.key && edits.stored.value.length > 0;
      showToast(rewritten.value || isAdded ? "操作成功🍄" : "导入句子成功🍄");
      isOpen.value = false;
      // Who sends sentences elsewhere wants to see them there.
      book.wanted.value = target.value!.key;
      await read();
    });

  return { text, busy, playCamera, isOpen, autoSplit, rewritten, target, open, rewrite, chooseTarget, submit };
}

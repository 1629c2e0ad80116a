import type { PreviewedWord } from "@velmo/protocol";
import { computed, ref } from "vue";
import { commitNewWords, importImageWords, postUnitContents, previewNewWords } from "../../core/calls/books";
import { actionSheet, showToast } from "../../platform/dialogs";
import { chooseUnit } from "./chooseUnit";
import type { Book, Unit } from "./useBook";
import { linesOf, useImportText } from "./useImportText";

export type Found = PreviewedWord & { picked: boolean };

/** Words from a text or a photo: looked at first, then stored. What couldn't be stored stays in the box. */
export function useImport(book: Book, done: () => Promise<unknown>) {
  const { text, busy, busily, playCamera } = useImportText((image) => importImageWords({ image }), {
    none: "图片中未识别到单词",
    failed: "图片识别失败，请重试或直接输入单词",
  });
  const step = ref<"closed" | "text" | "review">("closed");
  const found = ref<Found[]>([]);
  /** The box holds what couldn't be stored. */
  const isLeftOver = ref(false);

  /** In an own book the words may go to any of its units. */
  const target = ref<Unit>();
  const targetName = computed(() => target.value?.name);
  async function chooseTarget() {
    const units = book.units.value;
    const chosen = await actionSheet(
      units.map(({ name }) => name),
      "添加到单元",
    );
    if (chosen !== undefined) target.value = units[chosen];
  }

  const body = (words: string[]) => ({
    bookId: book.bookId,
    // A line of a table has strokes of its own.
    word: words.map((word) => word.replaceAll("|", "\t")).join("|"),
    ...(book.can.change ? { tagId: target.value?.key } : { unitName: targetName.value }),
  });

  const previewImport = () =>
    busily(async () => {
      const words = linesOf(text.value);
      if (words.length > 500) return showToast("一次导入500个单词以内");
      if (!words.length) return undefined;
      if (!targetName.value) return showToast("需要选择一个单元");
      const { list = [] } = book.can.order
        ? await postUnitContents({ operation: "previewWords", ...body(words) })
        : await previewNewWords(body(words));
      if (!list.length) return showToast("没有可以导入的单词");
      found.value = list.map((word) => ({ ...word, picked: word.state === "new" }));
      step.value = "review";
    });

  /** Takes the word that she probably meant in place of the one that nobody knows. */
  function takeMeant(entry: Found) {
    const { meant, isPart } = entry;
    if (!meant) return;
    Object.assign(entry, { word: meant, meant: undefined, state: "new", picked: true });
    if (isPart) entry.meaning = undefined;
  }

  /** Her Chinese goes along and becomes her own meaning of the word. */
  const lineOf = ({ word, meaning }: Found) => (meaning ? `${word} ${meaning}` : word);

  const commitImportWord = () =>
    busily(async () => {
      const words = found.value.filter(({ picked }) => picked).map(lineOf);
      if (!words.length) return showToast("请选择单词");
      const { succ = [], failed = [] } = book.can.order
        ? await postUnitContents({ operation: "importWords", ...body(words) })
        : await commitNewWords(body(words));
      // A first try may have come through though its answer was lost.
      if (!failed.length) showToast(succ.length ? `导入${succ.length}个单词成功🍄` : "这些单词已经在单元里了");
      else showToast(succ.length ? `已导入${succ.length}个，部分词语释义获取失败，请重试` : "释义获取失败，请稍后重试");
      // What is in, or was taken out, is done with; what nobody knows is hers to mend.
      found.value = found.value.filter((word) => word.state === "unknown" || failed.includes(lineOf(word)));
      text.value = found.value.map(lineOf).join("\n");
      isLeftOver.value = found.value.length > 0;
      if (!found.value.some(({ picked }) => picked)) step.value = isLeftOver.value ? "text" : "closed";
      if (succ.length || !failed.length) await done();
    });

  async function open() {
    if (!book.reply.value) return showToast("单元加载中，请稍候");
    target.value = book.unit.value;
    if (!target.value && book.can.change) {
      const chosen = await chooseUnit(book.bookId);
      if (!chosen) return;
      target.value = { key: String(chosen.id), name: chosen.name };
    }
    text.value = "";
    isLeftOver.value = false;
    step.value = "text";
  }
  return {
    targetName,
    chooseTarget,
    isLeftOver,
    text,
    step,
    found,
    busy,
    previewImport,
    takeMeant,
    commitImportWord,
    playCamera,
    open,
  };
}
export type Import = ReturnType<typeof useImport>;

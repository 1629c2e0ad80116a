import type { Body, ExampleSentence } from "@velmo/protocol";
import { newRequestId } from "@velmo/rules";
import { computed, ref } from "vue";
import { ApiError } from "../../../core/ApiError";
import { updatePersonalExamples } from "../../../core/calls/words";
import { isSameExample, orderExampleSentences } from "../../../study/examples";
import { confirmDialog, showToast } from "../../../platform/dialogs";
import type { Knowledge } from "../wordKnowledge";

export type ExampleDraft = { customId: string; sentence: string; meaning: string; isNew: boolean };
type Change =
  Body<"/kq/seed/word/personal-examples/update"> extends infer Each
    ? Each extends unknown
      ? Omit<Each, "wordId">
      : never
    : never;

/** A word's examples with those that the learner wrote herself: she adds, edits, deletes, and puts one first. */
export function useOwnExamples(given: () => Knowledge) {
  const examples = computed(() => orderExampleSentences(given().sentences, given().personalExamples));
  /** Which example is on show. */
  const exampleIndex = ref(0);
  const currentExample = computed(() => examples.value[exampleIndex.value]);
  const exampleEdit = ref<ExampleDraft>();
  const examplesSaving = ref(false);

  function openExampleEditor(example?: ExampleSentence) {
    const { customId, sentence = "", meaning = "" } = example ?? {};
    exampleEdit.value = { customId: customId ?? newRequestId("example"), sentence, meaning, isNew: !customId };
  }

  /** One change at a time. What the server answers is the whole truth about the word's own examples. */
  async function sendExampleAction(change: Change) {
    if (examplesSaving.value) return;
    examplesSaving.value = true;
    const word = given();
    try {
      const examplesNow = await updatePersonalExamples({
        wordId: word.id,
        ...change,
      } as Body<"/kq/seed/word/personal-examples/update">);
      if (!Array.isArray(examplesNow.custom)) throw new ApiError(-1, "例句保存失败，请重试");
      word.personalExamples = examplesNow;
    } finally {
      examplesSaving.value = false;
    }
    const { customId } = change as Partial<ExampleSentence>;
    exampleIndex.value =
      change.action === "edit"
        ? Math.max(
            0,
            examples.value.findIndex((example) => example.customId === customId),
          )
        : 0;
    exampleEdit.value = undefined;
  }

  async function saveExample() {
    const { customId, isNew, ...written } = exampleEdit.value!;
    const [sentence, meaning] = [written.sentence.trim(), written.meaning.trim()];
    if (!sentence) return showToast("请输入英文例句");
    if (!meaning) return showToast("请输入中文译文");
    await sendExampleAction({ action: isNew ? "add" : "edit", customId, sentence, meaning, pin: isNew });
  }

  async function deleteCurrentExample({ customId }: ExampleSentence) {
    const agreed = await confirmDialog({
      title: "删除例句",
      text: "确定删除这条个人例句？",
      confirm: "删除",
      danger: true,
    });
    if (agreed && customId) await sendExampleAction({ action: "delete", customId });
  }

  /** The bare word is no sentence that one would want to see first. */
  const isPinnable = ({ customId, sentence }: ExampleSentence) =>
    Boolean(customId) || sentence.trim().toLowerCase() !== given().word.trim().toLowerCase();

  async function pinExample(example: ExampleSentence) {
    const { customId, sentence, meaning } = example;
    if (isSameExample(example, examples.value[0]) || !isPinnable(example)) return;
    await sendExampleAction(customId ? { action: "pinCustom", customId } : { action: "pinSystem", sentence, meaning });
  }

  return {
    examples,
    exampleIndex,
    currentExample,
    exampleEdit,
    examplesSaving,
    openExampleEditor,
    saveExample,
    deleteCurrentExample,
    pinExample,
    isPinnable,
  };
}

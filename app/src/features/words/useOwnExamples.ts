import type { Body, ExampleSentence } from "@velmo/protocol";
import { newRequestId } from "@velmo/rules";
import { computed, ref } from "vue";
import { ApiError } from "../../core/ApiError";
import { updatePersonalExamples } from "../../core/calls/words";
import { isSameExample, orderExampleSentences } from "../../core/examples";
import { confirmDialog, showToast } from "../../platform/dialogs";
import type { Knowledge } from "./wordKnowledge";

export type ExampleDraft = { customId: string; sentence: string; meaning: string; isNew: boolean };
type Change = Body<"/kq/seed/word/personal-examples/update"> extends infer Each ? (Each extends unknown ? Omit<Each, "wordId"> : never) : never;

/** A word's examples with those that the learner wrote herself: she adds, edits, deletes, and puts one first. */
export function useOwnExamples(given: () => Knowledge) {
  const examples = computed(() => orderExampleSentences(given().sentences, given().personalExamples));
  /** Which example is on show. */
  const place = ref(0);
  const current = computed(() => examples.value[place.value]);
  const draft = ref<ExampleDraft>();
  const saving = ref(false);

  function edit(example?: ExampleSentence) {
    const { customId, sentence = "", meaning = "" } = example ?? {};
    draft.value = { customId: customId ?? newRequestId("example"), sentence, meaning, isNew: !customId };
  }

  /** One change at a time. What the server answers is the whole truth about the word's own examples. */
  async function send(change: Change) {
    if (saving.value) return;
    saving.value = true;
    const word = given();
    try {
      const examplesNow = await updatePersonalExamples({ wordId: word.id, ...change } as Body<"/kq/seed/word/personal-examples/update">);
      if (!Array.isArray(examplesNow.custom)) throw new ApiError(-1, "例句保存失败，请重试");
      word.personalExamples = examplesNow;
    } finally {
      saving.value = false;
    }
    const { customId } = change as Partial<ExampleSentence>;
    place.value =
      change.action === "edit"
        ? Math.max(
            0,
            examples.value.findIndex((example) => example.customId === customId),
          )
        : 0;
    draft.value = undefined;
  }

  async function save() {
    const { customId, isNew, ...written } = draft.value!;
    const [sentence, meaning] = [written.sentence.trim(), written.meaning.trim()];
    if (!sentence) return showToast("请输入英文例句");
    if (!meaning) return showToast("请输入中文译文");
    await send({ action: isNew ? "add" : "edit", customId, sentence, meaning, pin: isNew });
  }

  async function remove({ customId }: ExampleSentence) {
    const agreed = await confirmDialog({ title: "删除例句", text: "确定删除这条个人例句？", confirm: "删除", danger: true });
    if (agreed && customId) await send({ action: "delete", customId });
  }

  /** The bare word is no sentence that one would want to see first. */
  const isPinnable = ({ customId, sentence }: ExampleSentence) => Boolean(customId) || sentence.trim().toLowerCase() !== given().word.trim().toLowerCase();

  async function pin(example: ExampleSentence) {
    const { customId, sentence, meaning } = example;
    if (isSameExample(example, examples.value[0]) || !isPinnable(example)) return;
    await send(customId ? { action: "pinCustom", customId } : { action: "pinSystem", sentence, meaning });
  }

  return { examples, place, current, draft, saving, edit, save, remove, pin, isPinnable };
}

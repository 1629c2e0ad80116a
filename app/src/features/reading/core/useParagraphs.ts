import { computed, onScopeDispose, ref, watch, type Ref } from "vue";
import type { ReaderText } from "./readerText";

/** As many lines as a screen can hold, and as many as a slow phone draws between two frames. */
const atOnce = 12;

/** The paragraphs of a long text, a few at a time: she reads the first ones while the others are drawn. */
export function useParagraphs(text: Readonly<Ref<ReaderText | undefined>>) {
  const drawn = ref(0);
  let frame = 0;

  function drawMore() {
    const paragraphs = text.value?.paragraphs ?? [];
    let lines = 0;
    while (drawn.value < paragraphs.length && lines < atOnce) lines += paragraphs[drawn.value++]!.lines.length || 1;
    if (drawn.value < paragraphs.length) frame = requestAnimationFrame(drawMore);
  }
  watch(
    () => text.value?.key,
    () => {
      cancelAnimationFrame(frame);
      const { paragraphs = [], openAt } = text.value ?? {};
      const opening = paragraphs.findIndex(({ lines }) => lines.some(({ sentenceUid }) => sentenceUid === openAt));
      drawn.value = opening + 1;
      drawMore();
    },
    { immediate: true },
  );
  onScopeDispose(() => cancelAnimationFrame(frame));
  return computed(() => text.value?.paragraphs.slice(0, drawn.value) ?? []);
}

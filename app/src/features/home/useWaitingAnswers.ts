/*
 * Lays the answers that still wait to be sent over the index a page was given. The queue says what
 * waits, the kept list of today's reviews says which of those were due, and `withWaiting` gets
 * both counts.
 */
import type { BookIndex } from "@velmo/protocol";
import { computed, ref, watch, type Ref } from "vue";
import { keptTodaysReviews } from "../../core/calls/study";
import { noteMistake } from "../../core/mistakes";
import { unsentWords } from "../../core/scoreSubmitQueue";
import { withWaiting } from "./plan";

/** The day as she has lived it: what she has answered counts, also while it waits for a network. */
export function useWaitingAnswers<Index extends BookIndex>(index: Readonly<Ref<Index | undefined>>) {
  const waiting = computed(unsentWords);
  const isWaiting = computed(() => waiting.value.all.length > 0);
  const due = ref<readonly number[]>([]);
  watch(
    [isWaiting, index],
    async () => {
      // Read while something waits; a failed read leaves no review counted.
      if (isWaiting.value) due.value = (await keptTodaysReviews(index.value?.book?.id ?? "").catch(noteMistake)) ?? [];
    },
    { immediate: true },
  );
  const reviewed = computed(() => waiting.value.all.filter((wordId) => due.value.includes(wordId)).length);
  return computed(() => index.value && withWaiting(index.value, waiting.value.learned.length, reviewed.value));
}

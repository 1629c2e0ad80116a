/*
 * Runs a gap exercise from loading to handing in. Loading brings the exercise and, if it still
 * fits, the stored draft; `fill` puts options into the active gap, moves on and stores the draft
 * again; `submit` sends the answers and sets `result`, after which nothing can be changed.
 * `answers` and `active` are the state that these steps share.
 */
import type { ClozeResult } from "@velmo/protocol";
import { computed, onMounted, ref } from "vue";
import { completeAnalyticsTask, openAnalyticsTask, taskIdOf } from "../../core/analytics";
import { answerArticleGaps, getArticleGaps } from "../../core/calls/reading";
import { learnerKey } from "../../core/kept";
import { links, type ArticleQuery } from "../../core/links";
import { useBusy } from "../../core/useBusy";
import { useLoad } from "../../core/useLoad";
import { useRetries } from "../../core/useRetries";
import { redirectTo } from "../../platform/pages/stack";
import { readStored, removeStored, writeStored } from "../../platform/storage";
import { tellFailure } from "./tellFailure";

/** What she has filled in and not handed in: after a reload it stands there again. */
type Draft = { of: string; answers: [blank: string, option: string][] };

/** A paragraph of an article with gaps, and the words that may stand in them. */
export function useArticleGaps({ articleUid, bodyVersion = "1" }: ArticleQuery) {
  const article = { articleUid, bodyVersion: Number(bodyVersion) };
  // The key names the article but no version; the hash kept inside the draft tells which exercise
  // it was made for.
  const draftKey = () => learnerKey(`article-gaps:${articleUid}`);
  // It uses `answers` and `active`, which are declared further down, so it mustn't run before
  // setup has passed them.
  const load = useLoad(async () => {
    const exercise = await getArticleGaps(article);
    const draft = readStored<Draft>(draftKey());
    // A draft with another hash is left aside, since its answers belong to a different definition.
    if (draft?.of === exercise.definitionHash) answers.value = new Map(draft.answers);
    const empty = exercise.segments.flatMap(({ blankId }) => blankId ?? []).find((blank) => !answers.value.has(blank));
    // With every gap filled the first one is active; without gaps it is "", and `fill` does
    // nothing.
    active.value = empty ?? exercise.segments.find(({ blankId }) => blankId)?.blankId ?? "";
    return exercise;
  });
  onMounted(load.load);
  const exercise = computed(() => load.reply.value);
  const blanks = computed(() => exercise.value?.segments.flatMap(({ blankId }) => blankId ?? []) ?? []);

  /** The option in each gap; one stands in at most one of them. */
  const answers = ref(new Map<string, string>());
  const active = ref("");
  const result = ref<ClozeResult>();
  // `every` is true for an empty list, so the length keeps an exercise that hasn't loaded from
  // counting as full.
  const isFull = computed(() => blanks.value.length > 0 && blanks.value.every((blank) => answers.value.has(blank)));
  const { busy: isSending, busily } = useBusy();
  const tried = useRetries("cloze");

  let task: ReturnType<typeof openAnalyticsTask> | undefined;
  const begin = () => {
    const { analyticsFeatureCode, exerciseVersion } = exercise.value!;
    task ??= openAnalyticsTask(analyticsFeatureCode, articleUid, {
      learningMode: "cloze",
      contentVersion: `${bodyVersion}:${exerciseVersion}`,
    });
    return task;
  };

  /** Without an option the gap is emptied. */
  function fill(option?: string) {
    if (!active.value || result.value || isSending.value) return;
    void begin();
    // Takes the option out of the gap that held it. With A holding x and B active, `fill(x)`
    // empties A and fills B, and the search below then makes A active.
    for (const [blank, held] of answers.value) if (held === option) answers.value.delete(blank);
    if (option === undefined) answers.value.delete(active.value);
    else answers.value.set(active.value, option);
    // Searches from the start of the text, so an earlier gap left empty comes before the next one.
    active.value = blanks.value.find((blank) => !answers.value.has(blank)) ?? active.value;
    // The map is stored as pairs, because JSON would turn a `Map` into an empty object.
    const draft: Draft = { of: exercise.value!.definitionHash, answers: [...answers.value] };
    writeStored(draftKey(), draft);
  }
  function choose(blank: string) {
    if (!result.value && !isSending.value) active.value = blank;
  }

  const submit = () =>
    busily(async () => {
      const { exerciseUid, exerciseVersion, definitionHash } = exercise.value!;
      const mine = begin();
      const taskId = await taskIdOf(mine);
      const userAnswer = JSON.stringify(Object.fromEntries(answers.value));
      try {
        // The text given to `tried` contains the answers, so changed answers don't go under the
        // name of an earlier attempt.
        result.value = await tried(`${articleUid} ${definitionHash} ${userAnswer}`, (requestUid) =>
          answerArticleGaps({
            ...article,
            exerciseUid,
            exerciseVersion,
            definitionHash,
            requestUid,
            userAnswer,
            ...(taskId && { analyticsTaskId: taskId }),
          }),
        );
        // Only after a reply: a failed sending keeps the draft and leaves `result` unset, so she
        // can go on filling.
        removeStored(draftKey());
        completeAnalyticsTask(mine);
      } catch (error) {
        tellFailure(error, "提交失败，请重试");
      }
    });

  const openReport = () => redirectTo(links.articleReport(article));
  return { load, exercise, blanks, answers, active, result, isFull, isSending, fill, choose, submit, openReport };
}

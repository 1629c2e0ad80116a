/*
 * Takes a learner through an article's questions one at a time: load the list, choose an option,
 * send it, keep the verdict, go on to the next. A question without a verdict can be sent again;
 * once one is there, the choice is fixed until `goOn` clears both. One analytics task spans the
 * visit: the first submit opens it, later ones reuse it, and `goOn` completes it when leaving the
 * last question.
 */
import type { ReadingVerdict } from "@velmo/protocol";
import { shuffleWith } from "@velmo/rules";
import { computed, onMounted, ref } from "vue";
import { completeAnalyticsTask, openAnalyticsTask, taskIdOf, trackEvent } from "../../core/analytics";
import { answerArticleQuestion, listArticleQuestions } from "../../core/calls/reading";
import { links, type ArticleQuery } from "../../core/links";
import { useBusy } from "../../core/useBusy";
import { useLoad } from "../../core/useLoad";
import { redirectTo } from "../../platform/pages/stack";
import { tellFailure } from "./tellFailure";

/** An article's questions. Their options stand in one order for a whole visit, and in another one the next time. */
export function useArticleQuestions({ articleUid, bodyVersion = "1" }: ArticleQuery) {
  const article = { articleUid, bodyVersion: Number(bodyVersion) };
  const load = useLoad(async () => {
    const questions = await listArticleQuestions(article);
    return questions.map((question) => ({ ...question, options: shuffleWith(question.options) }));
  });
  onMounted(load.load);

  const questions = computed(() => load.reply.value ?? []);
  const index = ref(0);
  const question = computed(() => questions.value[index.value]);
  const chosen = ref("");
  const verdict = ref<ReadingVerdict>();
  const { busy: isSending, busily } = useBusy();
  let task: ReturnType<typeof openAnalyticsTask> | undefined;

  // The choice is locked while an answer is on its way and after its verdict, so what is shown as
  // chosen stays the option that was sent.
  function choose(option: string) {
    if (!verdict.value && !isSending.value) chosen.value = option;
  }
  /** When the network is lost her choice stays, and the same answer counts once. */
  const submit = () =>
    busily(async () => {
      const { questionUid, analyticsFeatureCode } = question.value!;
      // `??=` keeps the task of the first submit, so a retry or a later question opens no second
      // one. Its feature code is that of the question sent first.
      task ??= openAnalyticsTask(analyticsFeatureCode, articleUid, {
        learningMode: "comprehension",
        contentVersion: bodyVersion,
      });
      const taskId = await taskIdOf(task);
      try {
        const answer = { ...article, questionUid, userAnswer: chosen.value };
        // The verdict is set only by a successful reply. After a failure it stays undefined, which
        // leaves the question open for another submit.
        verdict.value = await answerArticleQuestion({ ...answer, ...(taskId && { analyticsTaskId: taskId }) });
      } catch (error) {
        trackEvent("operation_failed", analyticsFeatureCode, {
          contentId: articleUid,
          errorCode: "ANSWER_FAILED",
          ...(taskId && { taskId }),
        });
        tellFailure(error, "提交失败，请重试");
      }
    });

  async function goOn() {
    // Of three questions, index 2 gives 2 + 1 >= 3 and leaves the page. An empty list leaves at
    // once, with no task to complete.
    if (index.value + 1 >= questions.value.length) {
      if (verdict.value && task) completeAnalyticsTask(task);
      return redirectTo(links.articleGaps(article));
    }
    index.value++;
    chosen.value = "";
    verdict.value = undefined;
  }
  return { load, questions, index, question, chosen, verdict, isSending, choose, submit, goOn };
}

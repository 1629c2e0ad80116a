/*
 * Holds the learner's answers to the tasks of an episode, sends them to be judged and takes over
 * the gameplay that comes back. The answers are mirrored to storage; a judged one is removed, one
 * that failed to arrive stays. `submit` and `askHint` share `send`, and `rethink` opens a solved
 * task again until a right answer closes it.
 */
import type { ThemeChallenge, ThemeRecord } from "@velmo/protocol";
import { computed, onMounted, reactive, ref, watch } from "vue";
import { completeAnalyticsTask, openAnalyticsTask, taskIdOf, trackEvent } from "../../core/analytics";
import { answerStoryTask, getGameplay } from "../../core/calls/stories";
import { learnerKey } from "../../core/kept";
import { useBusy } from "../../core/useBusy";
import { useLoad } from "../../core/useLoad";
import { useRetries } from "../../core/useRetries";
import { onShow } from "../../platform/pages/hooks";
import { readStored, removeStored, writeStored } from "../../platform/storage";
import { tellFailure } from "../reading";
import { firstAnswer, isAnswerWhole, type TaskAnswer } from "./taskAnswer";

/**
 * Made once for the module, so it outlives a single page.
 */
const retried = useRetries("theme-task");

/** The tasks of one episode. The server judges; an answer that didn't reach it stays and can be sent again. */
export function useInvestigation(caseUid: string, episodeUid: string) {
  const load = useLoad(() => getGameplay({ caseUid, episodeUid }));
  const gameplay = load.reply;
  onMounted(load.load);
  // She may have solved one in a reader that lay above this one.
  onShow(() => (gameplay.value ? load.load() : undefined));

  /** What she has put together waits for her, also through a reload. */
  const key = learnerKey(`themeAnswers:${episodeUid}`);
  const answers = reactive(new Map<string, TaskAnswer>(readStored<[string, TaskAnswer][]>(key) ?? []));
  // Written as pairs, the form from which the map above is rebuilt. The last answer to go takes
  // the stored entry with it.
  watch(answers, () => (answers.size ? writeStored(key, [...answers]) : removeStored(key)));
  // An untouched task isn't in the map. For an ordering task the options as they came already
  // count as a whole answer.
  const answerTo = (task: ThemeChallenge) => answers.get(task.id) ?? firstAnswer(task);
  /** Solved ones that she thinks over once more. */
  const rethought = reactive(new Set<string>());
  const isOpen = ({ id, completed }: ThemeChallenge) => !completed || rethought.has(id);
  // The length is tested because `every` is true for an empty list. A task being rethought still
  // counts as complete.
  const isComplete = computed(
    () => !!gameplay.value?.challenges.length && gameplay.value.challenges.every(({ completed }) => completed),
  );

  const { busy, busily } = useBusy();
  const sending = ref("");
  const verdict = ref<{ task: string; correct: boolean; message: string }>();
  /** The record that a right answer has brought, until it lies in the clue book. */
  const found = ref<ThemeRecord>();
  const studies = new Map<string, ReturnType<typeof openAnalyticsTask>>();

  // Wrong tries at a task share one analytics task, kept until it is solved or rethought. Needs
  // loaded gameplay for the version.
  function study({ id }: ThemeChallenge) {
    const open = studies.get(id);
    if (open) return open;
    const opened = openAnalyticsTask("THEME_STORY", episodeUid, {
      learningMode: "investigation",
      forceNew: rethought.has(id),
      contentVersion: `${gameplay.value!.version}:${id}`,
    });
    studies.set(id, opened);
    return opened;
  }

  const send = (task: ThemeChallenge, hintRequested: boolean) =>
    busily(async () => {
      const answer = answerTo(task);
      // A matching task with two of three choices made stops here; a hint may be asked for at any
      // time.
      if (!hintRequested && !isAnswerWhole(task, answer)) return;
      sending.value = hintRequested ? "" : task.id;
      const body = {
        caseUid,
        episodeUid,
        interactionUid: task.id,
        gameplayVersion: gameplay.value!.version,
        hintRequested,
        ...(!hintRequested &&
          (task.taskType === "SINGLE_CHOICE"
            ? { optionId: answer as string }
            : { answersJson: JSON.stringify({ value: answer }) })),
      };
      // A hint opens no study, and `send` returns before `completeAnalyticsTask` would need one.
      const opened = hintRequested ? undefined : study(task);
      const analyticsTaskId = await taskIdOf(opened);
      try {
        // The key is the body without the analytics id, so another id doesn't turn the same answer
        // into a different request.
        const reply = await retried(JSON.stringify(body), (requestUid) =>
          answerStoryTask({ ...body, ...(analyticsTaskId && { analyticsTaskId }), requestUid }),
        );
        // Must run before `gameplay` is replaced, as it compares old and new clues: 1, 2 against
        // 1, 2, 3 finds 3. Without a new one it is cleared.
        found.value = reply.gameplay.clues.find(({ id }) => !gameplay.value!.clues.some((clue) => clue.id === id));
        gameplay.value = reply.gameplay;
        if (hintRequested) return; // what she has put together stays
        verdict.value = { task: task.id, correct: reply.correct, message: reply.message };
        // Right or wrong, a judged answer goes, and the task shows its first answer again.
        answers.delete(task.id);
        // After a wrong answer the study and the rethought mark stay, so the next try carries on
        // with both.
        if (!reply.correct) return;
        rethought.delete(task.id);
        completeAnalyticsTask(opened!);
        studies.delete(task.id);
      } catch (error) {
        trackEvent("operation_failed", "THEME_STORY", {
          contentId: episodeUid,
          evidence: "investigation_submit",
          errorCode: "SUBMIT_FAILED",
        });
        tellFailure(error, "提交失败，请重试");
      } finally {
        sending.value = "";
      }
    });

  // The old study is dropped so that the next submit opens a new one, which the rethought mark
  // forces.
  function rethink({ id }: ThemeChallenge) {
    studies.delete(id);
    answers.delete(id);
    verdict.value = undefined;
    rethought.add(id);
  }
  return {
    load,
    gameplay,
    isComplete,
    busy,
    sending,
    verdict,
    found,
    answerTo,
    isOpen,
    rethink,
    change({ id }: ThemeChallenge, answer: TaskAnswer) {
      answers.set(id, answer);
      verdict.value = undefined; // it was about another answer
    },
    submit: (task: ThemeChallenge) => send(task, false),
    askHint: (task: ThemeChallenge) => send(task, true),
  };
}

/*
 * Opens a story session and leads the learner through its steps and questions to completion.
 * openScene gathers the stored start, the preview and the server's resume state, and useSceneStudy
 * turns them into reactive state. Actions follow one path: note the event, await its delivery,
 * then change the stage, step or satisfied set, so a failed delivery leaves her where she was. The
 * current question is derived from the stage and the satisfied keys, and when none is left
 * passEmpty moves on or completes the session.
 */
import type { AnswerContract, SceneCompletion, SceneQuestion, SceneStage } from "@velmo/protocol";
import { computed, onMounted, ref } from "vue";
import { ApiError } from "../../core/ApiError";
import {
  completeSceneSession,
  loadScenePreview,
  resumeSceneSession,
  retrySceneSession,
  startSceneSession,
  transitionSceneStage,
} from "../../core/calls/scenes";
import { noteMistake } from "../../core/mistakes";
import { useAttempt } from "../../core/useAttempt";
import { onShow, onUnload } from "../../platform/pages/hooks";
import { answerEvidence, type Answer } from "./answerEvidence";
import { deliverEvidence, openEvidence, sendEvidence } from "./evidence";
import { readSceneStart } from "./recommend";
import { isAsking, stages, wayOf } from "./texts";

/** A story with everything that is needed to go on with it. */
export async function openScene(versionId: string | undefined) {
  const start = readSceneStart();
  const version = Number(versionId ?? start?.sceneVersionId);
  // The words and experiment fields come from the stored start, so it must belong to the version
  // asked for. A missing, zero or non-numeric version ends here too.
  if (!version || !start?.sceneId || start.sceneVersionId !== version)
    throw new ApiError(4000, "场景启动信息已失效，请返回词书重新进入");
  const { bookId, sourceType, sceneId, candidates, coveredWords, uncoveredWords } = start;
  const { experimentKey, experimentCohort, anonymousAssignmentId } = start;
  const [preview, session] = await Promise.all([
    loadScenePreview(String(version)),
    startSceneSession({
      bookId,
      sourceType,
      sceneId,
      sceneVersionId: version,
      candidates,
      coveredWords,
      uncoveredWords,
      experimentKey,
      experimentCohort,
      anonymousAssignmentId,
    }),
    // What an earlier visit left on the phone, so that the server knows how far she is.
    sendEvidence(),
  ]);
  // Resuming waits for the three calls above: it needs the session's id, and the leftover evidence
  // should have gone out before progress is read.
  return { start, preview, session, resume: await resumeSceneSession(String(session.id)) };
}
export type OpenScene = Awaited<ReturnType<typeof openScene>>;

/**
 * Must match the form of the server's requirement keys, since it is compared with
 * satisfiedRequirementKeys and firstUnfinishedRequirement. A RECALL question with id 8 gives
 * "RECALL:8".
 */
const keyOf = ({ questionType, id }: SceneQuestion) => `${questionType}:${id}`;
/**
 * Any type other than RECONSTRUCTION and TRANSFER is asked at the checkpoint.
 */
const stageOf = ({ questionType }: SceneQuestion): SceneStage =>
  questionType === "RECONSTRUCTION" ? "RECONSTRUCTING" : questionType === "TRANSFER" ? "TRANSFERRING" : "CHECKPOINT";
const plain = (text: string) => text.trim().toLowerCase();

/**
 * The way through a story: told, asked, completed. The server decides what is done with; what she does is noted on the
 * phone first.
 */
export function useSceneStudy({ preview, session, resume }: OpenScene) {
  const { steps, questions, bindings, mission } = preview;
  const id = String(session.id);
  const way = wayOf(preview);
  const { note, cursor } = openEvidence(session.id, preview.version.id, resume.confirmedCursor);

  const stage = ref(resume.confirmedStage);
  // An unknown or absent step gives -1 from findIndex, which is raised to 0, the first step.
  const stepAt = ref(
    Math.max(
      0,
      steps.findIndex((step) => step.id === resume.currentStepId),
    ),
  );
  const satisfied = ref(new Set(resume.satisfiedRequirementKeys));
  // Beats before the current step count as resolved by position: resuming at index 2 marks the
  // first two. This relies on beats standing in the same order as steps.
  const resolved = ref(new Set(mission?.beats.slice(0, stepAt.value).map(({ beatKey }) => beatKey)));
  const isIntroduced = ref(false);
  const feedback = ref("");
  /** A card is drawn anew for each try. */
  const tries = ref(0);
  const completion = ref<SceneCompletion>();

  const step = computed(() => steps[stepAt.value]);
  const beat = computed(() => mission?.beats.find(({ beatKey }) => beatKey === step.value?.stepKey));
  const asked = computed(() =>
    questions
      .filter((question) => stageOf(question) === stage.value)
      .toSorted((a, b) => a.questionOrder - b.questionOrder),
  );
  // Undefined once each question of this stage is satisfied, which is the signal that passEmpty
  // waits for.
  const question = computed(() => asked.value.find((one) => !satisfied.value.has(keyOf(one))));

  let since = Date.now();
  let attempt = "";
  // Starts the clock and names a new attempt. It is called only after an answer has been handled,
  // so handing in again after a failed delivery keeps the same attempt in the event's name.
  function begin() {
    since = Date.now();
    attempt = since.toString(36);
    tries.value++;
  }
  begin();
  const spentMs = () => Date.now() - since;

  const { busy, error: notice, again, attempt: attemptTo } = useAttempt();
  const go = (failed: string, run: () => Promise<unknown>) => attemptTo(run, failed);

  // Step and cursor are read at the moment of the call, so callers deliver evidence and advance
  // stepAt before it.
  const tellStage = (nextStage: SceneStage) =>
    transitionSceneStage(id, { nextStage, currentStepId: step.value?.id, cursor: cursor() });
  // Evidence goes first, so that the cursor sent along covers it. The stage shown is the one in
  // the reply, which need not be the one requested.
  async function moveTo(next: SceneStage) {
    await deliverEvidence();
    const reply = await tellStage(next);
    stage.value = reply.stage;
    feedback.value = "";
    isIntroduced.value = false;
    begin();
    await passEmpty();
  }
  /** A stage with nothing to ask is none. */
  async function passEmpty() {
    // Together with moveTo this can pass several stages in one go: with no reconstruction or
    // transfer questions, the last checkpoint answer leads through both stages to complete.
    if (!isAsking(stage.value) || question.value) return;
    if (stage.value === "TRANSFERRING") await complete();
    else await moveTo(stages[stages.indexOf(stage.value) + 1]!);
  }

  async function complete(isRetry = false) {
    await deliverEvidence();
    // The local satisfied set may be ahead of the server's, so the server's is fetched and
    // replaces it before anything is submitted.
    const now = await resumeSceneSession(id);
    satisfied.value = new Set(now.satisfiedRequirementKeys);
    const missing = questions.find((one) => keyOf(one) === now.firstUnfinishedRequirement);
    // With an unfinished question she is taken back to its stage, and the throw keeps the
    // completion call from being made. A requirement that matches no question here doesn't hold it
    // up.
    if (now.pendingCompletion !== 1 && missing) {
      locate(missing);
      throw new ApiError(
        4000,
        missing.questionType === "RECONSTRUCTION"
          ? "还差故事重建题，完成后即可提交"
          : "还有一道必答题未完成，已为你定位",
      );
    }
    // Built from the session and version alone, so repeated submissions carry the same key:
    // session 5 with version 7 gives "scene-5-7".
    const completionKey = `scene-${id}-${preview.version.id}`;
    completion.value = await (isRetry ? retrySceneSession : completeSceneSession)(id, { completionKey });
    stage.value = "COMPLETED";
  }
  // Sets only the stage; question then picks the first unsatisfied one there.
  function locate(missing: SceneQuestion) {
    stage.value = stageOf(missing);
    isIntroduced.value = false;
    feedback.value = "";
    begin();
  }

  onMounted(() => {
    // A finished session still has to fetch its result, since completion starts out empty on each
    // visit.
    if (stage.value === "COMPLETED") return go("学习结果同步失败，请重试", () => complete(true));
    if (!isAsking(stage.value)) return;
    const first = questions.find((one) => keyOf(one) === resume.firstUnfinishedRequirement);
    if (first) locate(first);
    else return go("学习结果同步失败，请重试", passEmpty);
  });
  onShow(sendEvidence);
  onUnload(sendEvidence);

  /** To the next step of the story. A double tap finds the first one still under way. */
  const continueStep = () =>
    go("暂时无法继续，请重试", async () => {
      const read = step.value;
      // A beat with accepted answers holds her at the step until its key is in resolved; beats
      // without them let her pass.
      if (!read || (beat.value?.interaction?.acceptedAnswers.length && !resolved.value.has(beat.value.beatKey))) return;
      note(`step-${read.id}`, {
        stepId: read.id,
        eventType: "STEP_COMPLETED",
        evidenceType: "EXPOSURE",
        durationMillis: spentMs(),
      });
      if (stepAt.value === steps.length - 1) return moveTo("CHECKPOINT");
      // Delivery comes before the step changes, so a failure leaves her on the step she has read.
      await deliverEvidence();
      stepAt.value++;
      begin();
      // Only for coming back to this place; the next step tells it as well, and may be ready before.
      void tellStage("EXPLORING").catch(noteMistake);
    });

  /** How often she has handed in an order of this session's events. */
  let orders = 0;
  /** `missed`: a word of the story that she heard isn't it. She stays at the question, with one more hint. */
  const submit = (one: SceneQuestion, given: Answer, missed: () => void) =>
    go("答案暂未同步，请重试", async () => {
      const { questionType } = one;
      const isOrder = questionType === "RECONSTRUCTION";
      if (isOrder) orders++;
      note(`answer-${one.id}-${attempt}`, answerEvidence(one, given, { bindings, orders, spentMs: spentMs() }));
      await deliverEvidence();
      // Only a heard recall question is judged on the phone. A revealed answer skips this and
      // moves on, as a further hint would be no use.
      if (way === "sound" && questionType === "RECALL" && !given.revealed && !isAccepted(one, given.answer)) {
        feedback.value = "还没想起来。保留刚才的画面，再给你一级提示。";
        missed();
        return begin();
      }
      if (isOrder) {
        // Whether an order is right is taken from the server: the answer has been delivered, so
        // its fresh list shows whether this question is now satisfied.
        satisfied.value = new Set((await resumeSceneSession(id)).satisfiedRequirementKeys);
        if (!satisfied.value.has(keyOf(one))) {
          feedback.value = "顺序还不对。回想三个事件之间的因果关系，再试一次。";
          return begin();
        }
      }
      // Reached by other answers whether right or wrong. Adding to the reactive set makes question
      // move to the next one, and passEmpty must follow to see whether any is left.
      satisfied.value.add(keyOf(one));
      feedback.value = "";
      begin();
      await passEmpty();
    });

  return {
    way,
    preview,
    note,
    go,
    busy,
    notice,
    again,
    stage,
    stepAt,
    step,
    beat,
    resolved,
    question,
    isIntroduced,
    feedback,
    tries,
    completion,
    moveTo,
    continueStep,
    submit,
    spentMs,
    // Restarts the clock, so that time spent on the introduction isn't counted in the first
    // answer.
    introduce() {
      isIntroduced.value = true;
      begin();
    },
    retry: () => again.value?.(),
  };
}
export type SceneStudy = ReturnType<typeof useSceneStudy>;

/**
 * Spaces at the ends and case don't count: " Cup" matches "cup".
 */
function isAccepted({ answerContractJson }: SceneQuestion, answer: string) {
  const { acceptedAnswers } = JSON.parse(answerContractJson) as AnswerContract;
  return acceptedAnswers.some((accepted) => plain(accepted) === plain(answer));
}

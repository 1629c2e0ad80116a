import type { Body, SocraticSession } from "@velmo/protocol";
import { newRequestId } from "@velmo/rules";
import { computed, ref, watch } from "vue";
import { ApiError } from "../../core/ApiError";
import { askTutorHint, finishTutorSession, getTutorSession, sendTutorAnswer } from "../../core/calls/tutor";
import { Hitch } from "../../platform/hitch";
import { buildTutorSpeechQueue } from "./speechQueue";
import type { Tutor } from "./useTutor";
import type { TutorSpeech } from "./useTutorSpeech";

type Answer = Body<"/kq/seed/socratic/session/:id/answer">;
type StepKind = "answer" | "hint" | "finish";

const captions: Record<StepKind, string> = {
  answer: "Gronu正在认真想你的回答…",
  hint: "Gronu正在找一个小提示…",
  finish: "Gronu正在整理你的收获…",
};

/** The talk itself: what she answers, asks for and ends. */
export function useTalk(tutor: Tutor, speech: TutorSpeech, isRecording: () => boolean) {
  const { session } = tutor;
  const question = computed(() => (speech.isReplying.value ? undefined : session.value?.question));
  const goal = computed(() => session.value?.report.find(({ id }) => id === question.value?.goalId));

  /** What stands in the field, and the question that she began to answer with it. */
  const written = ref("");
  const begunAt = ref<{ sessionId: string; turnId: string; draftId?: string; transcript?: string }>();
  /** The answer that was sent last: until its reply is there, it is the same one. */
  let last: { key: string; body: Answer } | undefined;

  watch(
    written,
    (text) => {
      last = undefined;
      if (!text.trim()) begunAt.value = undefined;
      else if (session.value && question.value)
        begunAt.value ??= { sessionId: session.value.id, turnId: question.value.id };
    },
    { flush: "sync" },
  );

  /** A spoken answer as it was understood: she may correct it before it goes. */
  function take(sessionId: string, turnId: string, draftId: string, transcript: string) {
    written.value = transcript;
    begunAt.value = { sessionId, turnId, draftId, transcript };
  }
  const isDraft = computed(() => {
    const draft = session.value?.voiceDraft;
    const turnId = question.value?.id;
    return Boolean(
      draft && draft.id === begunAt.value?.draftId && draft.turnId === turnId && begunAt.value.turnId === turnId,
    );
  });

  function answerTo(held: SocraticSession, turnId: string, option?: string): Answer {
    const answer = option ?? written.value;
    const begun = option === undefined ? begunAt.value : undefined;
    if (begun && (begun.sessionId !== held.id || begun.turnId !== turnId))
      throw new Hitch("输入文字属于上一道题，请清空后重新回答当前题目");
    const isSpoken = isDraft.value && begun?.transcript === answer;
    const key = JSON.stringify([held.id, turnId, answer, isSpoken && begun?.draftId]);
    if (last?.key !== key) {
      const { version } = held;
      const said: Pick<Answer, "inputMode" | "draftId"> = isSpoken
        ? { inputMode: "VOICE", draftId: begun?.draftId }
        : { inputMode: "TEXT" };
      last = { key, body: { version, turnId, requestId: newRequestId("tutor"), answer, ...said } };
    }
    return last.body;
  }

  function ask(kind: StepKind, held: SocraticSession, turnId: string, option?: string) {
    if (kind === "answer") return sendTutorAnswer(held.id, answerTo(held, turnId, option));
    const { id, version } = held;
    const body = { version, turnId, requestId: newRequestId("tutor"), answer: written.value };
    return kind === "hint" ? askTutorHint(id, body) : finishTutorSession(id, body);
  }

  /** Where the server says no, the talk may have gone on: on another phone, or with a reply that got lost. */
  async function askOrCatchUp(kind: StepKind, held: SocraticSession, turnId: string, option?: string) {
    try {
      return await ask(kind, held, turnId, option);
    } catch (error) {
      if (!(error instanceof ApiError && error.isRefusal)) throw error;
      const now = await getTutorSession(held.id);
      if (now.question?.id !== turnId) {
        tutor.apply(now);
        throw new Hitch("题目已变化，已保留输入文字，请看看现在的题目");
      }
      if (last?.body.inputMode !== "VOICE") throw error;
      // The recording is no longer known; what she said still is.
      return sendTutorAnswer(held.id, { ...last.body, draftId: undefined, version: now.version, inputMode: "TEXT" });
    }
  }

  function takeStep(kind: StepKind, option?: string) {
    if (isRecording()) return tutor.tell("请先结束录音");
    return tutor.step(async () => {
      const held = session.value;
      if (held?.status !== "ACTIVE" || !question.value) throw new Hitch("本轮学习已结束");
      const turnId = question.value.id;
      speech.stop();
      const reply = await askOrCatchUp(kind, held, turnId, option);
      tutor.apply(reply);
      const isNext = reply.status === "ACTIVE" && reply.question?.id !== turnId;
      void speech.speak(buildTutorSpeechQueue(held, reply, kind), isNext);
      if (kind === "answer" || reply.question?.id !== turnId) written.value = "";
    }, captions[kind]);
  }

  const sendWritten = () => (written.value.trim() ? takeStep("answer") : tutor.tell("先把你的想法告诉Gronu吧"));

  return {
    question,
    goal,
    written,
    isDraft,
    take,
    answer: (option: string) => takeStep("answer", option),
    sendWritten,
    hint: () => takeStep("hint"),
    finish: () => takeStep("finish"),
  };
}
export type Talk = ReturnType<typeof useTalk>;

import type { SceneBinding, SceneQuestion } from "@velmo/protocol";
import type { Evidence } from "./evidence";

export type Answer = { answer: string; submittedOrder: string[]; revealed: boolean; promptLevel: string };
type Given = {
  bindings: readonly SceneBinding[];
  /** How often she has handed in an order of this session's events. */
  orders: number;
  spentMs: number;
};

/** What an answer says of how well she knows the word. */
export function answerEvidence(
  question: SceneQuestion,
  { answer, submittedOrder, revealed, promptLevel }: Answer,
  { bindings, orders, spentMs }: Given,
): Evidence {
  const { questionType } = question;
  // The event itself is the question; only what comes after it is a hint.
  const isUnaided = promptLevel === "NONE" || promptLevel === "EVENT";
  const recalled = revealed ? "REVEAL" : isUnaided ? "UNPROMPTED_RECALL" : "PROMPTED_RECALL";
  const payload = {
    RECONSTRUCTION: { submittedOrder, attemptNo: orders },
    TRANSFER: { answer, originalCueVisible: 0 },
    RECALL: { answer },
  };
  return {
    stepId: question.stepId,
    questionId: question.id,
    wordId: bindings.find((binding) => binding.id === question.bindingId)?.wordId,
    eventType: "ANSWER_SUBMITTED",
    evidenceType: questionType === "RECALL" ? recalled : questionType,
    promptLevel,
    revealedFlag: revealed ? 1 : 0,
    durationMillis: spentMs,
    answerPayloadJson: JSON.stringify(payload[questionType]),
  };
}

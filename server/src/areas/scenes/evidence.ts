import type { AnswerContract, SceneCompletion, SceneEvent, ScenePreview, SceneQuestion } from "@velmo/protocol";

export const requirementKey = ({ questionType, id }: SceneQuestion) => `${questionType}:${id}`;

type Given = { event: SceneEvent; isRight: boolean };

/** What she answered to a question, in her order. */
function answersTo(question: SceneQuestion, events: readonly SceneEvent[]): Given[] {
  return events
    .filter(({ questionId }) => questionId === question.id)
    .map((event) => ({ event, isRight: isRight(question, event) }));
}

const plain = (text: string) => text.trim().replace(/\s+/g, " ").toLowerCase();

export function isRight({ answerContractJson }: SceneQuestion, { answerPayloadJson }: SceneEvent) {
  const { acceptedAnswers, validOrders = [] } = JSON.parse(answerContractJson) as AnswerContract;
  const { answer, submittedOrder } = payloadIn(answerPayloadJson);
  if (Array.isArray(submittedOrder))
    return validOrders.some((order) => JSON.stringify(order) === JSON.stringify(submittedOrder));
  return typeof answer === "string" && acceptedAnswers.some((accepted) => plain(accepted) === plain(answer));
}

function payloadIn(text = "{}"): { answer?: unknown; submittedOrder?: unknown } {
  try {
    return Object(JSON.parse(text)) as object;
  } catch {
    return {};
  }
}

/**
 * The questions that are done with. An order has to be right. Of a story that was heard, a word has to be recalled or
 * shown; everywhere else the app goes on after any answer, and so do we.
 */
export function satisfied({ questions, mission }: ScenePreview, events: readonly SceneEvent[]) {
  const isHeard = mission?.experienceMode === "AUDIO_MENTAL_STORY";
  return questions.filter((question) => {
    const given = answersTo(question, events);
    if (question.questionType === "RECONSTRUCTION") return given.some((one) => one.isRight);
    if (question.questionType === "RECALL" && isHeard)
      return given.some((one) => one.isRight || one.event.revealedFlag === 1);
    return given.length > 0;
  });
}

/** What her answers say of each word: only what she knew counts as known. */
export function summaryOf({ questions, bindings }: ScenePreview, events: readonly SceneEvent[]) {
  const unaided = new Set<number>();
  const prompted = new Set<number>();
  const transferred = new Set<number>();
  const weak = new Set<number>();
  for (const question of questions) {
    const wordId = bindings.find(({ id }) => id === question.bindingId)?.wordId;
    const given = answersTo(question, events);
    const last = given.at(-1);
    if (!wordId || !last || question.questionType === "RECONSTRUCTION") continue;
    if (!last.isRight || given.some(({ event }) => event.revealedFlag === 1)) weak.add(wordId);
    else if (question.questionType === "TRANSFER") transferred.add(wordId);
    else if (given.length === 1 && last.event.evidenceType === "UNPROMPTED_RECALL") unaided.add(wordId);
    else prompted.add(wordId);
  }
  return {
    unpromptedRecallWordIds: [...unaided],
    promptedRecallWordIds: [...prompted],
    transferWordIds: [...transferred],
    reviewNeededWordIds: [...weak],
  } satisfies SceneCompletion["summary"];
}

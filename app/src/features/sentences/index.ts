/* A page of its own for a round: `<SentenceRound :round="useSentencePractice({ mode, ask })" />`, with any sentences. */
export { default as SentenceRound } from "./practice/SentenceRound.vue";
export { useSentencePractice, type SentenceRoundPlan } from "./practice/useSentencePractice";
export { keptSentences } from "./practice/rounds";

/* The exercises alone; `SentenceSpeakPractice` of features/speech is the third. */
export { default as SentenceFillPractice } from "./practice/SentenceFillPractice.vue";
export { default as SentenceWordOrderPractice } from "./practice/SentenceWordOrderPractice.vue";
export type { SentencePracticeMode, SentenceQuestion } from "./practice/question";

/* One line lets a learner read a word or a sentence aloud, over any page. */
export { openRecording } from "./openRecording";
export { wordTarget } from "./target";

/* For pages with a face of their own. */
export { default as SentenceEval } from "./SentenceEval.vue";
export type { SentenceEvalTarget } from "./target";
export { default as VoiceLine } from "./VoiceLine.vue";
export { useReadAloud, type ReadingFailures } from "./useReadAloud";
export { playableRecording } from "./evaluateSpeech";

/* The exercise of practice pages. */
export { default as SentenceSpeakPractice } from "./SentenceSpeakPractice.vue";
export type { ReadQuestion } from "./useSpeakPractice";

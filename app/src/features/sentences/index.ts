/* A round through any sentences, for a page with a face of its own. */
export { useSentencePractice } from "./practice/useSentencePractice";
export { keptSentences } from "./practice/rounds";
export { default as SentenceLetterPractice } from "./practice/SentenceLetterPractice.vue";
export { default as SentenceWordOrderPractice } from "./practice/SentenceWordOrderPractice.vue";
export { default as KeptElsewhere } from "./KeptElsewhere.vue";
export type { SentencePracticeMode } from "./practice/question";

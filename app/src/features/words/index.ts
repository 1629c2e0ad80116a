export { default as CopybookWord } from "./CopybookWord.vue";
export { default as MarkedText } from "./MarkedText";
export { default as WordExamples } from "./WordExamples.vue";
export { default as WordMeanings } from "./WordMeanings.vue";
export { default as WordSounds } from "./WordSounds.vue";
export { default as WordsSentenceItem } from "./WordsSentenceItem.vue";
export { phoneticOf } from "./phonetic";
export { phonicsSound } from "./sounds";
export { useWordReading } from "./useWordReading";

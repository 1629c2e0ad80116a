export { default as CopybookWord } from "./CopybookWord.vue";
export { phoneticOf } from "./phonetic";
export * from "./sounds";

import type { Component } from "vue";
import { SentenceSpeakPractice } from "../speech";
import LettersSpellPractice from "./exercises/LettersSpellPractice.vue";
import SentenceChoosePractice from "./exercises/SentenceChoosePractice.vue";
import SentenceSpellPractice from "./exercises/SentenceSpellPractice.vue";
import SplitSpellPractice from "./exercises/SplitSpellPractice.vue";
import WordExpressionPractice from "./exercises/WordExpressionPractice.vue";
import type { Exercise } from "./practices";
import type { Material } from "./question";

export type SpecialPractice = {
  component: Component;
  props?: object;
  needs: readonly Material[];
  /** What is heard when the question opens. */
  opensWith: "word" | "spelling" | "meaning" | "sentence" | "translation";
  /** What the report calls an answer of this kind; without a name it keeps none. */
  stage?: string;
  /** The sentence can be said from memory. */
  hidesEnglish?: boolean;
  /** A letter keyboard fills the foot of the page. */
  hasKeyboard?: boolean;
  /** After a right answer the next question comes by itself, if the learner likes that. */
  movesOn?: boolean;
  /** The first slip ends the exercise; the others are finished first. */
  endsWithSlip?: boolean;
  /** Wrong letters are put right before the word counts as answered. */
  isCorrected?: boolean;
  /** An answer after a hint is told apart in the report. */
  reportsHints?: boolean;
  /** Said to whoever wants to go on too early. */
  unfinished?: string;
};

/** How each exercise is played; `practices` has its number, its title and its picture. */
export const specialPractices: Record<Exercise, SpecialPractice> = {
  meaningByEar: {
    component: WordExpressionPractice,
    stage: "听音选义",
    props: { modelType: "sound" },
    needs: ["options"],
    opensWith: "word",
    movesOn: true,
  },
  syllables: {
    component: SplitSpellPractice,
    stage: "拆分",
    props: { cut: "syllables" },
    needs: [],
    opensWith: "word",
    movesOn: true,
    unfinished: "请先拼完当前单词",
  },
  phonics: {
    component: SplitSpellPractice,
    stage: "自拼",
    props: { cut: "sounds" },
    needs: [],
    opensWith: "word",
    movesOn: true,
    endsWithSlip: true,
  },
  spelling: {
    component: LettersSpellPractice,
    stage: "默写",
    needs: [],
    opensWith: "spelling",
    hasKeyboard: true,
    isCorrected: true,
    reportsHints: true,
    unfinished: "请先正确完成当前单词",
  },
  sentenceGaps: {
    component: SentenceSpellPractice,
    props: { showRecord: true },
    needs: ["sentence"],
    opensWith: "sentence",
    hasKeyboard: true,
    unfinished: "请先正确填完句子",
  },
  meaning: {
    component: WordExpressionPractice,
    stage: "看词选义",
    props: { modelType: "word" },
    needs: ["options"],
    opensWith: "word",
    movesOn: true,
  },
  readingAloud: {
    component: SentenceSpeakPractice,
    needs: ["sentence"],
    opensWith: "sentence",
    hidesEnglish: true,
  },
  english: {
    component: WordExpressionPractice,
    stage: "听句选义",
    props: { modelType: "meaning" },
    needs: ["options"],
    opensWith: "meaning",
    movesOn: true,
    reportsHints: true,
  },
  cloze: {
    component: SentenceChoosePractice,
    needs: ["options", "sentence"],
    opensWith: "translation",
  },
  pictureEnglish: {
    component: WordExpressionPractice,
    stage: "图片选义",
    props: { modelType: "picture" },
    needs: ["options"],
    opensWith: "meaning",
  },
  pictureMeaning: {
    component: WordExpressionPractice,
    stage: "图片选词",
    props: { modelType: "pictureWithWord" },
    needs: ["options"],
    opensWith: "word",
  },
};

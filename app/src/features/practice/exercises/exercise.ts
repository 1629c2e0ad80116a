/**
 * What an exercise and its page say to each other.
 *
 * The page hands a question in as `data` and decides what an answer is worth: only the first one counts.
 * The exercise judges taps and letters, shows and sounds at once what was right, and reports. Voices are the page's:
 * it has one player, and the events ask for what it should say.
 *
 * - A component is one visit to one question. Give it a `key` that says so (place in the run, stage), and the next
 *   question, the same word later on, or a return to the stage starts afresh.
 * - The page plays the prompt when the question opens.
 * - `active` false (the page is hidden, or something lies over it): taps are ignored, timers stop.
 * - `hintRequest` counts up; each step asks for a hint.
 */
import type { CompareOption, PracticeSentence } from "@velmo/protocol";
import type { InjectionKey, Ref } from "vue";
import type { Word } from "../../../study/readWord";
import type { WordCut } from "../../words";

/** A word with all that the exercises need (`readQuestion`). */
export type PracticeQuestion = Word & {
  compare: CompareOption[];
  sentence: Partial<PracticeSentence> & Pick<PracticeSentence, "enContent" | "cnContent" | "detail">;
  /** Syllables as pieces. */
  splitPindu: { spell: string }[];
};

/** Study card, read aloud, choice, syllables, letter sounds, dictation, dictation in the sentence. */
export type PracticeStage = "学习" | "发音" | "选义" | "拆分" | "自拼" | "默写" | "句默";

/** Each answer that was given, for the report. `wrongIndices` are places in `expected`. */
export type PracticeAttempt = { correct: boolean; answer: string; expected: string; wrongIndices?: number[] };

/** 3 right, 4 right after thinking first or spelled from memory, 0 put right after a wrong answer. */
export type AnswerOutcome = {
  score: number;
  /** How long it takes to read what only the answer has shown. */
  readingMs?: number;
};

export type ExerciseEvents = {
  attempt: [attempt: PracticeAttempt];
  onCorrect: [outcome: AnswerOutcome];
  onWrong: [];
  /** Letters: one that stood already was changed. */
  edited: [];
  /** The word's own recording, or the sound at this address. */
  playWordAudio: [address?: string];
  playCnAudio: [meaning: { cn: string }];
  playSentenceAudio: [english: string];
  /** Look this word up. */
  clickWord: [tapped: { word: string }];
  /** Read the word, or the question's sentence or another, aloud and have it scored. */
  evalWord: [];
  startRecord: [];
  evalSentence: [english: string];
};

/** How the study cards of a run cut their words: what she chose on one holds for the next. */
export const cutOfCards: InjectionKey<Ref<WordCut>> = Symbol("cut of cards");

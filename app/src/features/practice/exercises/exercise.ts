/**
 * What an exercise and its page say to each other.
 *
 * The page hands a question in as `data` and decides what an answer is worth: only the first one counts.
 * The exercise judges taps and letters, shows what was right, and reports. It plays nothing itself: it asks
 * for every sound, its own right and wrong ones too, and the page plays it at once.
 *
 * - A component is one visit to one question. Give it a `key` that says so (place in the run, stage), and the next
 *   question, the same word later on, or a return to the stage starts afresh.
 * - The page plays the prompt when the question opens.
 * - `active` false (the page is hidden, or something lies over it): taps are ignored, timers stop.
 * - `hintRequest` counts up; each step asks for a hint.
 */
import type { ExampleSentence, PersonalExamples, PhonicsPart, PracticeSentence, QuestionDetail, ChoiceOption as CompareOption } from "@velmo/protocol";

/** A word with all that the exercises need; the texts that hold JSON have been read (`readQuestion`). */
export type PracticeQuestion = Omit<QuestionDetail, keyof ReadFields> & ReadFields & { personalExamples?: PersonalExamples };
type ReadFields = {
  compare: CompareOption[];
  sentence: Partial<PracticeSentence> & Pick<PracticeSentence, "enContent" | "cnContent" | "detail">;
  sentences: ExampleSentence[];
  wordExplain: string[];
  tranMemo: string[];
  translation: string[];
  trans: string[];
  phonics: PhonicsPart[];
  splitPindu: { spell: string }[];
  ukAudioSplit: SyllableTiming[];
  usAudioSplit: SyllableTiming[];
  /** "label:form" */
  shitai: string[];
};
/** A syllable in the recording that speaks the word piece by piece: its key, start and duration. */
export type SyllableTiming = { t: string; s: number; d: number };

/** Study card, read aloud, choice, syllables, letter sounds, dictation, dictation in the sentence. */
export type PracticeStage = "学习" | "发音" | "选义" | "拆分" | "自拼" | "默写" | "句默";

/** Each answer that was given, for the report. `wrongIndices` are places in `expected`. */
export type PracticeAttempt = { correct: boolean; answer: string; expected: string; wrongIndices?: number[] };

/** 3 right, 4 right after thinking first or spelled from memory, 0 put right after a wrong answer. */
export type AnswerOutcome = { score: number };

/** A cue of the table below, an address, or nothing (or anything else) for the word itself. */
export type PracticeSoundCue = keyof typeof practiceSounds | (string & {});

export const practiceSounds = {
  answerRight: "/pagesB/static/audio/answer_right.mp3",
  answerWrong: "/static/audio/answer_wrong.mp3",
  enter: "/pagesB/static/audio/default.wav",
  delete: "/pagesB/static/audio/correct.wav",
  wrong: "/pagesB/static/audio/beep.wav",
} as const;

export type ExerciseEvents = {
  attempt: [attempt: PracticeAttempt];
  onCorrect: [outcome: AnswerOutcome];
  onWrong: [];
  /** Letters: one that stood already was changed. */
  edited: [];
  playWordAudio: [cue?: PracticeSoundCue];
  playCnAudio: [meaning: { cn: string }];
  playSentenceAudio: [english: string];
  /** Look this word up. */
  clickWord: [tapped: { word: string }];
  /** Read the sentence aloud and have it scored. */
  startRecord: [];
};

/** What every exercise takes. */
export type ExerciseProps = { data: PracticeQuestion; active?: boolean };

/**
 * What an exercise and its page say to each other.
 *
 * The page hands a question in as `data` and decides what an answer is worth: only the first one counts.
 * The exercise judges taps and letters, shows what was right, and reports. It plays nothing itself: it asks
 * for sounds with `playWordAudio`, and the page plays them at once.
 *
 * - Key the component by the question's place in the run, so that a word that comes twice starts afresh.
 * - `active` false (the page is hidden, or something lies over it): taps are ignored, timers stop.
 * - `hintRequest` counts up; each step asks for a hint.
 * - An exercise builds its question anew when `data` brings another word, and when `curStatus` becomes its stage.
 */
import type { ExampleSentence, PersonalExamples, PhonicsPart, PracticeSentence, QuestionDetail, ChoiceOption as CompareOption } from "@velmo/protocol";

/** A word with all that the exercises need; the texts that hold JSON have been read (`readQuestion`). */
export type PracticeQuestion = Omit<QuestionDetail, keyof ReadFields> & ReadFields & { personalExamples?: PersonalExamples; curStatus?: PracticeStage };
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

/** Each answer that was given, for the report. Positions count in `answer`. */
export type PracticeAttempt = { correct: boolean; answer: string; expected: string; wrongIndices?: number[]; complete?: boolean };

export type AnswerOutcome = {
  /** 0 or 1 wrong, 3 right, 4 right after thinking first. */
  score?: number;
  /** Whether the page still has to play its right or wrong sound. Without any outcome it does. */
  playVoice?: boolean;
  playSentence?: boolean;
  wrong?: boolean;
};

/** A cue of the table below, an address ("https…"), or nothing (or anything else) for the word itself. */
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
  /** The first answer, once for each question. */
  onResult: [outcome?: AnswerOutcome];
  /** Right: at the first try with its score, or put right later with score 0. */
  onCorrect: [outcome?: AnswerOutcome];
  onWrong: [outcome?: AnswerOutcome];
  /** A choice that was wrong first has been put right. */
  onEnd: [];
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

/*
 * Turns evaluation results into the scores that are stored and shown, and picks from them what to
 * practise first. `scoredWordOf` gives each sound a colour by its score; `gradeOf` later reads the
 * grade back from that colour alone, and `firstToWorkOn` relies on it to find the poor sounds.
 */
import type { EvaluationResult, ScoredSound, ScoredWord, ScoredWordDetail, SentenceEvalScore } from "@velmo/protocol";

export type { ScoredSound, ScoredWordDetail, SentenceEvalScore };

/**
 * `gradeOf` takes any unknown colour as poor, so changing a value here would turn stored good or
 * fair scores poor.
 */
const colours = { good: "#3cc728", fair: "#ffc107", poor: "#b0b1b2" };
export type Grade = keyof typeof colours;

/** Stored scores carry the colours themselves; what they look like is the theme's. */
export const gradeOf = ({ color }: Pick<ScoredSound, "color">): Grade =>
  color === colours.good ? "good" : color === colours.fair ? "fair" : "poor";

/**
 * 80 is good, 79 and 60 are fair, 59 or no score is poor.
 */
const colourOf = (score = 0) => (score >= 80 ? colours.good : score >= 60 ? colours.fair : colours.poor);

export const isGood = ({ scoreInfo }: Pick<SentenceEvalScore, "scoreInfo">) => (scoreInfo[0] ?? 0) >= 60;

/**
 * `overall` stays first, where `isGood` looks for it.
 */
export const scoreLineOf = ({ overall, fluency, integrity, pronunciation, rhythm }: EvaluationResult) =>
  [overall, fluency, integrity, pronunciation, rhythm].map((score) => score ?? 0);

/**
 * Without a span `end` is 0, which `firstToWorkOn` takes as a word left out.
 */
export const scoredWordOf = ({ phonics, span, scores }: Partial<ScoredWord>): ScoredWordDetail => ({
  newPhonics: (phonics ?? []).map(({ spell, phoneme, overall, heard }) => ({
    color: colourOf(overall),
    spell,
    phonic: phoneme.join(""),
    score: overall,
    ...(heard !== undefined && { heard }),
  })),
  start: span?.start ?? 0,
  end: span?.end ?? 0,
  score: scores?.overall ?? 0,
});

export const spellingOf = ({ newPhonics }: Pick<ScoredWordDetail, "newPhonics">) =>
  newPhonics.map(({ spell }) => spell).join("");

/** What went most wrong, and so comes first: a word that was left out, or one sound. Nothing when all was understood. */
export function firstToWorkOn(words: readonly ScoredWordDetail[]): Lesson | undefined {
  const missing = words.find(({ end, newPhonics }) => !end && newPhonics.length);
  if (missing) return { word: missing };
  const poor = words.flatMap((word) =>
    word.newPhonics.filter((sound) => gradeOf(sound) === "poor").map((sound) => ({ word, sound })),
  );
  // Lowest score first; equal ones keep the order of the sentence.
  return poor.sort((a, b) => (a.sound.score ?? 0) - (b.sound.score ?? 0))[0];
}
/**
 * Without `sound`, the whole word is the lesson.
 */
export type Lesson = { word: ScoredWordDetail; sound?: ScoredSound };

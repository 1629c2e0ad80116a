import { fsrs, Rating } from "ts-fsrs";
import { addDays, daysBetween } from "./days.ts";

/** What is remembered of a learner's dealings with one word. Both models keep their part up to date, so she can change over at any time. */
export type Memory = {
  repetition: number;
  /** How often it was right at once. */
  known: number;
  wrong: boolean;
  learnedOn: string | null;
  answeredOn: string | null;
  /** The spaced model's part. */
  stability: number | null;
  difficulty: number | null;
  lapses: number;
  /** How many of Ebbinghaus's days the word has passed. */
  stage: number;
};

export const neverMet: Memory = {
  repetition: 0,
  known: 0,
  wrong: false,
  learnedOn: null,
  answeredOn: null,
  stability: null,
  difficulty: null,
  lapses: 0,
  stage: 0,
};

export const models = { spaced: 0, ebbinghaus: 1 } as const;

/**
 * In whole days, or a right answer would come back after ten minutes. Six of seven words are still known when they come,
 * and none stays away for more than a season: `bench/memory.ts` found most words known for the fewest answers so.
 */
const spaced = fsrs({ enable_short_term: false, request_retention: 0.85, maximum_interval: 90 });

/**
 * A word that was kept for so many days is trusted for two and a half times as many: 1, 2, 5, 12, 30. The model alone
 * takes every child for a good rememberer, and finds out months later.
 */
const trust = 2.5;
/** The stability with which a word comes back after so many days. */
const stabilityFor = (days: number) => Math.max(0.1, (days + 0.4) / spaced.interval_modifier);

/** Days after the first learning on which a word comes back. A learner who is late goes on from the day she answers. */
const ebbinghausDays = [1, 2, 4, 7, 15, 30];
const waits = ebbinghausDays.map((day, index) => day - (ebbinghausDays[index - 1] ?? 0));

/** 1 and 2: the first try was wrong, or needed help. */
const isWrong = (star: number) => star <= 2;

/** Chosen and spelled right before anybody had shown it to her: she brought the word along, if she didn't guess. */
const broughtAlong = 5;
/** Once the next day has said the same, it may rest so long. */
const firstRestDays = 7;

export function afterAnswer(before: Memory, star: number, day: string): Memory {
  const wrong = isWrong(star);
  const learned = before.learnedOn !== null;
  const waited = before.answeredOn ? Math.max(0, daysBetween(before.answeredOn, day)) : 0;
  const known =
    before.stability && before.difficulty ? { stability: before.stability, difficulty: before.difficulty } : null;
  const isEasy = !learned && star === broughtAlong;
  const next = spaced.next_state(known, waited, wrong ? Rating.Again : isEasy ? Rating.Easy : Rating.Good);
  const proved = wrong ? 1 : Math.floor(waited * trust);
  const trusted = Math.max(wrong ? 0 : (before.stability ?? 0), stabilityFor(Math.max(1, proved)));
  const stability = isEasy ? stabilityFor(firstRestDays) : Math.min(next.stability, trusted);
  const { difficulty } = next;
  const passed = learned && waited >= (waits[before.stage] ?? 0) ? 1 : 0;
  return {
    repetition: before.repetition + 1,
    known: before.known + (wrong ? 0 : 1),
    wrong,
    learnedOn: before.learnedOn ?? day,
    answeredOn: day,
    stability,
    difficulty,
    lapses: before.lapses + (waited && wrong ? 1 : 0), // several mistakes of one day are one
    stage: wrong ? 0 : Math.min(before.stage + passed, waits.length),
  };
}

/** How far a word has slipped away: at 1 nine of ten learners still know it. */
export const forgotten = ({ answeredOn, stability }: Pick<Memory, "answeredOn" | "stability">, today: string) =>
  answeredOn && stability ? daysBetween(answeredOn, today) / stability : 0;

/** Days from one of Ebbinghaus's reviews to the next; undefined after the last. */
export const waitAt = (stage: number) => waits[stage];

/** The day on which a word comes back; null when it is finished, or was never learned. First it is always the next day. */
export function nextReview(memory: Memory, model: number): string | null {
  if (!memory.answeredOn || !memory.stability) return null;
  if (memory.answeredOn === memory.learnedOn) return addDays(memory.answeredOn, 1);
  const wait = model === models.ebbinghaus ? waits[memory.stage] : spaced.next_interval(memory.stability, 0);
  return wait === undefined ? null : addDays(memory.answeredOn, wait);
}

import { stageWords, type Question } from "./questions.ts";

const second = 1000;

/** Those who were invited may be on their way home. */
export const lobbyMs = 60 * 60 * second;
export const countdownMs = 5 * second;
export const raceMs = (words: number) => Math.min(30 * 60, 60 + 15 * words) * second;
/** After each wrong answer to the same board: whoever taps everything wins nothing. */
const pausesMs = [1, 3, 6].map((seconds) => seconds * second);
/** Nobody reads faster. */
const fastestMs = 300;

export type Runner = {
  turn: number;
  cleared: number[];
  wrong: number;
  /** Wrong answers to the present board. */
  misses: number;
  waitsUntil: Date | null;
};
/** A word with its place in the race. */
export type Placed = Question & { position: number };
type Answer = { turn: number; choiceId: string; wordId?: string };

/** What is left of her stage: in the matching game all open pairs, else the one word that is asked. */
export function openWords<Word extends { position: number }>(
  game: string,
  { turn, cleared }: Pick<Runner, "turn" | "cleared">,
  words: Word[],
) {
  const stageOf = (place: number) => Math.floor(place / stageWords);
  return game === "match"
    ? words.filter(({ position }) => stageOf(position) === stageOf(turn) && !cleared.includes(position))
    : words.filter(({ position }) => position === turn);
}

/** Judges an answer. "past": it has been taken before, and its reply was lost; "early": not taken at all. */
export function judged(game: string, runner: Runner, open: Placed[], answer: Answer, now: Date) {
  if (answer.turn < runner.turn) return { verdict: "past" as const };
  if (answer.turn > runner.turn || (runner.waitsUntil && now < runner.waitsUntil)) return { verdict: "early" as const };
  const asked = game === "match" ? open.find(({ wordId }) => wordId === answer.wordId) : open[0];
  const after = (ms: number) => new Date(now.getTime() + ms);
  if (asked?.choiceId !== answer.choiceId) {
    const { wrong, misses } = runner;
    const waitsUntil = after(pausesMs[Math.min(misses, pausesMs.length - 1)]!);
    return { verdict: "wrong" as const, runner: { ...runner, wrong: wrong + 1, misses: misses + 1, waitsUntil } };
  }
  const turn = runner.turn + 1;
  const cleared = turn % stageWords ? [...runner.cleared, asked.position] : [];
  const misses = turn % stageWords ? runner.misses : 0;
  return { verdict: "right" as const, runner: { ...runner, turn, cleared, misses, waitsUntil: after(fastestMs) } };
}

/** What the system adds for a race that was both quick and right, once a day: too little to race for it alone. */
export function bonusFor(words: number, wrong: number, ms: number) {
  const isRight = wrong <= words / 10;
  const isQuick = ms <= words * 6 * second;
  return words >= 8 && isRight && isQuick ? Math.min(10, Math.floor(words / 4)) : 0;
}

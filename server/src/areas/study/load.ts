/** What a learner did on a day. */
export type StudyDay = {
  day: string;
  /** Words met for the first time, and words reviewed. */
  learned: number;
  reviewed: number;
  /** Of the reviewed ones, those that she had known before, and how many of them she still knew. */
  tested: number;
  kept: number;
};

/** What she wants of a day: new words, and how long it may take. Who has set no time gets a usual one. */
export type Wish = { dayCount: number; minutes: number | null };

/** So many of her last study days tell what she is used to. */
export const daysThatTell = 14;
/** So much more than on a usual day nobody minds. */
const stretch = 1.5;
/** A beginner's days are still growing. */
const always = 60;

/** As long as a child sits with pleasure. */
export const usualMinutes = 30;
/** A word's time, while nobody knows how fast she is. */
const usualSeconds = 25;
/** What was forgotten takes longer, and some days have much of it. */
const spare = 1.12;

/** How many words a day holds: what its minutes allow, and after a week away no more than a day as she knows it. */
export function wordsADay(
  lastDays: readonly Pick<StudyDay, "learned" | "reviewed">[],
  { dayCount, minutes }: Wish,
  secondsAWord: number | null,
) {
  const held = Math.floor(((minutes ?? usualMinutes) * 60) / ((secondsAWord ?? usualSeconds) * spare));
  // Whoever asks for many new words, and has set no time, gets them and their reviews.
  const most = minutes === null ? Math.max(held, dayCount * 3) : held;
  const sizes = lastDays.map(({ learned, reviewed }) => learned + reviewed).sort((a, b) => a - b);
  const usual = sizes[Math.floor(sizes.length / 2)] ?? 0;
  return Math.max(2, Math.min(most, Math.max(always, dayCount * 3, Math.round(usual * stretch))));
}

/** So many new ones come on any day: without them there is no way through a book. */
const fewest = (words: number, dayCount: number) => Math.min(Math.ceil(dayCount / 2), Math.ceil(words / 2));

/** How many of the day's words may be due ones. */
export const reviewsOf = (words: number, dayCount: number) => words - fewest(words, dayCount);

/** New words take what the due ones leave. Whoever forgets much gets few. */
export function newWordsOf(words: number, dayCount: number, due: number, forgetsMuch: boolean) {
  const few = fewest(words, dayCount);
  return forgetsMuch ? few : Math.max(few, Math.min(dayCount, words - due));
}

/** Fewer tell nothing. */
const enoughTested = 40;
const goodShare = 0.75;

/** Of four words that she had known, more than one is gone. What the first night takes doesn't count, as it takes from everybody. */
export function forgetsMuch(lastDays: readonly Pick<StudyDay, "day" | "tested" | "kept">[], since: string) {
  const week = lastDays.filter(({ day }) => day >= since);
  const tested = week.reduce((sum, day) => sum + day.tested, 0);
  const kept = week.reduce((sum, day) => sum + day.kept, 0);
  return tested >= enoughTested && kept < tested * goodShare;
}

/**
 * The order in which due words are asked while a day can't hold them all: three that she may still know, then one that she
 * has probably lost. So nothing more gets lost, and no day is made of mistakes.
 */
export function inTurn<Word>(due: readonly Word[], lost: (word: Word) => number): Word[] {
  const waiting = [...due].sort((a, b) => lost(a) - lost(b));
  return due.map((_, turn) => (turn % 4 ? waiting.shift()! : waiting.pop()!));
}

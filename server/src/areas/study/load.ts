/** What a learner did on a day: words met for the first time, and words reviewed. */
export type StudyDay = { learned: number; reviewed: number };

/** So many of her last study days tell what she is used to. */
export const daysThatTell = 14;
/** So much more than on a usual day nobody minds. */
const stretch = 1.3;
/** A beginner's days are still growing. */
const always = 20;

/**
 * How many due words a day may ask: whoever comes back after a week finds a day as she knows it, and the rest on the
 * following days.
 */
export function reviewsOf(lastDays: readonly StudyDay[], newADay: number) {
  const sizes = lastDays.map(({ learned, reviewed }) => learned + reviewed).sort((a, b) => a - b);
  const usual = sizes[Math.floor(sizes.length / 2)] ?? 0;
  return Math.max(always, newADay * 2, Math.round(usual * stretch) - newWhileLate(newADay));
}

const newWhileLate = (newADay: number) => Math.ceil(newADay / 5);

/** While more is due than a day can hold, few new words come on top. */
export const newWordsOf = (newADay: number, due: number, room: number) =>
  due > room ? newWhileLate(newADay) : newADay;

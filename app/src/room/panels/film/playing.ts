/** What keeps the film going. A web view stalls now and then; a film that can't be played must not keep the room shut. */
export type Playback = { lastPosition: number; lastProgressAt: number; retries: number };
export type Film = { time: number; isPaused: boolean; isSeeking: boolean; hasError: boolean; hasFrame: boolean };
export type Help = "play" | "reload" | "ask" | "end";

const patienceMs = 3500;
/** She may have put the phone down; nobody waits longer for a finger. */
const askedMs = 12_000;

/** Looked at once a second: first he is started again, then loaded again, then she is asked, and then the room opens. */
export function checkPlayback(playback: Playback, film: Film, now: number): { next: Playback; does?: Help } {
  if (!film.isSeeking && film.time > playback.lastPosition + 0.04)
    return { next: { lastPosition: film.time, lastProgressAt: now, retries: 0 } };
  const { retries } = playback;
  if (now - playback.lastProgressAt < (retries > 2 ? askedMs : patienceMs)) return { next: playback };
  const tryNext = (does: Help, tries: number) => ({
    next: { ...playback, lastProgressAt: now, retries: tries },
    does,
  });
  if (retries === 0 && film.isPaused && !film.hasError && film.hasFrame) return tryNext("play", 1);
  if (retries < 2) return tryNext("reload", 2);
  return retries === 2 ? tryNext("ask", 3) : tryNext("end", retries);
}

/** What was studied before now, and since when she studies; null while she rests. */
export type StudySession = { elapsed: number; started: number | null; account?: string };

const isLength = (value: unknown): value is number => Number.isFinite(value);
/** What was stored may be anything. */
export function loadStudySession(stored: unknown): StudySession | undefined {
  const { elapsed, started, account } = (stored ?? {}) as StudySession;
  if (!isLength(elapsed) || elapsed < 0 || !(started === null || isLength(started))) return undefined;
  return { elapsed, started, account };
}

/** A phone's clock that was set back takes nothing away. */
export const studyElapsed = ({ elapsed, started }: StudySession, now: number) =>
  elapsed + (started === null ? 0 : Math.max(0, now - started));

/** "12:34", and from an hour on "01:02:08". */
export function formatStudyClock(ms: number) {
  const seconds = Math.floor(ms / 1000);
  const minutes = Math.floor(seconds / 60);
  const parts = [minutes % 60, seconds % 60];
  if (minutes >= 60) parts.unshift(Math.floor(minutes / 60));
  return parts.map((part) => String(part).padStart(2, "0")).join(":");
}

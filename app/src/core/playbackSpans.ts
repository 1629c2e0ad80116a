const longestGapMs = 5000;
const slackMs = 250;
const longestSpanMs = 15_000;

type Sample = { positionSeconds: number; now: number; rate: number };

/**
 * Time that somebody really listened: only while the recording moved on with the clock. A jump, a pause or another
 * speed ends a span; after fifteen seconds it is handed on, and the next one begins where it ended.
 */
export function playbackSpans(emit: (start: number, end: number) => void) {
  let previous: Sample | undefined;
  /** `lag` is how much less was played in it than time has passed: players tell their position a little early or late. */
  let span: { start: number; end: number; lag: number } | undefined;

  function flush() {
    const done = span;
    span = undefined;
    if (done) emit(done.start, done.end - done.lag);
  }
  function sample(positionSeconds: number, now: number, rate = 1, playing = true) {
    const before = previous;
    previous =
      playing && Number.isFinite(positionSeconds) && Number.isFinite(now) && rate > 0
        ? { positionSeconds, now, rate }
        : undefined;
    if (!before || !previous) return flush();
    const passedMs = now - before.now;
    const playedMs = (positionSeconds - before.positionSeconds) * 1000;
    const isSteady = passedMs > 0 && passedMs <= longestGapMs && playedMs > 0 && rate === before.rate;
    if (!isSteady || playedMs > passedMs * rate + slackMs) return flush();
    // A second may come out as 999.9999 milliseconds, and the lost one would end the span.
    const credit = Math.floor(Math.min(passedMs, playedMs / rate) + 0.001);
    if (credit <= 0) return;
    const lag = Math.max(0, (span?.lag ?? 0) + Math.floor(passedMs - playedMs / rate + 0.001));
    if (lag > slackMs) flush();
    span = span ? { start: span.start, end: now, lag } : { start: now - credit, end: now, lag: 0 };
    if (span.end - span.start >= longestSpanMs) flush();
  }
  /** What comes next begins afresh. */
  function reset() {
    flush();
    previous = undefined;
  }
  return { sample, flush, reset };
}

const longestGapMs = 2000;
const longestSpanMs = 15_000;

/**
 * Time that somebody was busy: taps no more than two seconds apart belong together. A span is handed on when it
 * breaks off, or after fifteen seconds; the next one then begins where it ended.
 */
export function interactionSpans(emit: (start: number, end: number) => void) {
  let previous: number | undefined;
  let span: { start: number; end: number } | undefined;

  function flush() {
    const done = span;
    span = undefined;
    if (done) emit(done.start, done.end);
  }
  function input(now: number) {
    const before = previous;
    previous = now;
    if (before === undefined) return;
    if (now <= before || now - before > longestGapMs) return flush();
    span = { start: span?.start ?? before, end: now };
    if (span.end - span.start >= longestSpanMs) flush();
  }
  /** What comes next begins afresh: the time until then isn't counted. */
  function reset() {
    flush();
    previous = undefined;
  }
  return { input, flush, reset };
}
